/**
 * `npm start` for the lines with a controller: a stand-in brain is plugged in, runs Python for real, and has C++ checked
 * by the compile service of the development server. The small card is no part of the program: it is the brain's own screen.
 */
import { settings } from '../../src/settings';
import { type DeskOptions, installDesk } from '../controllers';
import { BluetoothBrain } from '../controllers/bluetooth';
import { contentServerAddress, type Release } from '../controllers/contentServer';
import { runCppOn } from '../controllers/cpp';
import { DroneController } from '../controllers/drone';
import { runPythonOn } from '../controllers/python';
import { SarvikBrain } from '../controllers/sarvik';
import { addDemoCamera } from './cameraDemo';
import { putOnDesk } from './desk';
import { PythonInWorker } from './pythonInWorker';

const lockCode = '0427';

export const isAsked = (what: string): boolean => new URLSearchParams(location.search).has(what);

export function startControllerDemo(options: DeskOptions): HTMLElement {
  // With "?update" in the page's address the content server has something newer than the brain, with "?handheld" the cable
  // leads to a handheld controller.
  const newer: Omit<Release, 'product'> = {
    firmware: [1, 2, 0, 0],
    golden: [1, 0, 1, 0],
    atmel: [1, 0, 2, 0],
    radio: [1, 0, 3, 0],
  };
  const product = (options.type ?? 'Kelda').replace('Controller', '').toUpperCase();
  const releases = [{ product, ...newer }];
  const hasHandheld = isAsked('handheld') && options.type !== 'Mibo';
  const desk = installDesk(window, {
    name: 'Demo brain',
    firmware: isAsked('update') ? undefined : newer.firmware,
    releases,
    handheld: hasHandheld ? {} : undefined,
    ...options,
  });
  const { brain, plugged } = desk;
  window.desk = desk;
  addDemoCamera(desk);
  settings.compilerService = `${location.origin}/compile`;
  settings.linterService = settings.compilerService;
  settings.contentServer = contentServerAddress;
  const radio = ['Mibo2', 'Sarvik'].includes(brain.type)
    ? new BluetoothBrain(brain, lockCode).install(navigator)
    : undefined;
  const calls = runPythonOn(brain, undefined, async () => new PythonInWorker());
  runCppOn(brain);

  const card = document.createElement('section');
  card.className = 'demo_card';
  card.innerHTML = '<h2>Demo brain</h2><pre></pre><footer><button type="button"></button></footer>';
  const [screen, cable] = [card.querySelector('pre')!, card.querySelector('button')!];
  cable.onclick = () => (plugged.isPlugged ? plugged.unplug() : plugged.plug());
  putOnDesk(card);

  const slots = () => brain.programs.map(({ slot, name }) => `${slot + 1}: ${name}`);
  const shown = (): string[] => {
    if (radio?.showsCode) return [`Code: ${lockCode}`];
    if (brain instanceof DroneController && brain.isFlying) return ['The drone is in the air', ...calls];
    if (brain.running) {
      // The first program waits for Python itself, which takes seconds.
      const isLoading = brain.running.isPython && calls.length === 0;
      return [`Runs slot ${brain.running.slot + 1}`, ...(isLoading ? ['Python is loading ...'] : calls)];
    }
    if (brain instanceof SarvikBrain && brain.isMoving) return brain.commands.slice(-4);
    return slots().length > 0 ? [...slots(), ...calls] : ['No programs yet'];
  };
  setInterval(() => {
    calls.splice(0, calls.length - 8);
    screen.textContent = shown().join('\n');
    cable.textContent = plugged.isPlugged ? 'Pull the cable' : 'Plug it in';
  }, 200);
  return card;
}

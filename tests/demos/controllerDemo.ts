/**
 * `npm run demo` for the lines with a controller: a stand-in brain is plugged in, runs Python for real, and has C++ checked
 * by the compile service of the development server. The small card is no part of the program: it is the brain's own screen.
 */
import { settings } from '../../src/settings';
import { type DeskOptions, installDesk } from '../controllers';
import { BluetoothBrain } from '../controllers/bluetooth';
import { contentServerAddress, type Release } from '../controllers/contentServer';
import { runCppOn } from '../controllers/cpp';
import { runPythonOn } from '../controllers/python';
import { SarvikBrain } from '../controllers/sarvik';
import { addDemoCamera } from './cameraDemo';

const lockCode = '0427';

const style = `
/* A program grows down from the top: the card keeps to its foot, beside the zoom buttons and above the hint. */
.demo-brain {
  position: fixed; inset-inline-end: 96px; inset-block-end: 8px; z-index: 1; inline-size: 232px; padding: 8px 12px;
  font: 14px/1.3 var(--font-ui); color: var(--color-ink); background: var(--color-surface);
  border: 1px solid var(--color-line-strong); border-radius: var(--radius-m); box-shadow: var(--shadow-high);
}
body:has(.next_step) .demo-brain { inset-block-end: 140px; }
body:has(#right_panel:not([hidden])) .demo-brain { inset-inline-end: calc(var(--side-width) + 104px); }
/* There a narrow editor's palette comes out. */
@media (width < 1286px) {
  body:has(#right_panel:not([hidden])):has(.blocklyToolboxSelected) .demo-brain { visibility: hidden; }
}
/* A virtual robot needs no brain. */
body:has(.playground_buttons) .demo-brain { display: none; }
.demo-brain summary { display: flex; align-items: center; min-block-size: 32px; font-weight: 700; cursor: pointer; }
.demo-brain pre {
  margin: 4px 0 8px; padding: 8px; block-size: 6.5em; overflow: hidden; font: 12px/1.3 var(--font-code);
  color: #d7f7e1; background: #1b2a41; border-radius: var(--radius-s);
}
.demo-brain button {
  inline-size: 100%; min-block-size: 44px; font: inherit; font-weight: 600; cursor: pointer;
  color: var(--color-accent); background: var(--color-accent-soft); border: 0; border-radius: var(--radius-s);
}`;

export function startControllerDemo(options: DeskOptions): void {
  // The content server has something newer. With "?handheld" in the page's address the cable leads to a handheld controller.
  const newer: Omit<Release, 'product'> = {
    firmware: [1, 2, 0, 0],
    golden: [1, 0, 1, 0],
    atmel: [1, 0, 2, 0],
    radio: [1, 0, 3, 0],
  };
  const product = (options.type ?? 'Kelda').replace('Controller', '').toUpperCase();
  const releases = [{ product, ...newer }];
  const hasHandheld = new URLSearchParams(location.search).has('handheld') && options.type !== 'Mibo';
  const desk = installDesk(window, {
    name: 'Demo brain',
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
  const calls = runPythonOn(brain);
  runCppOn(brain);

  const card = document.createElement('details');
  card.className = 'demo-brain';
  card.open = true;
  card.innerHTML = `<summary>Demo brain</summary><style>${style}</style><pre></pre><button type="button"></button>`;
  const [screen, cable] = [card.querySelector('pre')!, card.querySelector('button')!];
  cable.onclick = () => (plugged.isPlugged ? plugged.unplug() : plugged.plug());
  document.body.append(card);

  const slots = () => brain.programs.map(({ slot, name }) => `${slot + 1}: ${name}`);
  const shown = (): string[] => {
    if (radio?.showsCode) return [`Code: ${lockCode}`];
    if (brain.running) return [`Runs slot ${brain.running.slot + 1}`, ...calls];
    if (brain instanceof SarvikBrain && brain.isMoving) return brain.commands.slice(-4);
    return slots().length > 0 ? slots() : ['No programs yet'];
  };
  setInterval(() => {
    calls.splice(0, calls.length - 4);
    screen.textContent = shown().join('\n');
    cable.textContent = plugged.isPlugged ? 'Pull the cable' : 'Plug it in';
  }, 200);
}

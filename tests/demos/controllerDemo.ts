/**
 * `npm start` for the lines with a controller: a stand-in brain is plugged in, runs Python for real, and has C++ checked
 * by the compile service of the development server.
 */

import { isVirtualMode } from '../../src/AppInfo';
import { GlobalEventSystem } from '../../src/GlobalEventSystem';
import { DeviceConnectionState } from '../../src/HardwareInterface/types/HWEnums';
import { i18n } from '../../src/i18n';
import { applySettings } from '../../src/settings';
import type { TextKey } from '../../src/textKeys';
import { tag } from '../../tools/examples/cameraRobotPictures.mjs';
import { wheeledRobot } from '../../tools/examples/pictures.mjs';
import { type DeskOptions, installDesk } from '../controllers';
import { BluetoothBrain } from '../controllers/bluetooth';
import { contentServerAddress, type Release } from '../controllers/contentServer';
import { runCppOn } from '../controllers/cpp';
import { runPythonOn } from '../controllers/python';
import { Rover } from '../controllers/rover';
import { type Lack, wallTag } from '../controllers/roverCalls';
import { LittleScreen } from '../controllers/screen';
import { addDemoCamera } from './cameraDemo';
import { cableButton, type Exhibit, nowDoing, showCard } from './card';
import { type Looks, onMat } from './mat';
import { PythonInWorker } from './pythonInWorker';
import { say, sayLacking } from './texts';

const lockCode = '0427';

export const isAsked = (what: string): boolean => new URLSearchParams(location.search).has(what);

/** How the robot around the controller looks, and how many times larger than its own the mat's millimetres are. */
interface Around {
  looks(rover: Rover): Looks;
  scale?: number;
  /** It has a bumper, and an eye for colours. */
  isWheeled?: boolean;
  isThere?: Exhibit['isThere'];
}

/** Two wheels, on a field of two metres. */
export const wheeled: Around = {
  looks: () => ({ figure: () => `<g transform="scale(2.2)">${wheeledRobot(0, 0)}</g>` }),
  scale: 0.6,
  isWheeled: true,
};

const codeOn = (screen: LittleScreen) => {
  screen.print(`${say('code')}: ${lockCode}`);
  return screen;
};

type OwnName = Extract<Lack, `${string}()` | `AprilTag ${number}`>;
type ProgramText = Extract<Lack, TextKey>;
/** It is called the same everywhere. */
const isName = (what: Lack): what is OwnName => /^AprilTag|\(\)$/.test(what);
/** The program has a word for it. */
const isText = (what: Lack): what is ProgramText => /^(device\.|blockeditor:)/.test(what);
const nameOf = (what: Lack) => {
  if (isName(what)) return what;
  return isText(what) ? i18n.t(what) : say(what);
};

export function startControllerDemo(
  options: DeskOptions,
  { looks, scale, isWheeled = false, isThere }: Around,
): void {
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
  const compilerService = `${location.origin}/compile`;
  applySettings({ compilerService, linterService: compilerService, contentServer: contentServerAddress });
  const radio = ['Mibo2', 'Sarvik'].includes(brain.type)
    ? new BluetoothBrain(brain, lockCode).install(navigator)
    : undefined;
  const rover = new Rover(scale, brain);
  brain.rover = rover;
  addDemoCamera(desk, rover);
  const python = new PythonInWorker();
  runPythonOn(brain, undefined, async () => python);
  // It takes seconds to load: those in which somebody who has found the robot puts a first program together.
  GlobalEventSystem.on('HWInterface.ConnectionStateChange', (state) => {
    if (state === DeviceConnectionState.Connected) python.startWorker();
  });
  runCppOn(brain);
  // What its card says of the last program would be news to whoever opens another one.
  GlobalEventSystem.on('ProjectManager.ProjectLoad', async () => {
    await rover.until(() => !brain.running);
    if (!brain.running) rover.reset();
  });

  const doing = () => {
    if (brain.running && !brain.running.isPython) return say('cpp');
    // The first program waits for Python itself, which takes seconds.
    if (brain.running && !python.isPythonReady) return say('loading');
    if (rover.height.position > 0) return say('flying');
    return nowDoing(rover.isBusy, brain.running !== undefined);
  };
  const moved = () =>
    [...rover.motors].map(([port, { position }]) => `${say('motor')} ${port}: ${Math.round(position)}°`);
  showCard({
    title: 'robot',
    ...onMat(rover.body, {
      wall: tag(wallTag.x, wallTag.y, wallTag.id, 12),
      lights: () => [...rover.lights.values()].map(({ shown }) => shown),
      eyeLight: () => rover.eyeLight,
      ...looks(rover),
    }),
    isAtWork: () => brain.running !== undefined || rover.isBusy,
    doings: () => [
      doing(),
      ...moved(),
      Date.now() < rover.soundUntil && '♪',
      Date.now() < rover.rumblesUntil && say('shakes'),
      rover.isKeptDown && rover.flight === 'landed' && say('ground'),
      rover.lacks.size > 0 && sayLacking([...rover.lacks].map(nameOf)),
    ],
    screen: () => (radio?.showsCode ? codeOn(new LittleScreen()) : rover.screen),
    buttons: [
      // Programs call it so when they ask somebody to press it.
      { says: () => (isWheeled ? i18n.t('device.Bumper') : say('bump')), press: () => rover.bump() },
      { says: () => say('press'), press: () => rover.press() },
      ...(isWheeled ? [{ says: () => say('ball'), press: () => rover.body.holdBall() }] : []),
      cableButton(plugged),
    ],
    // A playground has a robot of its own, and this one would stand idle beside it.
    isThere: () => !isVirtualMode() && isThere?.() !== false,
  });
}

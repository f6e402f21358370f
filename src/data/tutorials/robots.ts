/** The first tutorial of each robot that is built or flown. They share the steps that are the same. */

import { type TextKey, textKey } from '../../textKeys';
import { places, type TutorialRecord } from '../TutorialsData';

const { blocks, robot, download, start, stop, file, drive, side } = places;

/** The drone's room is out in the real world. */
const placeOf: Record<string, string> = {
  devices: side('devices'),
  blocks,
  flight: blocks,
  cable: robot,
  radio: robot,
  handheld: robot,
  download,
  send: download,
  run: start,
  start,
  stop,
  landing: stop,
  code: side('code'),
  armProject: file,
  teach: side('teach'),
  drive,
  media: side('control'),
};

const tutorial = (description: TextKey, kind: string, picture: string, steps: string[]): TutorialRecord => ({
  description,
  summary: textKey(`tutorial.${kind}.summary`),
  image: `static/sample_files/${picture}.svg`,
  steps: steps.map((step) => ({
    title: textKey(`tutorial.${step}.title`),
    text: textKey(`tutorial.${step}.text`),
    place: placeOf[step],
  })),
});

const first = 'Getting started';
/** A download starts the program, so Start is free again only after Stop. */
const brainSteps = ['devices', 'blocks', 'cable', 'download', 'stop', 'run', 'code'];

export const brain = [tutorial(first, 'brain', 'brain-square', brainSteps)];
export const brainAndArm = [
  tutorial('tutorial.brain', 'brain', 'brain-square', brainSteps),
  tutorial(first, 'arm', 'wendal-pick', ['armProject', 'cable', 'teach', 'run', 'stop']),
];
export const kit = [
  tutorial(first, 'kit', 'pello-square', ['devices', 'radio', 'blocks', 'start', 'stop', 'drive']),
];
export const cameraRobot = [
  tutorial(first, 'cameraRobot', 'sarvik-square', ['blocks', 'cable', 'send', 'run', 'stop', 'media']),
];
export const drone = [
  tutorial(first, 'drone', 'flenn-hop', ['room', 'flight', 'handheld', 'send', 'run', 'landing']),
];

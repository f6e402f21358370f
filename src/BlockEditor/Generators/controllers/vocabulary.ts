/** The words that any template may use: what a drop-down or a switch stores, as the robots' libraries spell it. */
import { appState } from '../../../AppInfo';
import { andWait } from '../common';
import { lowerCaseFirstLetter } from '../python/Common_Helpers';
import { fieldOf } from '../rows';
import type { Word, Words } from './place';

type Spelt = readonly [cpp: string, python: string];

export const spelt =
  (cpp: string, python: string): Word =>
  ({ isPython }) =>
    isPython ? python : cpp;

/** A field through a table, whatever its capitals. The last row also stands for every value that the table lacks. */
export function oneOf(fieldName: string, table: Readonly<Record<string, Spelt>>): Word {
  const last = Object.values(table).at(-1);
  return ({ block, isPython }) => {
    const stored = fieldOf(block, fieldName).toLowerCase();
    const words = Object.hasOwn(table, stored) ? table[stored] : last;
    return words?.[isPython ? 1 : 0] ?? '';
  };
}

/** A field whose word is the constant: as it is in C++, in capitals in Python. */
export const constant =
  (fieldName: string, cppBefore = '', pythonBefore = ''): Word =>
  ({ block, isPython }) => {
    const stored = fieldOf(block, fieldName);
    return isPython ? pythonBefore + stored.toUpperCase() : cppBefore + stored;
  };

/** A button or an axis of the handheld controller. */
const member =
  (fieldName: string): Word =>
  ({ block, isPython }) =>
    isPython ? lowerCaseFirstLetter(fieldOf(block, fieldName)) : fieldOf(block, fieldName);

const percent: Spelt = ['percent', 'PERCENT'];
const rpm: Spelt = ['rpm', 'RPM'];

export const getRotationVelocityUnits = (fieldName: string): Word =>
  oneOf(fieldName, { dps: ['dps', 'VelocityUnits.DPS'], rpm });

/** The last argument of a move, with its comma. */
const wait: Word = ({ block, isPython }) => (isPython ? andWait(block) : `, ${!andWait(block)}`);

/** Mibo's blocks store the first generation's arrows. The second's point sideways, and Python knows only those. */
const brainButton: Word = ({ block, isPython }) => {
  const stored = fieldOf(block, 'BUTTON');
  const isSideways = isPython || appState.getAppState().targetGen === 'Second';
  return isSideways ? stored.replace('Up', 'Left').replace('Down', 'Right') : stored;
};

export const vocabulary: Words = {
  wait,
  direction: oneOf('DIRECTION', { rev: ['reverse', 'REVERSE'], fwd: ['forward', 'FORWARD'] }),
  turn: constant('TURNDIRECTION'),
  stopping: constant('MODE'),
  distanceUnits: oneOf('UNITS', { in: ['inches', 'INCHES'], inches: ['inches', 'INCHES'], mm: ['mm', 'MM'] }),
  rotationUnits: oneOf('UNITS', { rev: ['turns', 'TURNS'], deg: ['degrees', 'DEGREES'] }),
  velocityUnits: oneOf('UNITS', { pct: percent, rpm }),
  rotationVelocityUnits: getRotationVelocityUnits('UNITS'),
  angleUnits: oneOf('UNITS', { pct: percent, deg: ['degrees', 'DEGREES'] }),
  torqueUnits: constant('UNITS', '', 'TorqueUnits.'),
  /** Only Mibo's blocks have the choice. */
  currentUnits: oneOf('UNITS', { pct: percent, amp: ['amp', 'CurrentUnits.AMP'] }),
  seconds: ({ line }) => (line === 'kelda' ? 'sec' : 'seconds'),
  axis: constant('AXIS'),
  color: constant('COLOR', '', 'Color.'),
  button: member('BUTTON'),
  joystick: member('AXIS'),
  brainButton,
};

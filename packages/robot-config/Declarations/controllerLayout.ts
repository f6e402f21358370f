/** The buttons and sticks of each line's handheld controller. The card, its settings and the program all read this. */

/** Two buttons that spin one motor: `up` forward and `down` in reverse, unless the pair is flipped. */
export interface ButtonPair {
  /** The setting that names the motor. */
  key: 'left' | 'right' | 'e' | 'f' | 'l3r3' | 'upDown' | 'xB';
  up: string;
  down: string;
}

export interface ControllerLayout {
  pairs: ButtonPair[];
  /** Its picture: rounder and smaller than the others, or with a sign in place of the button in the middle. */
  look?: 'round' | 'signed';
  /** What each direction of the two sticks is called: X is sideways. */
  axes: Record<'leftX' | 'leftY' | 'rightX' | 'rightY', string>;
}

/** What the sticks do, in the order of `getJoyTypeIndex`. */
export const driveModes = ['none', 'arcadel', 'arcader', 'split', 'splitRight', 'tank'] as const;
export type DriveMode = (typeof driveModes)[number];

export const flipKey = (key: ButtonPair['key']): string => `${key}Flipped`;

const numberedAxes = { leftX: '4', leftY: '3', rightX: '1', rightY: '2' };
const stickPresses: ButtonPair = { key: 'l3r3', up: 'L3', down: 'R3' };
const shouldersAndArrows: ButtonPair[] = [
  { key: 'left', up: 'L1', down: 'L2' },
  { key: 'right', up: 'R1', down: 'R2' },
  { key: 'upDown', up: 'Up', down: 'Down' },
];

export const controllerLayouts = {
  Kelda: {
    look: 'signed',
    axes: numberedAxes,
    pairs: [...shouldersAndArrows, { key: 'xB', up: 'X', down: 'B' }],
  },
  Torra: {
    axes: numberedAxes,
    pairs: [...shouldersAndArrows, { key: 'xB', up: 'A', down: 'B' }, stickPresses],
  },
  Mibo: {
    look: 'round',
    axes: { leftX: 'B', leftY: 'A', rightX: 'C', rightY: 'D' },
    pairs: [
      { key: 'left', up: 'LUp', down: 'LDown' },
      { key: 'right', up: 'RUp', down: 'RDown' },
      { key: 'e', up: 'EUp', down: 'EDown' },
      { key: 'f', up: 'FUp', down: 'FDown' },
      stickPresses,
    ],
  },
} satisfies Record<string, ControllerLayout>;

/** The words that projects store in the fields of Dibbit blocks, with the numbers that the robot knows them by. */
import {
  orvaneAct,
  orvaneAxis,
  orvaneColorType,
  orvaneDibbitButtons,
  orvaneObstacles,
  orvaneSounds,
} from '../../HardwareInterface/types/HWEnums';
import type { dibbitButtons, dibbitOptions, ValueOf } from '../Blocks/options';

/** A number for each word that the field offers: a new choice without one does not compile. */
type Numbers<Choices extends keyof typeof dibbitOptions> = Record<
  ValueOf<(typeof dibbitOptions)[Choices]>,
  number
>;

export const buttons = {
  leftPressed: orvaneDibbitButtons.LEFT,
  rightPressed: orvaneDibbitButtons.RIGHT,
  movePressed: orvaneDibbitButtons.UP,
  soundPressed: orvaneDibbitButtons.SOUND,
} satisfies Record<(typeof dibbitButtons)[number]['value'], number>;

export const axes = { x: orvaneAxis.X, y: orvaneAxis.Y, z: orvaneAxis.Z } satisfies Numbers<'axis'>;

export const eyeColors = {
  red: orvaneColorType.Red,
  green: orvaneColorType.Green,
  blue: orvaneColorType.Blue,
} satisfies Numbers<'sensedColor'>;

export const obstacles = {
  object: orvaneObstacles.EYE_DETECT,
  crash: orvaneObstacles.CRASH,
  line: orvaneObstacles.LINE,
} satisfies Numbers<'obstacle'>;

export const lightColors = { green: 2, blue: 3, purple: 6, off: 0 } satisfies Numbers<'lightColor'>;

export const sounds = {
  honk: orvaneSounds.HONK,
  doorbell: orvaneSounds.DOORBELL,
  crash: orvaneSounds.CRASH,
} satisfies Omit<Numbers<'sound'>, 'random'>;

export const moods = {
  sad: orvaneAct.SAD,
  crazy: orvaneAct.CRAZY,
  happy: orvaneAct.HAPPY,
} satisfies Numbers<'act'>;

/** The number of a word in any case; nothing for a word that the table lacks. */
export function numberOf(table: Readonly<Record<string, number>>, word: unknown): number | undefined {
  const wanted = String(word).toLowerCase();
  return Object.entries(table).find(([known]) => known.toLowerCase() === wanted)?.[1];
}

/** Driving and turning on Kelda, Mibo and in the playground. Their start hats and print blocks are the common ones. */
import { BlockEditor } from '../../BlockEditorAccess';
import { defineGenerators, field, input, quote, quoted, statement, toggle } from '../rows';

const { JavaScript } = BlockEditor;

/**
 * Keys must be in capitals, because the word is raised before the lookup. A word that is not
 * listed comes back in capitals, not as it was stored.
 */
const converter = (words: Record<string, string>) => (word: string) =>
  words[word.toUpperCase()] ?? word.toUpperCase();

/**
 * 'fwd' and 'FWD' both give 'forward'.
 */
export const convertDirection = converter({ FWD: 'forward', REV: 'reverse' });
/**
 * 'in' and 'inches' both give 'inches'; 'MM' is listed to get it back in small letters.
 */
export const convertDistanceUnit = converter({ IN: 'inches', INCHES: 'inches', MM: 'mm' });

const amount = input('MULTIPLICATION');
/**
 * The mutator says not to wait, while the call's last argument says to wait, so 'false' comes
 * first.
 */
const wait = toggle('anddontwait_mutator', 'false', 'true');

/** `owner` stands before each function's name. */
const moves = (owner: string, rotationInput: string) => [
  statement('drivetrain_drive_for', `${owner}driveFor({DIRECTION}, {AMOUNT}, {UNITS}, {wait});`, {
    DIRECTION: field((word) => quote(convertDirection(word))),
    AMOUNT: amount,
    UNITS: field((word) => quote(convertDistanceUnit(word))),
    wait,
  }),
  statement('drivetrain_turn_for', `${owner}turnFor({TURNDIRECTION}, {AMOUNT}, {wait});`, {
    TURNDIRECTION: quoted,
    AMOUNT: amount,
    wait,
  }),
  statement('drivetrain_turn_to_heading', `${owner}turnToHeading({HEADING}, {wait});`, {
    HEADING: amount,
    wait,
  }),
  statement('drivetrain_turn_to_rotation', `${owner}turnToRotation({rotation}, {wait});`, {
    rotation: input('MULTIPLICATION', '0', rotationInput),
    wait,
  }),
];

/**
 * The second argument names the input that `drivetrain_turn_to_rotation` reads; here it is
 * HEADING, although the block turns to a rotation.
 */
export const defineKeldaDrivetrainBlocksToJavaScript = (): void =>
  defineGenerators(JavaScript, moves('drivetrain.', 'HEADING'), 'kelda_');

export function defineMiboDrivetrainBlocksToJavaScript(): void {
  // Each word is used twice: 'Drive' gives the type `drivetrain_set_drive_velocity` in small
  // letters and the call `drivetrain.setDriveVelocity` with its capital.
  const velocities = ['Drive', 'Turn'].map((word) =>
    statement(
      `drivetrain_set_${word.toLowerCase()}_velocity`,
      `drivetrain.set${word}Velocity({VELOCITY}, {UNITS});`,
      {
        VELOCITY: amount,
        UNITS: quoted,
      },
    ),
  );
  defineGenerators(JavaScript, [...moves('drivetrain.', 'HEADING'), ...velocities], 'mibo_');
}

/**
 * These blocks keep their rotation in an input named ROTATION, unlike those of Kelda and Mibo.
 */
export const definePGDrivetrainBlocksToJavaScript = (): void =>
  defineGenerators(JavaScript, moves('', 'ROTATION'), 'pg_');

/**
 * The type is written in full, as no prefix is passed here.
 */
export const definePGMagnetBlocksToJavaScript = (): void =>
  defineGenerators(JavaScript, [
    statement('pg_magnet_set_magnet_state', 'setMagnetState("magnet", {ACTION});', { ACTION: quoted }),
  ]);

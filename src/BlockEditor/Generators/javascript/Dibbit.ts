/*
 * Turns Dibbit's blocks into calls on `drivetrain` and `brain`. `define` makes a registering
 * function out of each call table, and `argument` writes the parameters that an entry names. Only
 * the button hat is written by hand.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { custom, defineGenerators, fieldOf, hat, input, quote, quoted, type Slot } from '../rows';
import { actionCalls, drivetrainCalls, numberedWords, sensingCalls, soundCalls } from './dibbitCalls';

const { JavaScript } = BlockEditor;

const argument: Slot = (block, name) => {
  if (block.getInput(name)) return input('MULTIPLICATION')(block, name, JavaScript);
  const word = fieldOf(block, name);
  // 'doorbell' in SOUND becomes 1, without quotes. It must be `??`, since the first word's place
  // is 0. Fields without a list fall through to the quoted word.
  return String(numberedWords[name]?.indexOf(word) ?? quote(word));
};

const define = (calls: typeof drivetrainCalls) => (): void => {
  const rows = Object.entries(calls).map(([type, [call, ...names]]) =>
    custom(type, (block) => {
      const code = `${call}(${names.map((name) => argument(block, name, JavaScript)).join(', ')})`;
      // A block with an output is a value and returns its order too; others are whole statements.
      return block.outputConnection ? [code, JavaScript.ORDER_FUNCTION_CALL] : `${code};\n`;
    }),
  );
  // The tables leave out this prefix, so it is added for all rows at once.
  defineGenerators(JavaScript, rows, 'dibbit_');
};

/** @public */
export const defineDibbitDrivetrainBlocksToJavaScript = define(drivetrainCalls);
/** @public */
export const defineDibbitActionBlocksToJavaScript = define(actionCalls);
/** @public */
export const defineDibbitSoundBlocksToJavaScript = define(soundCalls);
/** @public */
export const defineDibbitSensingBlocksToJavaScript = define(sensingCalls);

/** @public */
export function defineDibbitEventBlocksToJavaScript(): void {
  defineGenerators(JavaScript, [
    hat(
      'dibbit_events_when_button',
      { name: '{BUTTONS}', event: 'brain.whenPressed', argument: '{button}' },
      { button: (block) => quoted(block, 'BUTTONS', JavaScript) },
    ),
  ]);
}

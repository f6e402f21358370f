/** The playground's printing, pen, magnet and sounds. */
import { BlockEditor } from '../../../BlockEditorAccess';
import { getColorFromHex } from '../../colors';
import { pythonColorForm, pythonPrintRow } from '../../printing';
import { defineGenerators, quoted, type Slot, statement, upperCase, value } from '../../rows';
import { colorInput, onlyDevice } from './PG_Helpers';

const { Python } = BlockEditor;

/**
 * Stands for the robot's first pen; a robot without one makes the block throw.
 */
const pen = onlyDevice('pen');

/**
 * The input's code is a quoted text, so cutting from 2 to 10 drops the quote and the `#` and keeps
 * eight digits: `"#FF8000FF"` leaves `FF8000FF`. This works only on a colour written out in the
 * code, not on a variable or a call. An empty socket leaves `000000FF`.
 */
const channels: Slot = (...slot) => {
  const { r, g, b, a } = getColorFromHex(colorInput(...slot).slice(2, 10));
  return [r, g, b, a].join(', ');
};

/**
 * The colour block has to keep writing its value in quotes, because `channels` counts on that
 * first character.
 */
export function definePGLooksBlocksToPython(): void {
  defineGenerators(Python, [
    pythonPrintRow('kelda_looks_print_virtual', 'brain.screen', { forms: pythonColorForm }),
    statement('pg_looks_set_print_color', 'brain.screen.set_print_color({COLOR}){comment}', {
      COLOR: upperCase,
    }),
    statement('pg_looks_move_pen', '{pen}.move({POSITION}){comment}', { pen, POSITION: upperCase }),
    statement('pg_looks_set_pen_width', '{pen}.set_pen_width({WIDTH}){comment}', { pen, WIDTH: upperCase }),
    statement('pg_looks_set_pen_color', '{pen}.set_pen_color({COLOR}){comment}', { pen, COLOR: upperCase }),
    statement('pg_looks_set_pen_color_plus', '{pen}.set_pen_color_rgb({COLOR}){comment}', {
      pen,
      COLOR: channels,
    }),
    statement('pg_looks_fill_color_plus', '{pen}.fill({COLOR}){comment}', { pen, COLOR: channels }),
    value('pg_colour', '{COLOR}', 'ATOMIC', { COLOR: quoted }),
  ]);
}

/**
 * Either kind of magnet will do; if a robot has both, the electromagnet is used, as it is asked
 * for first.
 */
export function definePGMagnetBlocksToPython(): void {
  defineGenerators(Python, [
    statement('pg_magnet_set_magnet_state', '{magnet}.energize({ACTION}){comment}', {
      magnet: onlyDevice('electromagnet', 'magnet'),
      ACTION: upperCase,
    }),
  ]);
}

export function definePGSoundsBlocksToPython(): void {
  defineGenerators(Python, [
    statement('pg_sounds_play_sound', 'brain.play_sound({SOUND}){comment}', { SOUND: upperCase }),
  ]);
}

/** A block that only sets or clears something shows nothing alone. Its example has the blocks that make it seen. */
import { type BlockSpec, block, type Palette } from '../programs';

/** The end of a block's type; then the ends of the types that stand before it, and after it. */
type Row = [subject: RegExp, before: RegExp[], after: RegExp[]];

const print = /(screen|looks|console|controller)_print(_virtual)?$/;
const wait = /_wait$/;
const drive = /(drive|move|move_direction)_for$/;

const rows: Row[] = [
  [/next_row(_virtual)?$/, [print], [print]],
  [/(console_clear|clear_all_rows|clear_screen|clear_row)(_virtual)?$/, [print, wait], []],
  [/set_(font|font_color|print_color|print_precision|cursor|text_fill_color)(_virtual)?$/, [], [print]],
  [/screen_set_(pen_width|pen_color|fill_color|origin)$/, [], [/draw_rectangle$/]],
  [/looks_move_pen$/, [], [drive]],
  [/looks_set_pen_/, [], [/move_pen$/, drive]],
  [/set_(drive|move)_velocity$/, [], [drive]],
  [/set_turn_velocity$/, [], [/turn(_direction)?_for$/]],
  [/set_climb_velocity$/, [], [/climb_for$/]],
  [/set_motor_velocity$/, [], [/spin_for$/]],
  [/(stop_driving|stop_all_movement)$/, [/(_drive|move_direction)$/, wait], []],
  [/stop_motor$/, [/_spin$/, wait], []],
  [/sensing_(object_(count|exists)|vision_object|set_vision_object_index)$/, [/sensing_snapshot$/], []],
  [/vision_(object|set_|game_element|detected|apriltag)/, [/vision_(get_data|snapshot)$/], []],
];

/** Of two blocks that fit, such as the screen's and the console's, the one of the subject's own group. */
function nearest(wanted: RegExp, subject: string, { entries }: Palette): BlockSpec[] {
  const fitting = [...entries.keys()].filter((type) => wanted.test(type) && !type.endsWith('_and_wait'));
  const group = subject.split('_', 2).join('_');
  const type = fitting.find((each) => each.startsWith(group)) ?? fitting[0];
  return type ? [block(type)] : [];
}

export function companyOf(type: string, palette: Palette): { before: BlockSpec[]; after: BlockSpec[] } {
  const [, before = [], after = []] = rows.find(([subject]) => subject.test(type)) ?? [];
  const find = (wanted: RegExp) => nearest(wanted, type, palette);
  // biome-ignore lint/suspicious/noApproximativeNumericConstant: a number for people to read, with a few places to cut off
  const precise = ({ type }: BlockSpec) => block(type, { DATA: 3.14159 });
  return {
    before: before.flatMap(find),
    after: type.includes('print_precision') ? after.flatMap(find).map(precise) : after.flatMap(find),
  };
}

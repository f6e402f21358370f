/** What the Python libraries of the camera robot and the drone have alike. Neither has C++. */
import { words } from '@pelmora/basics';
import { apiClass } from '../define';
import { command, constants, part, question, reading } from '../pythonRows';
import type { ApiMember } from '../types';

/**
 * Both ends count: numbered('axis', 1, 4) has the length 4 - 1 + 1 = 4 and gives 'axis1 axis2
 * axis3 axis4'. If `to` lies below `from`, the text is empty. The names are parted by single
 * spaces, as in the lists that are written out by hand.
 */
export const numbered = (word: string, from: number, to: number): string =>
  Array.from({ length: to - from + 1 }, (_, index) => `${word}${from + index}`).join(' ');

/** The cameras know the tags from 0 up to this one. */
export const LAST_TAG = 37;

/**
 * The end of a parameter list, put behind the other parameters by the commands that can either
 * wait or go on at once.
 */
export const waits = 'wait?: boolean';
/**
 * `happens` is put in the middle of a sentence, so it needs a subject and a verb but no full stop:
 * 'the screen is touched' becomes 'Runs the function whenever the screen is touched.'
 */
const whenever = (name: string, happens: string) =>
  command(name, 'callback: callback', `Runs the function whenever ${happens}.`);
/**
 * Two parameters in one text, for all that is placed on the screen. In print_at they stand behind
 * `...values`, and Python takes what follows such a parameter only by its name, as in x=10.
 */
const point = 'x: number<dots> = 120, y: number<dots> = 120';

/**
 * The third text of each row lists the values, parted by spaces. Those of Tag are counted out from
 * LAST_TAG, so a change there alters this list too: 37 gives TAG0 to TAG37, which are 38 names.
 */
export const sharedEnums = [
  constants('Color', 'A colour.', 'RED GREEN BLUE BLACK WHITE YELLOW ORANGE PURPLE CYAN TRANSPARENT'),
  constants('TurnType', 'A side to turn to.', 'LEFT RIGHT'),
  constants(
    'FontType',
    'A font: letters of one width or of their own, and their height in dots.',
    'MONO12 MONO15 MONO20 MONO24 MONO30 MONO40 MONO60 PROP20 PROP24 PROP30 PROP40 PROP60',
  ),
  constants('Tag', 'One AprilTag, by its number.', numbered('TAG', 0, LAST_TAG)),
];

/**
 * A function, since the robots keep their screen under different names and add members of their
 * own, which come after the shared ones. `instance` is the Python name alone: the bar before it,
 * with nothing on its left for C++, is added here, so 'robot.screen' becomes '|robot.screen'.
 */
export const screen = (instance: string, more: ApiMember[]) =>
  apiClass('|Screen', 'The screen.', { category: 'looks', instance: `|${instance}` }, [
    command('print', '...values: any = "Hello", precision?: count', 'Prints at the cursor.'),
    command('print_at', `...values: any = "Hello", precision?: count, ${point}`, 'Prints at this point.'),
    command('set_cursor', 'row: count = 1, col: count = 1', 'Sets where the next text begins.'),
    command('next_row', '', 'Moves the cursor to the start of the next row.'),
    command('clear_row', 'row: count = 1', 'Wipes one row.'),
    command('clear_screen', 'color?: Color', 'Wipes the screen, or fills it with a colour.'),
    reading('get_row', 'The row of the cursor.'),
    reading('get_column', 'The column of the cursor.'),
    command('set_origin', 'x: number<dots> = 0, y: number<dots> = 0', 'Counts all points from this one.'),
    command('set_font', 'font: FontType = MONO24', 'Sets the font of what is printed from now on.'),
    command('set_pen_width', 'width: number<dots> = 3', 'Sets how thick lines are.'),
    command('set_pen_color', 'color: Color = RED', 'Sets the colour of text and lines.'),
    command('set_fill_color', 'color: Color = BLUE', 'Sets the colour inside shapes.'),
    command('draw_pixel', point, 'Draws a dot.'),
    command(
      'draw_line',
      'x1: number<dots> = 60, y1: number<dots> = 60, x2: number<dots> = 180, y2: number<dots> = 180',
      'Draws a line.',
    ),
    command(
      'draw_rectangle',
      `${point}, width: number<dots> = 40, height: number<dots> = 40`,
      'Draws a rectangle.',
    ),
    command('draw_circle', `${point}, radius: number<dots> = 40`, 'Draws a circle.'),
    command(
      'show_file',
      'image: UserImages, x: number<dots> = 0, y: number<dots> = 0',
      'Shows one of your pictures.',
    ),
    question('pressing', 'True while the screen is touched.'),
    reading('x_position', 'Where the screen was touched last, from the left.'),
    reading('y_position', 'Where the screen was touched last, from the top.'),
    whenever('pressed', 'the screen is touched'),
    whenever('released', 'the screen is let go'),
    ...more,
  ]);

/**
 * Takes the bare Python name as `screen` does, but `more` may be left out. The commands that start
 * a sound or a silence end with the shared `wait` parameter; `stop` has none, as it has nothing to
 * wait for.
 */
export const sound = (instance: string, more: ApiMember[] = []) =>
  apiClass('|Sound', 'The loudspeaker.', { category: 'sound', instance: `|${instance}` }, [
    command('play', `sound: SoundType = SUCCESS, ${waits}`, 'Plays a built-in sound.'),
    command('play_file', `sound: UserSounds, ${waits}`, 'Plays one of your sounds.'),
    command(
      'play_note',
      `note: text = "C5", time: number<milliseconds> = 500, ${waits}`,
      'Plays a note for these milliseconds.',
    ),
    command('rest', `time: number<milliseconds> = 500, ${waits}`, 'Is silent for these milliseconds.'),
    command('stop', '', 'Ends the sound.'),
    question('is_active', 'True while a sound plays.'),
    ...more,
  ]);

/**
 * Members without a class around them, to be spread into the class that holds the sensor. Each
 * call makes a new list, so a caller may add to its own.
 */
export const attitude = () => [
  reading('get_heading', 'Where the front points: from 0 up to 360 degrees, clockwise.'),
  reading('get_roll', 'The lean to the side, in degrees.'),
  reading('get_pitch', 'The lean forward, in degrees.'),
  reading('get_yaw', 'The turn to the side, from -180 to 180 degrees.'),
];

/** The handheld controller with these buttons and so many axes. */
export const controller = (buttons: string[], axes: number, more: ApiMember[]) => [
  apiClass('|Controller', 'The handheld controller.', { category: 'sensing', instance: '|controller' }, [
    ...buttons.map((name) => part(`button_${name}`, 'Button', 'A button.')),
    ...words(numbered('axis', 1, axes)).map((name) => part(name, 'Axis', 'One way in which a stick moves.')),
    reading('get_battery_level', "How full the controller's battery is, in percent."),
    ...more,
  ]),
  apiClass('|Button', 'A button.', { category: 'sensing', instance: `|controller.button_${buttons[0]}` }, [
    question('pressing', 'True while the button is down.'),
    whenever('pressed', 'the button goes down'),
    whenever('released', 'the button comes up'),
  ]),
  apiClass(
    '|Axis',
    'One way in which a stick moves.',
    { category: 'sensing', instance: '|controller.axis1' },
    [reading('position', 'Where the stick is, from -100 to 100.'), whenever('changed', 'the stick moves')],
  ),
];

/**
 * Belongs to `exists` in VisionObject: the list has an entry even when nothing is seen, so a
 * program can read vision_data[0] without an index error, but has to ask `exists` before it uses
 * the rest.
 */
export const GET_DATA_HELP =
  'What the camera sees of this kind, the largest first. If it sees nothing, the one entry does not exist.';

/**
 * Constants, unlike the screen and the sound, because nothing in them differs by robot. Their
 * parameters also name types that sharedEnums does not hold, such as Detection and TimeUnits, so a
 * library that takes these classes needs those from elsewhere.
 */
export const sharedClasses = [
  apiClass(
    '|VisionObject',
    'Something that the camera saw.',
    { category: 'sensing', instance: '|vision_data[0]' },
    [
      part('exists', 'boolean', 'False when nothing was seen.'),
      part('id', 'count', 'The number of an AprilTag.'),
      part('bearing', 'number', 'How far to the right of straight ahead it is, in degrees.'),
      part('angle', 'number', 'How far it is turned, in degrees.'),
      ...['width', 'height', 'centerX', 'centerY', 'originX', 'originY'].map((name) =>
        part(name, 'number', "Its size or place in the camera's picture, in dots."),
      ),
      question('matches', 'True when it is of this kind.', 'kind: Detection|Tag = ALL_TAGS'),
    ],
  ),
  apiClass('|Timer', 'A stopwatch.', { category: 'sensing', instance: '|timer' }, [
    reading('time', 'The time since the start, or since the timer was reset.', 'units?: TimeUnits = SECONDS'),
    command('reset', '', 'Starts the timer again at 0.'),
    command(
      'event',
      'callback: callback, time: number<milliseconds> = 1000',
      'Runs the function when the timer reaches these milliseconds.',
    ),
  ]),
];

/**
 * A single member, for a library to put into a class of its own. It names its category itself, as
 * no class here gives it one.
 */
export const programStop = command('program_stop', '', 'Ends the program.', { category: 'control' });

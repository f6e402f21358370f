/** The controller itself, with its screen, timer and battery, and the handheld controller. */
import { apiClass, field, method } from '../define';
import type { ApiClass, ApiMember } from '../types';
import { command, device, event, pressable, reading, unlisted } from './members';

/** What every screen with rows of text can do. */
export const textScreen = (): ApiMember[] => [
  command(
    'print|',
    'format: text = "Hello", ...values: any',
    'Prints a text, with the values in its % places.',
  ),
  command('print|', 'value: number = 1', 'Prints a number at the cursor.'),
  command('|print', '...values: any = "Hello", precision?: count', 'Prints texts and numbers at the cursor.'),
  command('setCursor', 'row: count = 1, column: count = 1', 'Puts the cursor on a row and a column.'),
  command('newLine|next_row', '', 'Puts the cursor at the start of the next row.'),
  command('clearScreen', '', 'Clears the whole screen.'),
  command('clearLine|clear_row', 'row?: count = 1', 'Clears one row.'),
  method('row', '', 'count', 'The row that the cursor is on.', { category: 'sensing' }),
  method('column', '', 'count', 'The column that the cursor is in.', { category: 'sensing' }),
];

/**
 * Stands first in the parameters of a shape, with the shape's size after it. Left out, both are 0.
 */
const POINT = 'x: count<dots> = 0, y: count<dots> = 0';

/**
 * Puts the rows of text first, then the drawing, then what one brain has beyond that. The instance
 * is the `Screen|screen` field that `brain` declares, so the two names have to change together.
 */
export const screen = (...more: ApiMember[]): ApiClass =>
  apiClass(
    'brain::lcd|Brain.Lcd',
    "The brain's screen.",
    { category: 'looks', subCategory: 'screen', instance: 'Brain.Screen|brain.screen' },
    [
      ...textScreen(),
      command('setFont', 'font: fontType', 'Chooses the kind and size of the letters.'),
      command('setPenWidth', 'width: count<dots> = 10', 'Sets how many dots wide lines are drawn.'),
      command('setPenColor', 'color: colorType', 'Sets the colour of texts and lines.'),
      command('setFillColor', 'color: colorType', 'Sets the colour inside shapes and behind texts.'),
      command('drawPixel', POINT, 'Draws one dot.'),
      command(
        'drawLine',
        'x1: count<dots> = 0, y1: count<dots> = 0, x2: count<dots> = 10, y2: count<dots> = 10',
        'Draws a line.',
      ),
      command(
        'drawRectangle',
        `${POINT}, width: count<dots> = 10, height: count<dots> = 10`,
        'Draws a rectangle from its top left corner.',
      ),
      command('drawCircle', `${POINT}, radius: count<dots> = 10`, 'Draws a circle around a point.'),
      ...more,
    ],
  );

/**
 * The timer, the battery and the buttons share their place in the list and differ only in the
 * object that examples call.
 */
const ofBrain = (instance: string) => ({ category: 'sensing', subCategory: 'brain', instance });

const TIMER_EVENT = 'callback: callback, time: count<milliseconds> = 1000';
const timerEventHelp = 'Runs the function once the timer reaches that many milliseconds.';
/**
 * Has the category 'events' although the timer's class is under 'sensing'. The name is left to the
 * caller, so the same row can be offered under another one.
 */
export const timerEvent = (name: string) =>
  command(name, TIMER_EVENT, timerEventHelp, { category: 'events' });

/**
 * `clear` sets back only what `time` counts from. The two `system` methods count from when the
 * brain was switched on, so they run on across a clear and across programs.
 */
export const timer = apiClass('timer|Timer', 'A stopwatch.', ofBrain('Brain.Timer|brain.timer'), [
  reading('time', 'units: timeUnits', 'The time since the program began or the timer was cleared.'),
  command('clear', '', 'Sets the timer back to zero.'),
  timerEvent('event'),
  method('system', '', 'count', 'The milliseconds since the brain was switched on.', unlisted),
  method(
    'systemHighResolution|system_high_res',
    '',
    'count',
    'The microseconds since the brain was switched on.',
    unlisted,
  ),
]);

/**
 * Not exported: it gets into a list through `brain` alone.
 */
const battery = apiClass(
  'brain::battery|Brain.Battery',
  "The brain's battery.",
  ofBrain('Brain.Battery|brain.battery'),
  [
    reading('capacity', '', 'How full the battery is, in percent.'),
    reading('voltage', 'units?: voltageUnits', "The battery's voltage."),
    reading('current', 'units?: currentUnits', 'The current that the robot draws from the battery.'),
  ],
);

/**
 * One class stands for all the buttons, and `instance` only picks the one that examples use. It is
 * the full pair for C++ and Python, bar included, since nothing is added to it here.
 */
export const brainButton = (instance: string): ApiClass =>
  apiClass(
    'brain::button|Brain.Button',
    'A button of the brain.',
    ofBrain(instance),
    pressable('the button'),
  );

/** A name such as "Left", or "Up|Left" where the languages call the button apart. */
export const brainButtons = (...names: string[]): ApiMember[] =>
  names.map((name) =>
    field(name.replace(/\w+/g, 'button$&'), 'brain::button', 'One of the buttons of the brain.'),
  );

/**
 * The field for the screen has the type 'brain::lcd', but that class is not in this list: a caller
 * has to add what `screen` returns. The same holds for brainButton when the fields from
 * brainButtons are passed in `more`.
 */
export const brain = (...more: ApiMember[]): ApiClass[] => [
  timer,
  battery,
  apiClass('brain|Brain', "The robot's controller.", { category: 'control', instance: 'Brain|brain' }, [
    field('Screen|screen', 'brain::lcd', 'The screen.'),
    field('Timer|timer', 'timer', 'The timer, which starts with the program.'),
    field('Battery|battery', 'brain::battery', 'The battery.'),
    command('programStop', '', 'Ends the program and stops all motors.'),
    ...more,
  ]),
];

/**
 * For C++ alone, as nothing follows the bar. `sleep` is static, so it is called on the class,
 * without a task having been made.
 */
export const task = apiClass(
  'task|',
  'Runs a function beside the rest of the program.',
  { constructors: ['callback: callback'] },
  [command('sleep|', 'time: count<milliseconds> = 50', 'Waits that many milliseconds.', { isStatic: true })],
);

/**
 * The Python counterpart of the static `sleep` in `task`: a function that stands by itself, with
 * the same 50 milliseconds if no time is given.
 */
export const sleep = command(
  '|sleep',
  'time: number<milliseconds> = 50',
  'Waits that many milliseconds.',
  unlisted,
);

interface Handheld {
  /** The object that examples call. */
  names: [cpp: string, python: string];
  /**
   * Only what follows the word: 'A' becomes ButtonA in C++ and buttonA in Python. The first one is
   * also the example's, so the list must not be empty, or the example would read
   * 'Buttonundefined'.
   */
  buttons: string[];
  /**
   * Endings as well, and at least one: '1' becomes Axis1 and axis1.
   */
  axes: string[];
  constructors?: string[];
  more?: ApiMember[];
}

/**
 * The three classes belong together: the fields of the last one have the first two as their types.
 */
export function handheld({ names, buttons, axes, constructors = [], more = [] }: Handheld): ApiClass[] {
  const [cpp, python] = names;
  const placed = (instance: string) => device('controller', instance, 'sensing');
  // Builds the example's object from the first name in the list. With the names 'Controller1' and
  // 'controller_1', the kind 'Button' and the buttons 'A' and 'B', it is
  // 'Controller1.ButtonA|controller_1.buttonA'. Only the kind is put in small letters, never the
  // ending.
  const first = (kind: string, [name]: string[]) =>
    placed(`${cpp}.${kind}${name}|${python}.${kind.toLowerCase()}${name}`);
  return [
    apiClass(
      'controller::button|Controller.Button',
      'A button of the handheld controller.',
      first('Button', buttons),
      pressable('the button'),
    ),
    apiClass('controller::axis|Controller.Axis', 'One direction of a joystick.', first('Axis', axes), [
      method('position', '', 'count', 'How far the joystick is pushed, from -100 to 100.'),
      event('changed', 'when the joystick moves'),
    ]),
    apiClass(
      'controller|Controller',
      'A handheld controller.',
      { ...placed(names.join('|')), constructors },
      [
        ...buttons.map((name) =>
          field(`Button${name}|button${name}`, 'controller::button', `The button ${name}.`),
        ),
        ...axes.map((name) =>
          field(`Axis${name}|axis${name}`, 'controller::axis', `The joystick axis ${name}.`),
        ),
        ...more,
      ],
    ),
  ];
}

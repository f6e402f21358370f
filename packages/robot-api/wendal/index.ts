/** The library of a Python program that runs for the workcell's arm itself, without a controller. */
import { timer, timerEvent } from '../controllers/brain';
import { command, event, unlisted } from '../controllers/members';
import { ports } from '../controllers/units';
import { armConsole, workcell } from '../controllers/workcell';
import { apiClass, field, robotApi } from '../define';
import { programBasics, threads } from '../programs';

/**
 * Turns a colour into the text of one parameter: "red" gives "red: TowerState". The five texts are
 * joined with commas into one parameter list, so the order of the colours is the order of the
 * arguments.
 */
const lamp = (name: string) => `${name}: TowerState`;

/** What only the arm's own programs can do. */
const more = {
  arm: [
    command('|move_to_safe_position', '', "Moves the tool to a place where it is in nobody's way."),
    command('|enable_manual_movement', '', 'Lets the arm be moved by hand.'),
  ],
  tower: [
    command(
      '|set_colors',
      ['red', 'yellow', 'green', 'blue', 'white'].map(lamp).join(', '),
      'Says of each light whether it is on or off, or blinks.',
    ),
    event('|released', 'when the button is let go'),
  ],
};

/**
 * Every name spelled here has nothing before the bar, where the torra library has its C++
 * spelling, so these entries exist in Python alone. `more` is handed to `workcell` because its
 * commands belong to the arm and the tower. `timer` stands among the classes because the brain's
 * field of that name has it as its type.
 */
export const wendalApi = robotApi(
  ['wendal'],
  programBasics,
  threads,
  workcell('|arm', '|signal_tower', more),
  {
    enums: [ports(1)],
    members: [
      command(
        '|wendal_thread',
        'callback: callback',
        'Runs a function beside the rest of the program.',
        unlisted,
      ),
    ],
    classes: [
      timer,
      apiClass(
        '|Brain',
        'The console and the timer of the program.',
        { category: 'control', instance: '|brain' },
        [
          ...armConsole(false),
          field('|timer', 'timer', 'The timer, which starts with the program.'),
          timerEvent('|timer_event'),
          command('|program_stop', '', 'Ends the program and stops the arm.'),
        ],
      ),
    ],
  },
);

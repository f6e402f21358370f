/** The library of a Python program that runs for the workcell's arm itself, without a controller. */
import { timer, timerEvent } from '../controllers/brain';
import { command, hidden } from '../controllers/members';
import { ports } from '../controllers/units';
import { armConsole, workcell } from '../controllers/workcell';
import { apiClass, field, robotApi } from '../define';
import { programBasics, threads } from '../programs';

export const wendalApi = robotApi(['wendal'], programBasics, threads, workcell('|arm', '|signal_tower'), {
  enums: [{ ...ports(1), isHidden: true }],
  members: [
    command(
      '|wendal_thread',
      'callback: callback',
      'Runs a function beside the rest of the program.',
      hidden,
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
});

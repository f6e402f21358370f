/** What the frame of a generated program and the common blocks call. Each line's interface begins with these rows. */
import { apiClass, enumeration, method } from './define';
import { CALL } from './types';

const control = { category: 'control' };
const events = { category: 'events' };

/** Waiting, and messages between scripts: every line has them. */
export const programBasics = {
  enums: [
    enumeration('timeUnits|TimeUnits', 'Units of time.', [
      'sec|SECONDS seconds|SECONDS',
      'msec|MSEC msec|MSEC',
    ]),
  ],
  classes: [
    apiClass('event|Event', 'A message that starts functions.', { ...events, instance: 'myEvent|my_event' }, [
      method(
        `${CALL}|${CALL}`,
        'callback: callback',
        'void',
        'Runs the function whenever the message is sent.',
      ),
      method('broadcast', '', 'void', 'Sends the message and goes on at once.'),
      method('broadcastAndWait', '', 'void', 'Sends the message and waits until its functions have ended.'),
    ]),
  ],
  members: [
    method('wait', 'time: number = 1, units: timeUnits', 'void', 'Waits for the given time.', control),
  ],
};

/** Scripts side by side on a controller. */
export const threads = {
  classes: [
    apiClass(
      'thread|Thread',
      'Runs a function beside the rest of the program.',
      { ...control, constructors: ['callback: callback'], instance: 'myThread|my_thread' },
      [method('interrupt|stop', '', 'void', 'Ends the thread.')],
    ),
  ],
};

/** A match: the field switches between the robot on its own and the driver. */
export const competition = {
  classes: [
    apiClass('competition|', 'The periods of a match.', { ...events, instance: 'Competition|' }, [
      method('autonomous|', 'callback: callback', 'void', 'Runs the function in the autonomous period.'),
      method('drivercontrol|', 'callback: callback', 'void', 'Runs the function when the driver takes over.'),
      ...periodQuestions(),
    ]),
    apiClass(
      '|Competition',
      'The periods of a match.',
      { ...events, constructors: ['driver: callback, autonomous: callback'], instance: '|competition' },
      periodQuestions(),
    ),
  ],
};

function periodQuestions() {
  return [
    method('isEnabled', '', 'boolean', 'Whether the field lets the robot move.'),
    method('isAutonomous', '', 'boolean', 'Whether the autonomous period is on.'),
    method('isDriverControl', '', 'boolean', 'Whether the driver is in control.'),
  ];
}

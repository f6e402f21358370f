/** The devices on 3-wire ports. */
import { apiClass, field } from '../define';
import type { ApiClass, ApiMember } from '../types';
import { command, device, event, pressable, question, reading, SMART_PORT, THREE_WIRE_PORT } from './members';
import { spin, stop } from './motion';
import { bumper, gyroMembers, sonar } from './sensors';

/** Examples name the device as it is called on port A. */
const wired = (deviceClass: string, cpp: string, python: string, more = '') =>
  device(deviceClass, `${cpp}A|${python}_a`, '3-wire', THREE_WIRE_PORT + more);

/**
 * The question mark makes the units optional. Placed after a value it reads, for example,
 * 'threshold: number = 50, units?: percentUnits'; it must come last there, since a required
 * parameter cannot follow an optional one.
 */
const PERCENT = 'units?: percentUnits';
/**
 * One object listed by both the line tracker and the object sensor, so a change to it shows in
 * both classes.
 */
const reflectivity = reading('reflectivity', PERCENT, 'How much light comes back to the sensor.');
/**
 * Shared by the two potentiometers, which differ in how far they turn and not in how they are
 * read. The units are required here, and may be an angle or a percentage.
 */
const angle = reading('angle', 'units: rotationUnits|percentUnits', 'How far the shaft is turned.');

/**
 * The members of the two motors without a position sensor in their description: no `spinFor`, no
 * `position`, and speeds in percent only. That is why `setVelocity` is written anew here, as the
 * one for smart motors also accepts `velocityUnits`. `spin` and `stop` are the same objects that
 * the smart motors list.
 */
const plainMotor = (): ApiMember[] => [
  spin,
  stop,
  command(
    'setVelocity',
    'velocity: number = 50, units: percentUnits',
    'Sets how fast the motor spins from now on.',
  ),
];

/**
 * The ready-made `triport` of the brain, through which a program reaches a port, such as
 * `ThreeWirePort.A` in C++ or `three_wire_port.a` in Python. It is a member and not a class, so it
 * is not in `threeWire` and has to be listed separately.
 */
export const threeWirePorts = field(
  'ThreeWirePort|three_wire_port',
  'triport',
  'The 3-wire ports of the brain.',
);

/**
 * `triport` gets a field for each letter: 'A' becomes the name 'A|a' with the help 'Port A.' For
 * the devices, `wired` adds the port to the instance names, so 'LimitSwitch' and 'limit_switch'
 * give 'LimitSwitchA|limit_switch_a'. Its last argument is glued straight onto the port parameter
 * and must therefore begin with a comma, as ', highRange?: boolean' does. The encoder pairs
 * different names, `setRotation` in C++ with `set_position` in Python, because the halves need not
 * match.
 */
export const threeWire: ApiClass[] = [
  apiClass('triport::port|Triport.Port', 'One 3-wire port.', {}, []),
  apiClass(
    'triport|Triport',
    'Eight 3-wire ports.',
    { deviceClass: 'triport', constructors: ['', SMART_PORT] },
    [...'ABCDEFGH'].map((letter) =>
      field(`${letter}|${letter.toLowerCase()}`, 'triport::port', `Port ${letter}.`),
    ),
  ),
  bumper(wired('bumper', 'Bumper', 'bumper')),
  apiClass(
    'limit|Limit',
    'A switch with a lever.',
    wired('limit', 'LimitSwitch', 'limit_switch'),
    pressable('the switch'),
  ),
  sonar(wired('sonar', 'RangeFinder', 'range_finder')),
  apiClass('gyro|Gyro', 'A sensor that feels turning.', wired('gyro', 'Gyro', 'gyro'), gyroMembers()),
  apiClass(
    'encoder|Encoder',
    'A sensor that counts the turns of a shaft.',
    wired('encoder', 'Encoder', 'encoder'),
    [
      command(
        'setRotation|set_position',
        'position: number = 0, units: rotationUnits',
        'Says at which position the shaft is now.',
      ),
      reading('rotation|position', 'units: rotationUnits', 'How far the shaft has turned in all.'),
      reading('velocity', 'units: velocityUnits', 'How fast the shaft turns.'),
    ],
  ),
  apiClass(
    'line|Line',
    'A sensor that tells dark ground from light.',
    wired('line', 'LineTracker', 'line_tracker'),
    [reflectivity],
  ),
  apiClass('light|Light', 'A sensor that measures light.', wired('light', 'Light', 'light'), [
    reading('brightness', PERCENT, 'How much light reaches the sensor.'),
  ]),
  apiClass(
    'object_sensor|ObjectSensor',
    'A sensor that notices objects by the light they throw back.',
    wired('object_sensor', 'ObjectSensor', 'object_sensor'),
    [
      reflectivity,
      question('isObjectDetected', 'Whether more light comes back than the threshold.'),
      command(
        'setDetectionThreshold|set_threshold',
        `threshold: number = 50, ${PERCENT}`,
        'Sets how much light counts as an object.',
      ),
      event('objectDetected', 'when an object comes'),
      event('objectLost', 'when the object is gone'),
    ],
  ),
  apiClass(
    'pot|Potentiometer',
    'A sensor for the angle of a shaft, up to 250 degrees.',
    wired('pot', 'Potentiometer', 'potentiometer'),
    [angle],
  ),
  apiClass(
    'potv2|PotentiometerV2',
    'A sensor for the angle of a shaft, up to 330 degrees.',
    wired('potv2', 'PotentiometerV2', 'potentiometer_v2'),
    [angle],
  ),
  apiClass(
    'accelerometer|Accelerometer',
    'A sensor for the acceleration along one axis.',
    wired('accelerometer', 'Accel2G', 'accel_2g', ', highRange?: boolean'),
    [reading('acceleration', '', 'The acceleration, in g.')],
  ),
  apiClass(
    'motorvell|MotorVell',
    'An older motor on its motor controller.',
    wired('motorvell', 'MotorBolster', 'motor_bolster', ', reverse?: boolean'),
    plainMotor(),
  ),
  apiClass(
    'quellor|Quellor',
    'A motor controller.',
    wired('quellor', 'Quellor', 'quellor', ', reverse?: boolean'),
    plainMotor(),
  ),
  apiClass('servo|Servo', 'A motor that holds an angle.', wired('servo', 'Servo', 'servo'), [
    command(
      'setPosition',
      'position: number = 0, units: rotationUnits',
      'Turns to an angle from -50 to 50 degrees.',
    ),
  ]),
  apiClass('led|Led', 'A small light.', wired('led', 'LED', 'led'), [
    command('on', '', 'Switches the light on.'),
    command('off', '', 'Switches the light off.'),
  ]),
  apiClass(
    'digital_in|DigitalIn',
    'A port that reads a signal.',
    wired('digital_in', 'DigitalIn', 'digital_in'),
    [question('value', 'Whether the signal is high.')],
  ),
  apiClass(
    'digital_out|DigitalOut',
    'A port that sends a signal.',
    wired('digital_out', 'DigitalOut', 'digital_out'),
    [command('set', 'high: boolean', 'Makes the signal high or low.')],
  ),
];

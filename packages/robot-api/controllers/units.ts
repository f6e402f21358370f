/** The units, directions and other words that the controllers' commands take. */
import { enumeration } from '../define';
import type { ApiEnum } from '../types';

/** Words that Python spells in capitals. */
export const caps = (...names: string[]): string[] => names.map((name) => `${name}|${name.toUpperCase()}`);

/**
 * Says for a whole enum that its words also stand alone. Where words differ in this, as 'rpm' and
 * 'dps' do, a second spelling after the space says it for each word instead.
 */
export const allBare = { allBare: true };

/**
 * Counts from 1 although `index` starts at 0: `ports(2)` gives 'PORT1 PORT1|' and 'PORT2 PORT2|'.
 * The first spelling has no `|` and serves both languages; the second has an empty Python half, so
 * the bare word is C++ only.
 */
export const ports = (count: number): ApiEnum =>
  enumeration(
    'portType|Ports',
    'The smart ports.',
    Array.from({ length: count }, (_, index) => `PORT${index + 1} PORT${index + 1}|`),
  );

/** In C++ each stands alone too. */
export const colors = (...more: string[]): ApiEnum =>
  enumeration(
    'colorType|Color',
    'Colours, for drawing and as sensors report them.',
    ['red', 'green', 'blue', 'black', 'white', 'yellow', 'orange', 'purple', 'cyan', 'transparent', ...more]
      .map((name) => `${name}|${name.toUpperCase()} ${name}|`)
      .concat('none|'),
  );

/**
 * The part of each enum's name before `|` is the type that parameter lists use, as in 'units:
 * rotationUnits', so renaming it means changing those texts too. `caps` covers words that differ
 * only in case; the others are spelled out, such as 'mV|MV |MV', whose bare form is for Python
 * only. The fonts come from their heights, six mono and four prop, so 12 gives 'mono12|MONO12'.
 * Enums that vary between controllers are functions outside this list.
 */
export const units: ApiEnum[] = [
  enumeration(
    'directionType|DirectionType',
    'The two ways to drive or spin.',
    caps('forward', 'reverse'),
    allBare,
  ),
  enumeration('turnType|TurnType', 'The two ways to turn.', caps('left', 'right'), allBare),
  enumeration(
    'brakeType|BrakeType',
    'What a motor does when it stops.',
    caps('brake', 'coast', 'hold'),
    allBare,
  ),
  enumeration('percentUnits|PercentUnits', 'A part of the most there can be.', caps('percent'), allBare),
  enumeration('rotationUnits|RotationUnits', 'Units of angle.', caps('degrees', 'turns'), allBare),
  enumeration('distanceUnits|DistanceUnits', 'Units of length.', caps('mm', 'inches'), allBare),
  enumeration('velocityUnits|VelocityUnits', 'Turns per minute, or degrees per second.', [
    'rpm|RPM rpm|RPM',
    'dps|DPS dps|',
  ]),
  enumeration('voltageUnits|VoltageUnits', 'Units of voltage.', ['volt|VOLT volt|VOLT', 'mV|MV |MV']),
  enumeration('currentUnits|CurrentUnits', 'The unit of electric current.', ['amp|AMP amp|']),
  enumeration('axisType|AxisType', 'The three axes of a sensor.', caps('xaxis', 'yaxis', 'zaxis'), allBare),
  enumeration(
    'orientationType|OrientationType',
    'Leaning sideways, tipping forward, and turning.',
    caps('roll', 'pitch', 'yaw'),
    allBare,
  ),
  enumeration('ledState|LedStateType', 'A light, on or off.', caps('on', 'off')),
  enumeration('gestureType|GestureType', 'The way a hand moved.', caps('up', 'down', 'left', 'right')),
  enumeration('sizeType|ObjectSizeType', 'How large an object looks.', caps('small', 'medium', 'large')),
  enumeration(
    'fontType|FontType',
    'The letters of the screen, with their height in dots.',
    caps(
      ...[12, 15, 20, 30, 40, 60].map((height) => `mono${height}`),
      ...[20, 30, 40, 60].map((height) => `prop${height}`),
    ),
    {},
  ),
];

/** Only the larger motors measure these. */
export const motorUnits: ApiEnum[] = [
  enumeration('powerUnits|PowerUnits', 'The unit of power.', ['watt|WATT watt|']),
  enumeration('torqueUnits|TorqueUnits', 'Newton metres, or inch pounds.', ['Nm|NM Nm|', 'InLb|INLB InLb|']),
  enumeration(
    'gearSetting|GearSetting',
    'The gear cartridge in a motor.',
    [36, 18, 6].map((ratio) => `ratio${ratio}_1|RATIO_${ratio}_1 ratio${ratio}_1|`),
  ),
];

/**
 * `cylinders(2)` gives 'cylinder1|CYLINDER1' and 'cylinder2|CYLINDER2'. The count should be that
 * of the device described by `pneumatic`, whose `extend` and `retract` take this type.
 */
export const cylinders = (count: number): ApiEnum =>
  enumeration(
    'cylinderType|CylinderType',
    'The cylinders of a pneumatic device.',
    caps(...Array.from({ length: count }, (_, index) => `cylinder${index + 1}`)),
    allBare,
  );

/**
 * The ids are kept as given for C++ and put in capitals for Python, so they should be passed in
 * their C++ spelling.
 */
export const controllerIds = (...ids: string[]) =>
  enumeration('controllerType|ControllerType', 'Which controller is meant.', caps(...ids), allBare);

/** The sensors on smart ports. */
import { apiClass, field, method } from '../define';
import type { ApiClass, ApiMember } from '../types';
import { command, device, event, pressable, question, reading, SMART_PORT, unlisted } from './members';
import { headingMembers } from './motion';

/**
 * Describes the sensors as classes with their members, and supplies the helpers that the cameras
 * and the 3-wire devices build on. `sensor` files a device under 'sensing' and gives it a plain
 * smart port constructor unless the caller passes its own. The member lists grow in layers:
 * `gyroMembers` holds the heading, `inertialMembers` adds acceleration and tilt, and the GPS
 * sensor adds its place on top. Most classes are built while the module loads, so the helpers they
 * call must stand above them. Those whose port or device class differs between controllers are
 * functions instead.
 */
export const sensor = (deviceClass: string, instance: string, ...constructors: string[]) =>
  device(deviceClass, instance, 'sensing', ...(constructors.length > 0 ? constructors : [SMART_PORT]));

/**
 * `calibration` is the parameter list that both calibrating commands take, empty unless the caller
 * gives one. `startCalibration` exists in C++ only and is marked as unlisted. The 3-wire gyro uses
 * this list as it is, so a member added here also reaches the inertial and GPS sensors.
 */
export const gyroMembers = (calibration = ''): ApiMember[] => [
  command('calibrate', calibration, 'Calibrates the sensor; the robot must stand still meanwhile.'),
  command('startCalibration|', calibration, 'Begins to calibrate the sensor.', unlisted),
  question('isCalibrating', 'Whether the sensor is still calibrating.'),
  ...headingMembers(),
  event('changed', 'when the heading changes'),
];

/**
 * Eight members come from `gyroMembers` and three are added, so inertial and GPS sensors share
 * eleven. What only the inertial sensor can do must not go here, as the GPS sensor would claim it
 * too.
 */
const inertialMembers = (): ApiMember[] => [
  ...gyroMembers(),
  reading('acceleration', 'axis: axisType', 'The acceleration along an axis, in g.'),
  reading('gyroRate', 'axis: axisType, units: velocityUnits', 'How fast the sensor turns about an axis.'),
  reading(
    'orientation',
    'axis: orientationType, units: rotationUnits',
    'How far the sensor is tilted or turned.',
  ),
];

/** Without a port it is the one inside the brain. */
export const inertial = apiClass(
  'inertial|Inertial',
  'A sensor that feels turning, tilting and acceleration.',
  sensor('inertial', 'Inertial1|inertial_1', 'port?: portType'),
  inertialMembers(),
);

/**
 * The constructor takes a place and an angle besides the port: x and y share `units`, and the
 * angle has none. `setLocation` needs two units, one for the place and one for the heading, hence
 * the separate name `headingUnits`. `setHeading` and `setRotation` come in through
 * `inertialMembers`.
 */
export const gps = apiClass(
  'gps|Gps',
  'A sensor that reads its place from the strips around the field.',
  sensor('gps', 'GPS1|gps_1', `${SMART_PORT}, x: number, y: number, units: distanceUnits, angle: number`),
  [
    reading('xPosition', 'units: distanceUnits', 'How far the robot is right of the middle of the field.'),
    reading('yPosition', 'units: distanceUnits', 'How far the robot is beyond the middle of the field.'),
    command(
      'setLocation',
      'x: number = 0, y: number = 0, units: distanceUnits, heading: number = 0, headingUnits: rotationUnits',
      'Says where the robot is now and which way it points.',
    ),
    reading('quality', '', 'How well the sensor sees the strips, in percent.'),
    ...inertialMembers(),
  ],
);

/**
 * `angle` starts over after each full turn while `position` keeps counting: a shaft turned by 450
 * degrees from zero has the angle 90 and the position 450. `setPosition` speaks of the latter.
 */
export const rotation = apiClass(
  'rotation|Rotation',
  'A sensor that measures how a shaft turns.',
  sensor('rotation', 'Rotation1|rotation_1', `${SMART_PORT}, reverse?: boolean`),
  [
    command(
      'setPosition',
      'position: number = 0, units: rotationUnits',
      'Says at which position the shaft is now.',
    ),
    reading('angle', 'units?: rotationUnits', "The shaft's angle, from 0 to 359.99 degrees."),
    reading('position', 'units: rotationUnits', 'How far the shaft has turned in all.'),
    reading('velocity', 'units: velocityUnits', 'How fast the shaft turns.'),
  ],
);

/**
 * `objectSize` is built with `method` because it gives a `sizeType`, while `reading` is fixed to
 * numbers. `objectVelocity` takes no units, so its help has to name the unit.
 */
export const distance = apiClass(
  'distance|Distance',
  'A sensor that measures distance with light.',
  sensor('distance', 'Distance1|distance_1'),
  [
    reading('objectDistance', 'units: distanceUnits', 'How far away the nearest object is.'),
    reading('objectVelocity', '', 'How fast the object comes nearer, in metres per second.'),
    method('objectSize', '', 'sizeType', 'How large the object looks.'),
    question('isObjectDetected', 'Whether the sensor sees an object.'),
  ],
);

/**
 * What the optical sensor and the colour sensor have in common. `color` gives a `colorType`, so a
 * controller with either sensor also needs the enum from `colors`.
 */
const lightMembers = (): ApiMember[] => [
  question('isNearObject', 'Whether an object is close to the sensor.'),
  method('color', '', 'colorType', 'The colour that the sensor sees.'),
  reading('brightness', '', 'How much light reaches the sensor, in percent.'),
  reading('hue', '', 'The colour as an angle on the colour wheel, from 0 to 359.'),
];

/**
 * A list of two classes, to be spread into a controller's classes. The gesture has no
 * constructors, as it is only handed out by `getGesture`. The four gesture events are made from
 * their directions: 'Up' gives the name 'gestureUp' and the help 'Runs the function when a hand
 * moves up.' Here `setLight` only switches the light and `setLightPower` sets its brightness,
 * whereas the colour sensor's `setLight` takes the power itself.
 */
export const optical: ApiClass[] = [
  apiClass('optical::gesture|Optical.Gesture', 'A movement of a hand.', {}, [
    field('type', 'gestureType', 'The way the hand moved.'),
  ]),
  apiClass(
    'optical|Optical',
    'A sensor that sees colours, objects and gestures close by.',
    sensor('optical', 'Optical1|optical_1'),
    [
      command('setLight', 'state: ledState', "Switches the sensor's light on or off."),
      command(
        'setLightPower',
        'power: number = 50, units: percentUnits',
        "Sets how bright the sensor's light is.",
      ),
      command('gestureEnable', '', 'Makes the sensor look for gestures instead of colours.'),
      command('gestureDisable', '', 'Makes the sensor look for colours instead of gestures.'),
      ...lightMembers(),
      method('getGesture', '', 'optical::gesture', 'The last gesture that the sensor saw.'),
      event('objectDetected', 'when an object comes close'),
      event('objectLost', 'when the object is gone'),
      ...['Up', 'Down', 'Left', 'Right'].map((way) =>
        event(`gesture${way}`, `when a hand moves ${way.toLowerCase()}`),
      ),
    ],
  ),
];

/**
 * The class is named `colorsensor` for every controller, but the device class it is filed under is
 * passed in, such as 'color' for the large ones. `more` goes at the end for members that one
 * controller has beyond these. In `question` the parameter list comes third, after the help,
 * unlike in `command` and `reading`; swapping the two would still compile, since both are strings.
 */
export const colorSensor = (deviceClass: string, ...more: ApiMember[]): ApiClass =>
  apiClass(
    'colorsensor|ColorSensor',
    'A sensor that tells colours apart.',
    sensor(deviceClass, 'Color1|color_1'),
    [
      command(
        'setLight',
        'power: number = 50, units: percentUnits',
        "Sets how bright the sensor's light is.",
      ),
      ...lightMembers(),
      question('detects', 'Whether the sensor sees this colour.', 'color: colorType'),
      method(
        'primaryColor',
        '',
        'colorType',
        'Red, green or blue: whichever is nearest to what the sensor sees.',
      ),
      method('wheelColor', '', 'colorType', 'The nearest of the twelve colours of the colour wheel.'),
      ...more,
    ],
  );

/** These two sit on a smart port of one controller and on a 3-wire port of the others. */
type Placed = ReturnType<typeof device>;

/**
 * `placed` carries the port, the category and the instance names, so the members stay the same
 * wherever the bumper is plugged in. `pressable` turns the phrase 'the bumper' into the question
 * and two events.
 */
export const bumper = (placed: Placed): ApiClass =>
  apiClass('bumper|Bumper', 'A switch that notices bumps.', placed, pressable('the bumper'));

/**
 * Like `bumper`, it leaves the port to the caller. The 3-wire version is named RangeFinder in its
 * instances, though the class stays `sonar`.
 */
export const sonar = (placed: Placed): ApiClass =>
  apiClass('sonar|Sonar', 'A sensor that measures distance with sound.', placed, [
    reading('distance', 'units: distanceUnits', 'How far away the nearest object is.'),
    question('foundObject', 'Whether an object is in front of the sensor.'),
  ]);

/**
 * Calls `device` directly, because `sensor` would file the magnet under 'sensing' and it belongs
 * with 'motion'. Durations and power carry their unit inside the type, as in
 * `number<milliseconds>`, so no separate `units` parameter follows them.
 */
export const electromagnet = apiClass(
  'electromagnet|Electromagnet',
  'A magnet that picks up and drops metal discs.',
  device('electromagnet', 'Electromagnet1|electromagnet_1', 'motion', SMART_PORT),
  [
    command(
      'pickup',
      'duration?: number<milliseconds>',
      'Picks up a disc, pulling for that many milliseconds.',
    ),
    command('drop', 'duration?: number<milliseconds>', 'Drops the disc, pushing for that many milliseconds.'),
    command('setPower', 'power: number<percent> = 50', 'Sets how strong the magnet is, in percent.'),
  ],
);

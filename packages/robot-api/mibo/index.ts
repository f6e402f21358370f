/** The library of the classroom controller, in its two generations. */
import { AIVisionModelValues } from '@pelmora/robot-config';
import { brain, brainButton, brainButtons, handheld, screen } from '../controllers/brain';
import { aiVision } from '../controllers/cameras';
import { ofEveryController } from '../controllers/family';
import { command, pressable, reading } from '../controllers/members';
import { motors, pneumatic } from '../controllers/motion';
import { bumper, colorSensor, gyroMembers, inertial, sensor, sonar } from '../controllers/sensors';
import { caps, colors, cylinders, ports } from '../controllers/units';
import { apiClass, enumeration, robotApi } from '../define';

/**
 * setColor and setFade name their types by the C++ spelling; fadeType is the enumeration that
 * ofBothGenerations lists. The rows about touching come from pressable, which is given the words
 * for its help texts.
 */
const touchLED = apiClass(
  'touchled|Touchled',
  'A light that notices a finger.',
  sensor('touchled', 'TouchLED1|touchled_1'),
  [
    command('setColor', 'color: colorType', 'Makes the light shine in a colour.'),
    command(
      'setHue',
      'hue: number<degrees> = 120',
      'Makes the light shine in the colour at this angle of the colour wheel.',
    ),
    command('setFade', 'fade: fadeType', 'Sets how quickly the light changes its colour.'),
    command('setBrightness', 'brightness: number<percent> = 50', 'Sets how bright the light is, in percent.'),
    command('on', '', 'Switches the light on.'),
    command('off', '', 'Switches the light off.'),
    ...pressable('the light'),
  ],
);

/**
 * The mode is optional, so calibrating works without naming one. Its type is the enumeration of
 * three lengths in ofBothGenerations.
 */
const gyro = apiClass('gyro|Gyro', 'A sensor that feels turning.', sensor('gyro', 'Gyro1|gyro_1'), [
  ...gyroMembers('mode?: gyroCalibrationType'),
  reading('rate', 'units: velocityUnits', 'How fast the sensor turns.'),
]);

/**
 * Both interfaces take this same object, so a change here reaches both generations. Whatever only
 * one of them has belongs in its own part below. The colour sensor gets two rows for its light
 * because the name and the type differ by language: setLight with ledState is C++ only, led with
 * LedState Python only.
 */
const ofBothGenerations = {
  enums: [
    ports(12),
    cylinders(2),
    colors(
      'red_violet',
      'violet',
      'blue_violet',
      'blue_green',
      'yellow_green',
      'yellow_orange',
      'red_orange',
    ),
    enumeration(
      'fadeType|FadeType',
      'How quickly a touch LED changes its colour.',
      caps('slow', 'fast', 'off'),
    ),
    enumeration(
      'gyroCalibrationType|GyroCalibrationType',
      'Calibrating for 2, 4 or 8 seconds.',
      caps('normal', 'slow', 'extended'),
    ),
    enumeration('|LedState', 'The light of a colour sensor, on or off.', ['|on', '|off']),
  ],
  classes: [
    screen(),
    brainButton('Brain.buttonCheck|brain.buttonCheck'),
    bumper(sensor('bumper', 'Bumper1|bumper_1')),
    sonar(sensor('sonar', 'Sonar1|sonar_1')),
    colorSensor(
      'colorsensor',
      command('setLight|', 'state: ledState', "Switches the sensor's light on or off."),
      command('|led', 'state: LedState', "Switches the sensor's light on or off."),
    ),
    ...[touchLED, gyro, pneumatic],
  ],
};

/**
 * Each of the four letters yields an Up and a Down button, EUp, EDown, FUp and so on, eight in
 * all. With L3 and R3 the second generation has ten.
 */
const controller = (...moreButtons: string[]) =>
  handheld({
    names: ['Controller', 'controller'],
    buttons: [...[...'EFLR'].flatMap((pair) => [`${pair}Up`, `${pair}Down`]), ...moreButtons],
    axes: [...'ABCD'],
  });

/**
 * No inertial sensor is listed here, so the motors are told of the gyro only.
 */
export const miboFirstApi = robotApi(['orvane'], ...ofEveryController, ofBothGenerations, {
  classes: [
    // Python knows the arrow buttons by the second generation's names only.
    ...brain(...brainButtons('Up|Left', 'Down|Right', 'Check')),
    ...controller(),
    ...motors({ areLarge: false, gyros: 'gyro' }),
  ],
});

/**
 * The gyro stays, as it comes with ofBothGenerations, and the inertial sensor joins it; hence the
 * motors are given both types, parted by a bar.
 */
export const miboApi = robotApi(
  ['orvane'],
  ...ofEveryController,
  ofBothGenerations,
  aiVision(AIVisionModelValues.ClassroomElements, AIVisionModelValues.Blendora),
  {
    classes: [
      ...brain(...brainButtons('Left', 'Right', 'Check')),
      ...controller('L3', 'R3'),
      inertial,
      ...motors({ areLarge: false, gyros: 'gyro|inertial' }),
    ],
  },
);

/**
 * Only the exact text First picks the first generation; any other text, even first in small
 * letters, gives the second. The result is the shared object and not a copy, so callers must not
 * change it.
 */
export const miboApiOf = (generation: string) => (generation === 'First' ? miboFirstApi : miboApi);

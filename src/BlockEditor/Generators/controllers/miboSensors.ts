/** What only Mibo has: touch LEDs, the colour sensor, its kind of gyro and the inertial sensor in its brain. */
import { fieldOf } from '../rows';
import { getBrainInertial, getColorSensor, getGyroOrInertial, getSonar, getTouchLED } from './devices';
import { does, group, reads } from './family';
import { MIBO, type Place, type Word } from './place';
import { calibration, inertialRows, pressing, sensedColor, sonarRows } from './sensors';
import { constant, oneOf, spelt } from './vocabulary';

/**
 * The colour words, the Python template and the order of the detecting block all ask this one
 * question, so they agree on when a block means no colour.
 */
const isNone = ({ block }: Place, fieldName: string) => fieldOf(block, fieldName) === 'none';

/** Python has no word for the absence of colour: a light that shines black is off. */
const noColor = spelt('colorType::none', 'Color.BLACK');

/**
 * `fieldName` is the field that is tested, while `name` is the word in the template and is only
 * passed on. They may differ: in `{named}` the field is COLOR. With the value none the result is
 * `colorType::none` or `Color.BLACK`, and with red it is what `named` makes of it.
 */
const colorName =
  (fieldName: string, named: Word): Word =>
  (place, name) =>
    (isNone(place, fieldName) ? noColor : named)(place, name);

/** Whatever fits the socket is a colour of the library already. */
const pluggedColor: Word = (place, name) =>
  place.generator.valueToCode(place.block, name, place.generator.order('NONE')) || noColor(place, name);

/**
 * COLOR is overridden for the single row, so the same two templates serve a colour plugged into a
 * socket and one picked in the lower-case field `color`.
 */
const setColor = (type: string, COLOR: Word) =>
  does(type, '{TOUCHLED}.setColor({COLOR});', '{TOUCHLED}.set_color({COLOR})', { words: { COLOR } });

/** The older hue block calls its socket "color", which is a word of the vocabulary. */
const hue: Word = ({ block, generator }) =>
  generator.valueToCode(block, 'color', generator.order('COMMA')) || '0';

/**
 * The group gives each row its TOUCHLED, so a row adds words only for its own arguments. An empty
 * colour socket still writes a full call, `setColor(colorType::none)` or `set_color(Color.BLACK)`,
 * and an empty hue socket gives 0.
 */
const touchLEDRows = group({ words: { TOUCHLED: getTouchLED }, commented: MIBO }, [
  setColor('looks_set_touchled_color', pluggedColor),
  setColor('looks_touchled_color', colorName('color', constant('color', '', 'Color.'))),
  does('looks_set_touchled_fade', '{TOUCHLED}.setFade({fade});', '{TOUCHLED}.set_fade({fade})', {
    words: { fade: constant('setting', 'fadeType::', 'FadeType.') },
  }),
  does(
    'looks_set_touchled_brightness',
    '{TOUCHLED}.setBrightness({VALUE});',
    '{TOUCHLED}.set_brightness({VALUE})',
  ),
  does('looks_touchled_hue', '{TOUCHLED}.setHue({hue});', '{TOUCHLED}.set_hue({hue})', { words: { hue } }),
  does('looks_touchled_light', '{TOUCHLED}.{STATE}();', '{TOUCHLED}.{STATE}()'),
  does('looks_touchled_off', '{TOUCHLED}.off();', '{TOUCHLED}.off()'),
]);

const colorSensorRows = group({ words: { COLORSENSOR: getColorSensor }, commented: MIBO }, [
  does(
    'looks_lightstate',
    '{COLORSENSOR}.setLight(ledState::{STATE});',
    '{COLORSENSOR}.led(LedState.{STATE})',
  ),
  does(
    'looks_set_color_sensor_brightness',
    '{COLORSENSOR}.setLight({LEVEL}, percent);',
    '{COLORSENSOR}.set_light({LEVEL}, PERCENT)',
    { inputs: ['COMMA', 'MULTIPLICATIVE'] },
  ),
  reads('sensing_object_is_near', '{COLORSENSOR}.isNearObject()', '{COLORSENSOR}.is_near_object()'),
  reads('sensing_brightness_of', '{COLORSENSOR}.brightness()', '{COLORSENSOR}.brightness()'),
  reads('sensing_hue_of', '{COLORSENSOR}.hue()', '{COLORSENSOR}.hue()'),
  reads('sensing_color_of', '{COLORSENSOR}.color()', '{COLORSENSOR}.color()'),
  reads('sensing_color_3', '{COLORSENSOR}.primaryColor()', '{COLORSENSOR}.primary_color()'),
  reads('sensing_color_12', '{COLORSENSOR}.wheelColor()', '{COLORSENSOR}.wheel_color()'),
  reads(
    'operator_color_detects_color',
    '{COLORSENSOR}.detects({sensed})',
    (place) =>
      isNone(place, 'color')
        ? 'not {COLORSENSOR}.is_near_object()'
        : '{COLORSENSOR}.is_near_object() and {COLORSENSOR}.color() == {sensed}',
    {
      words: { sensed: colorName('color', sensedColor('color')) },
      // The order tells the surrounding block how tightly the text binds, and so whether it needs
      // parentheses. It has to follow the template chosen above.
      order(place) {
        // The C++ text is a single call whichever colour is picked, so the colour does not matter
        // here.
        if (!place.isPython) return 'MEMBER';
        // Were the `and` text passed off as a member, a `not` in front would give `not a and b`,
        // which Python reads as `(not a) and b`.
        return isNone(place, 'color') ? 'LOGICAL_NOT' : 'LOGICAL_AND';
      },
    },
  ),
]);

/**
 * The keys are the values stored in the field, and each pair holds the C++ text and then the
 * Python one. The names shift on the way: accurate becomes extended, and quick becomes normal.
 */
const getGyroCalibarionMode = oneOf('setting', {
  slow: ['gyroCalibrationType::slow', 'GyroCalibrationType.SLOW'],
  accurate: ['gyroCalibrationType::extended', 'GyroCalibrationType.EXTENDED'],
  quick: ['gyroCalibrationType::normal', 'GyroCalibrationType.NORMAL'],
});

/**
 * The shared sonar and inertial rows name no device themselves, so each is wrapped in a group that
 * supplies the word. `calibration` returns both templates, hence the spread into the arguments of
 * `does`.
 */
export const miboSensorRows = [
  ...touchLEDRows,
  ...colorSensorRows,
  pressing('sensing_pressing_touchled', 'TOUCHLED', getTouchLED),
  reads('sensing_color_value', '{named}', '{named}', {
    words: { named: colorName('COLOR', sensedColor('COLOR')) },
  }),
  ...group({ words: { SONAR: getSonar } }, sonarRows),
  ...group({ words: { GYRO: getGyroOrInertial } }, [
    does('sensing_calibrate_gyro', ...calibration('{GYRO}', '{mode}'), {
      words: { mode: getGyroCalibarionMode },
    }),
    reads('sensing_rate_of_gyro', '{GYRO}.rate(dps)', '{GYRO}.rate(VelocityUnits.DPS)'),
  ]),
  ...group({ words: { INERTIAL: getBrainInertial } }, [
    does('sensing_inertial_calibrate', ...calibration('{INERTIAL}')),
    ...inertialRows,
  ]),
];

/** The sensors of Kelda and Torra that Mibo lacks: those on 3-wire ports, and the rotation and GPS sensors. */
import { fieldOf } from '../rows';
import {
  getAccelerometer,
  getDigitalIn,
  getDigitalOut,
  getEncoder,
  getGPS,
  getInertial,
  getLED,
  getLightSensor,
  getLimitSwitch,
  getLineTracker,
  getObjectSensor,
  getPotentiometer,
  getRangeFinder,
  getRotationSensor,
} from './devices';
import { does, group, reads } from './family';
import { isForVirtualRobot, KELDA, type Word } from './place';
import { calibration, inertialRows, pressing, sonarRows } from './sensors';
import { getRotationVelocityUnits, oneOf } from './vocabulary';

/**
 * sonarRows brings only templates, so its group here supplies the range finder for SONAR. The
 * encoder's methods have different names in the two languages, `setRotation` and `rotation`
 * against `set_position` and `position`, so one template cannot be derived from the other. In the
 * tables on STATE the last row is the fallback: an unknown value sets a digital output high but
 * turns an LED off.
 */
const threeWireRows = [
  pressing('sensing_pressing_limit', 'LIMIT', getLimitSwitch),
  ...group({ words: { SONAR: getRangeFinder } }, sonarRows),
  ...group({ words: { ENCODER: getEncoder } }, [
    does(
      'sensing_set_shaft_encoder_position',
      '{ENCODER}.setRotation({VALUE}, degrees);',
      '{ENCODER}.set_position({VALUE}, DEGREES)',
    ),
    reads(
      'sensing_position_of_shaft_encoder',
      '{ENCODER}.rotation({rotationUnits})',
      '{ENCODER}.position({rotationUnits})',
    ),
    reads(
      'sensing_velocity_of_shaft_encoder',
      '{ENCODER}.velocity({rotationVelocityUnits})',
      '{ENCODER}.velocity({rotationVelocityUnits})',
    ),
  ]),
  ...group({ words: { OBJECT_SENSOR: getObjectSensor } }, [
    reads(
      'sensing_object_sensor_reflectivity',
      '{OBJECT_SENSOR}.reflectivity(percent)',
      '{OBJECT_SENSOR}.reflectivity(PERCENT)',
    ),
    reads(
      'sensing_object_sensor_detects_object',
      '{OBJECT_SENSOR}.isObjectDetected()',
      '{OBJECT_SENSOR}.is_object_detected()',
    ),
    does(
      'sensing_object_sensor_set_threshold',
      '{OBJECT_SENSOR}.setDetectionThreshold({VALUE});',
      '{OBJECT_SENSOR}.set_threshold({VALUE},PERCENT)',
    ),
  ]),
  reads(
    'sensing_reflectivity_of',
    '{LINETRACKER}.reflectivity(percent)',
    '{LINETRACKER}.reflectivity(PERCENT)',
    {
      words: { LINETRACKER: getLineTracker },
    },
  ),
  reads('sensing_brightness_of', '{LIGHTSENSOR}.brightness(percent)', '{LIGHTSENSOR}.brightness(PERCENT)', {
    words: { LIGHTSENSOR: getLightSensor },
  }),
  reads('sensing_angle_of', '{POTENTIOMETER}.angle({angleUnits})', '{POTENTIOMETER}.angle({angleUnits})', {
    words: { POTENTIOMETER: getPotentiometer },
  }),
  reads('sensing_acceleration_of', '{ACCELERATION}.acceleration()', '{ACCELERATION}.acceleration()', {
    words: { ACCELERATION: getAccelerometer },
  }),
  reads('sensing_digital_in_signal', '{DIGITALIN}.value()', '{DIGITALIN}.value()', {
    words: { DIGITALIN: getDigitalIn },
  }),
  does('sensing_set_digital_out', '{DIGITALOUT}.set({level});', '{DIGITALOUT}.set({level})', {
    words: {
      DIGITALOUT: getDigitalOut,
      level: oneOf('STATE', { low: ['false', 'False'], high: ['true', 'True'] }),
    },
  }),
  does('looks_set_led', '{LED}.{light}();', '{LED}.{light}()', {
    words: { LED: getLED, light: oneOf('STATE', { on: ['on', 'on'], off: ['off', 'off'] }) },
    commented: KELDA,
  }),
];

/**
 * Setting the position and reading the angle are fixed to degrees, whereas position and velocity
 * follow the block's UNITS field. That field goes through a separate table for each: `rev` gives
 * `turns` or `TURNS` for a position, and another value gives degrees; `dps` gives `dps` or
 * `VelocityUnits.DPS` for a velocity, and another value gives rpm.
 */
const rotationRows = group({ words: { ROTATION: getRotationSensor } }, [
  does(
    'sensing_rotation_set_position',
    '{ROTATION}.setPosition({POSITION}, degrees);',
    '{ROTATION}.set_position({POSITION}, DEGREES)',
  ),
  reads('sensing_rotation_angle', '{ROTATION}.angle(degrees)', '{ROTATION}.angle(DEGREES)'),
  reads(
    'sensing_rotation_position',
    '{ROTATION}.position({rotationUnits})',
    '{ROTATION}.position({rotationUnits})',
  ),
  reads(
    'sensing_rotation_velocity',
    '{ROTATION}.velocity({rotationVelocityUnits})',
    '{ROTATION}.velocity({rotationVelocityUnits})',
  ),
]);

/** Every virtual robot of these lines knows where it is, by the same name. */
const getLocator: Word = (place, fieldName) => (isForVirtualRobot(place) ? 'gps' : getGPS(place, fieldName));

/**
 * Here the field holds only the start of the constant, unlike the vocabulary's `axis`, which takes
 * the stored value whole. The orientation block below uses `{axis}`, so the two words are not
 * interchangeable.
 */
const gpsAxis: Word = ({ block, isPython }) => {
  // A stored `x` becomes `xaxis` here, then `XAXIS` for Python.
  const axis = `${fieldOf(block, 'AXIS')}axis`;
  // The case is changed after the parts are joined, so the capitals of the stored letter do not
  // matter in either language.
  return isPython ? axis.toUpperCase() : axis.toLowerCase();
};

/**
 * Position and heading use getLocator, which answers `gps` on a virtual robot without looking at
 * the block's field. The other rows ask getGPS for the device in both cases. When setting the
 * location, `{DEGREES}` in braces is the block's input for the heading, while the bare `DEGREES`
 * after it is Python's constant for the unit. The gyro rate reads its unit from a field called
 * UNIT, not UNITS, and so it needs its own word instead of the vocabulary's.
 */
const gpsRows = [
  ...group({ words: { GPS: getLocator } }, [
    reads('sensing_gps_position', '{GPS}.{along}({distanceUnits})', '{GPS}.{along}({distanceUnits})', {
      words: { along: oneOf('POSITION', { x: ['xPosition', 'x_position'], y: ['yPosition', 'y_position'] }) },
    }),
    reads('sensing_gps_heading', '{GPS}.heading()', '{GPS}.heading()'),
  ]),
  ...group({ words: { GPS: getGPS } }, [
    does('sensing_gps_calibrate', ...calibration('{GPS}')),
    does(
      'sensing_gps_set_location',
      '{GPS}.setLocation({X}, {Y}, {distanceUnits}, {DEGREES}, degrees);',
      '{GPS}.set_location({X}, {Y}, {distanceUnits}, {DEGREES}, DEGREES)',
    ),
    reads('sensing_gps_acceleration', '{GPS}.acceleration({gpsAxis})', '{GPS}.acceleration({gpsAxis})', {
      words: { gpsAxis },
    }),
    reads(
      'sensing_gps_gyro_rate',
      '{GPS}.gyroRate({gpsAxis}, {units})',
      '{GPS}.gyro_rate({gpsAxis}, {units})',
      {
        words: { gpsAxis, units: getRotationVelocityUnits('UNIT') },
      },
    ),
    reads(
      'sensing_gps_orientation',
      '{GPS}.orientation({axis}, degrees)',
      '{GPS}.orientation({axis}, DEGREES)',
    ),
    reads('sensing_gps_signal_quality', '{GPS}.quality()', '{GPS}.quality()'),
  ]),
];

/**
 * The inertial rows get their sensor only at this point, through the group that binds INERTIAL to
 * getInertial. Added bare, like the three lists above, they would have a placeholder without a
 * getter.
 */
export const twinSensorRows = [
  ...threeWireRows,
  ...rotationRows,
  ...gpsRows,
  ...group({ words: { INERTIAL: getInertial } }, inertialRows),
];

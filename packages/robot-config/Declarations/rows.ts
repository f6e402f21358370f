/** The device types that several lines share, and what makes a row of a line's table. */
import { defaultAIVisionSettings } from '../AIVisionUtility/sensorSettings';
import { BRAIN_TRIPORT, type GyroType, GyroTypes } from '../enumerations';
import type { DeviceTypeRecord, Settings } from '../Manager/DeviceTypes';
import { getDefaultConfig } from '../Vision/visionConfig';
import { AIVisionGenerator, VisionGenerator } from './cameras';
import { type ControllerLayout, flipKey } from './controllerLayout';
import { DrivetrainGenerator } from './drivetrain';
import * as write from './generators';

/**
 * Fields given here replace those that `deviceRow` fills in.
 */
type More = Partial<DeviceTypeRecord>;

/** A device on one smart port, unless `more` says otherwise. Settings that a stored device lacks take their defaults. */
export function deviceRow(
  name: string,
  namePython: string,
  deviceClass: string,
  generate: write.Generator = write.GenericGenerator,
  more: More = {},
): DeviceTypeRecord {
  // `more` is spread last, so it can replace any field above it, the label and the port count
  // included.
  return {
    name,
    namePython,
    class: deviceClass,
    label: name,
    portRequirement: 1,
    // Stored settings go after the defaults and win over them, even when they are empty texts. A
    // stored motor that lacks `gear` on a line whose default is "ratio18_1" is still declared with
    // that gear.
    constructorGenerator: (codeName, ports, expander, settings, lang = 'cpp') =>
      generate({
        class: deviceClass,
        name: codeName,
        ports,
        expander,
        settings: { ...more.defaultSettings, ...settings },
        lang,
      }),
    ...more,
  };
}

/**
 * `isADI` makes a device's port number read as a letter, and the source starts as the controller's
 * own 3-wire ports. Port 2 there gives `bumper BumperB = bumper(Brain.ThreeWirePort.B);`.
 */
const threeWireRow = (
  name: string,
  namePython: string,
  deviceClass: string,
  generate = write.GenericADIGenerator,
  more: More = {},
) =>
  deviceRow(name, namePython, deviceClass, generate, {
    isADI: true,
    triportSourcePort: BRAIN_TRIPORT,
    ...more,
  });

/** Keys of the text catalogue: a new motor gets their translations. */
export const directionNames = { fwd: 'forward', rev: 'reverse' };

/**
 * Has no `gear`, so it also serves motors whose declaration takes no gear argument.
 */
export const plainMotor: More = {
  settingComponent: 'motor',
  defaultSettings: { reversed: 'false', ...directionNames },
};

/**
 * The defaults are merged by hand: a bare `defaultSettings` with the gear would replace the one
 * from `plainMotor` whole and lose `reversed`.
 */
export const motorRow = (generate: write.Generator, gear: Settings = {}) =>
  deviceRow('Motor', 'motor', 'motor', generate, {
    ...plainMotor,
    defaultSettings: { ...plainMotor.defaultSettings, ...gear },
  });

/**
 * The two motors are reversed separately, and the generator reads the first port for motor a and
 * the second for motor b.
 */
export const motorGroupRow = (gear: Settings = {}) =>
  deviceRow('MotorGroup', 'motor_group', 'motor_group', write.MotorGroupGenerator, {
    portRequirement: 2,
    settingComponent: 'motorGroup',
    defaultSettings: { motor_a_reversed: 'false', motor_b_reversed: 'false', ...directionNames, ...gear },
  });

/**
 * Each button pair of the layout gets two settings: its key, empty while no motor is chosen, and
 * its flip key. Without an `id` the controller is declared with no arguments. It takes no port,
 * and its locked name keeps it from being renamed after one.
 */
export const controllerRow = (layout: ControllerLayout, id: Settings = {}, allowedInstanceCount = 1) =>
  deviceRow('Controller', 'controller', 'controller', write.ControllerGenerator, {
    portRequirement: 0,
    allowedInstanceCount,
    lockedName: true,
    settingComponent: 'controller',
    defaultSettings: {
      ...id,
      drive: 'none',
      ...Object.fromEntries(
        layout.pairs.flatMap(({ key }) => [
          [key, ''],
          [flipKey(key), 'false'],
        ]),
      ),
    },
  });

/** A GPS sensor is best mounted looking backwards. */
const gpsPlace = { xOffset: '0', xOffsetUnit: 'mm', yOffset: '0', yOffsetUnit: 'mm', thetaOffset: '180' };

/** `measures` are those of the line's standard robot. A wheel's size is its circumference in millimetres. */
export const drivetrainRow = (
  motors: 2 | 4,
  gyroKinds: GyroType[],
  measures: Settings,
  label = 'Drivetrain',
) =>
  deviceRow('Drivetrain', 'drivetrain', 'smartdrive', DrivetrainGenerator, {
    label,
    portRequirement: motors + 1,
    minPortRequirement: motors,
    allowedInstanceCount: 1,
    lockedName: true,
    settingComponent: 'drivetrain',
    gyroKinds,
    defaultSettings: {
      type: `${motors}-motor`,
      gyroType: GyroTypes.none,
      reversed: 'false',
      gearRatio: '1:1',
      unit: 'mm',
      wheelbaseUnit: 'mm',
      ...measures,
      ...(gyroKinds.includes(GyroTypes.gps) && gpsPlace),
    },
  });

/**
 * Two cylinders give the keys cylinder1, cylinder1_reversed, cylinder2 and cylinder2_reversed. The
 * number also picks the component that edits them, so both have to change together.
 */
export const pneumaticRow = (cylinders: 2 | 4, generate: write.Generator) =>
  deviceRow('Pneumatic', 'pneumatic', 'pneumatic', generate, {
    settingComponent: cylinders === 4 ? 'wendalPneumatic' : 'pneumatic',
    defaultSettings: Object.fromEntries(
      Array.from({ length: cylinders }, (_, index) => `cylinder${index + 1}`).flatMap((key) => [
        [key, key],
        [`${key}_reversed`, 'false'],
      ]),
    ),
  });

/**
 * The generator is passed in so that a line can wrap it, for instance with `setApart`.
 */
export const rotationRow = (generate: write.Generator) =>
  deviceRow('Rotation', 'rotation', 'rotation', generate, {
    settingComponent: 'rotation',
    defaultSettings: { reversed: 'false' },
  });

/**
 * This row and the constants after it are built once, when the module loads. Lines that list one
 * share the same object, so changing it in place would change it for all of them.
 */
export const inertial = deviceRow('Inertial', 'inertial', 'inertial');
export const optical = deviceRow('Optical', 'optical', 'optical');
export const distance = deviceRow('Distance', 'distance', 'distance');
export const electromagnet = deviceRow('Electromagnet', 'electromagnet', 'electromagnet');
/**
 * The class stays "color" in the configuration, while the declaration says `colorsensor` in C++
 * and `ColorSensor` in Python.
 */
export const color = deviceRow('Color', 'color', 'color', write.ColorSensorGenerator);
/**
 * `DeviceObject` finds the carrier of a 3-wire device by the class "triport". Under another class
 * the device would be declared on the controller's own ports.
 */
export const expander = deviceRow('Expander', 'expander', 'triport');

/**
 * The same placement defaults serve a GPS sensor that is part of a drivetrain, since
 * `gpsArguments` reads the same keys for both.
 */
export const gps = deviceRow('GPS', 'gps', 'gps', write.GPSGenerator, {
  settingComponent: 'gps',
  defaultSettings: gpsPlace,
});

/**
 * The configuration is an object turned into JSON text, because the other settings here are texts
 * too.
 */
export const vision = deviceRow('Vision', 'vision', 'vision', VisionGenerator, {
  settingComponent: 'vision',
  defaultSettings: { config: JSON.stringify(getDefaultConfig()) },
});

export const aiVision = deviceRow('AIVision', 'ai_vision', 'aivision', AIVisionGenerator, {
  settingComponent: 'aiVision',
  defaultSettings: { config: JSON.stringify(defaultAIVisionSettings()) },
});

/**
 * The order of the eight ports matters: the generator takes the first four as smart ports of the
 * joint motors and the last four as 3-wire ports of their potentiometers. `isADI` is not set, and
 * `DeviceObject` lets this class have a 3-wire source by naming it outright.
 */
export const roboticArm = deviceRow('RoboticArm', 'robotic_arm', 'RoboticArm', write.ArmGenerator, {
  portRequirement: 8,
  triportSourcePort: BRAIN_TRIPORT,
  defaultSettings: { configType: 'standard' },
});

/** These take two ports side by side, and are declared on the first. */
const onPortPair = { portRequirement: 2 };

/**
 * Passing `undefined` as generator keeps the default one while still giving `more`. The two
 * accelerometers share a class, so only the name tells them apart; the 6G one is declared with an
 * extra argument that is true.
 */
export const threeWireTypes: DeviceTypeRecord[] = [
  threeWireRow('Bumper', 'bumper', 'bumper'),
  threeWireRow('LimitSwitch', 'limit_switch', 'limit'),
  threeWireRow('Encoder', 'encoder', 'encoder', undefined, onPortPair),
  threeWireRow('RangeFinder', 'range_finder', 'sonar', undefined, onPortPair),
  threeWireRow('LineTracker', 'line_tracker', 'line'),
  threeWireRow('Light', 'light', 'light'),
  threeWireRow('ObjectSensor', 'object_sensor', 'object_sensor'),
  threeWireRow('Potentiometer', 'potentiometer', 'pot'),
  threeWireRow('PotentiometerV2', 'potentiometer_v2', 'potv2'),
  threeWireRow('Gyro', 'gyro', 'gyro'),
  threeWireRow('Accel2G', 'accel_2g', 'accelerometer'),
  threeWireRow('Accel6G', 'accel_6g', 'accelerometer', write.HighIntensityAcceleromter),
  threeWireRow('MotorBolster', 'motor_bolster', 'motorvell', write.ADIMotorGenerator, plainMotor),
  threeWireRow('Quellor', 'quellor', 'quellor', write.ADIMotorGenerator, plainMotor),
  threeWireRow('Servo', 'servo', 'servo'),
  threeWireRow('LED', 'led', 'led'),
  threeWireRow('DigitalIn', 'digital_in', 'digital_in'),
  threeWireRow('DigitalOut', 'digital_out', 'digital_out'),
];

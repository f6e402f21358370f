/** The members that the configuration data of several lines have in common. */
import { AIVisionModelValues } from '@pelmora/robot-config';
import { isVirtualRobot } from '../../AppInfo';
import { currentLine } from '../../lines';
import type { Need } from '../Core/namesInUse';
import { getDeviceField, isControllerBlock, isDrivetrainBlock, updateDirectionNames } from './blockPasses';
import { cameraRows } from './cameraRows';
import { getListOptions, kind } from './deviceLists';
import { getVirtualMotorOptions, motorDirections } from './labels';

/** What blocks of Kelda, Torra and Mibo need without naming it. */
export const needs: Need[] = [
  // A virtual robot always drives.
  { isNeededBy: isDrivetrainBlock, isThere: () => isVirtualRobot() || kind('smartdrive').exists() },
  { isNeededBy: isControllerBlock, isThere: kind('controller').exists },
];

/** Kelda, Torra and Mibo. */
export const smartPortFamily = {
  getMotorOptions: kind('motor').options,
  isValidMotor: kind('motor').isValid,
  hasMotor: kind('motor').exists,
  getMotorGroupOptions: kind('motor_group').options,
  isValidMotorGroup: kind('motor_group').isValid,
  hasMotorGroup: kind('motor_group').exists,
  isValidDrivetrain: kind('smartdrive').isValid,
  hasDrivetrain: kind('smartdrive').exists,
  getControllerOptions: kind('controller').options,
  isValidController: kind('controller').isValid,
  hasController: kind('controller').exists,
  getVisionSensorOptions: kind('vision').options,
  isValidVisionSensor: kind('vision').isValid,
  hasVisionSensor: kind('vision').exists,
  getAIVisionSensorOptions: kind('aivision').options,
  isValidAIVisionSensor: kind('aivision').isValid,
  hasAIVisionSensor: kind('aivision').exists,
  getOpticalSensorOptions: kind('optical').options,
  isValidOpticalSensor: kind('optical').isValid,
  getDistanceOptions: kind('distance').options,
  isValidDistance: kind('distance').isValid,
  getListOptions,
  // The line is read at each call, so the answer follows a change of line, and a line without the
  // flag counts as false. Names that the user gave come first: a motor whose forward is called
  // "open" yields the row "open" with the value fwd. Next come the words of a virtual motor, if
  // the line is virtual only, and last the usual forward and reverse. The values stay fwd and rev
  // in each case, so stored blocks keep their meaning. Without a motor name, a virtual motor is
  // preferred, then the first motor group, then the first motor.
  getMotorDirectionOptions: (motorName?: string | null) =>
    motorDirections(motorName, currentLine.virtualOnly === true),
  getVirtualMotorOptions,
  updateNames: updateDirectionNames,
};

/** Kelda and Torra. */
export const threeWireFamily = {
  ...smartPortFamily,
  getMotorVellOptions: kind('motorvell').options,
  isValidMotorVell: kind('motorvell').isValid,
  getQuellorOptions: kind('quellor').options,
  isValidQuellor: kind('quellor').isValid,
  getRoboticArmOptions: kind('RoboticArm').options,
  isValidRoboticArm: kind('RoboticArm').isValid,
  hasRoboticArm: kind('RoboticArm').exists,
  getInertialSensorOptions: kind('inertial').options,
  isValidInertialSensor: kind('inertial').isValid,
  getGyroOptions: kind('gyro').options,
  isValidGyro: kind('gyro').isValid,
  getRotationOptions: kind('rotation').options,
  isValidRotationSensor: kind('rotation').isValid,
  getElectromagnetOptions: kind('electromagnet').options,
  isValidElectromagnet: kind('electromagnet').isValid,
  hasElectromagnet: kind('electromagnet').exists,
  getBumperSwitchOptions: kind('bumper').options,
  isValidBumperSwitch: kind('bumper').isValid,
  getLimitSwitchOptions: kind('limit').options,
  isValidLimitSwitch: kind('limit').isValid,
  getEncoderOptions: kind('encoder').options,
  isValidEncoder: kind('encoder').isValid,
  getLineTrackerOptions: kind('line').options,
  isValidLineTracker: kind('line').isValid,
  getLightSensorOptions: kind('light').options,
  isValidLightSensor: kind('light').isValid,
  getPotentiometerOptions: kind('pot', 'potv2').options,
  isValidPotentiometer: kind('pot', 'potv2').isValid,
  getAccelerometerOptions: kind('accelerometer').options,
  isValidAccelerometer: kind('accelerometer').isValid,
  getRangeFinderOptions: kind('sonar').options,
  isValidRangeFinder: kind('sonar').isValid,
  getObjectSensorOptions: kind('object_sensor').options,
  isValidObjectSensor: kind('object_sensor').isValid,
  getLEDOptions: kind('led').options,
  isValidLED: kind('led').isValid,
  getDigitalInOptions: kind('digital_in').options,
  isValidDigitalIn: kind('digital_in').isValid,
  getDigitalOutOptions: kind('digital_out').options,
  isValidDigitalOut: kind('digital_out').isValid,
  getServoOptions: kind('servo').options,
  isValidServo: kind('servo').isValid,
  getDeviceField,
  ...cameraRows({
    models: [
      AIVisionModelValues.Pylonix,
      AIVisionModelValues.Shovelry,
      AIVisionModelValues.ClassroomElements,
    ],
    hasScore: true,
  }),
};

/** The fields in which the blocks of Kelda and Torra keep their devices. */
export const threeWireFields = {
  roboticarm: ['ARM'],
  motor: ['MOTOR'],
  motor_group: ['MOTOR'],
  motorvell: ['MOTOR'],
  electromagnet: ['MAGNET'],
  inertial: ['GYRO', 'INERTIAL'],
  pot: ['POTENTIOMETER'],
  potv2: ['POTENTIOMETER'],
  accelerometer: ['ACCELERATION'],
  light: ['LIGHTSENSOR'],
  digital_in: ['DIGITALIN'],
  digital_out: ['DIGITALOUT'],
  line: ['LINETRACKER'],
  smartdrive: ['DRIVE', 'SMARTDRIVE'],
};

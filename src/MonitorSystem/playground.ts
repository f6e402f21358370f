/** The values of a playground's robot that can be watched, and the sensing blocks that they belong to. */
import { words } from '@pelmora/basics';
import type { SensorSnapshot } from '@pelmora/playground-engine';
import { type VirtualDevice, VirtualRCManager } from '@pelmora/robot-config';
import { isVirtualMode } from '../AppInfo';
import { VariableMonitorController } from '../controls/monitor';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { simWindowController } from '../SimWindow/SimWindowController';
import * as helpers from './MonitorDataHelpers';
import { buildDustrunDataFunction } from './MonitorDataLumoraDustrun';
import type { MonitorLine, RowSet } from './rows';

/** The keys of a device begin with the word that blocks store for it. */
const monitorName = ({ instanceName }: VirtualDevice) => instanceName.toLowerCase();

const builders: Record<string, (name: string, monitorName: string) => helpers.RowBuilder> = {
  drivetrain: helpers.buildDrivetrainDataFunction,
  motor: helpers.buildMotorDataFunction,
  bumper: helpers.buildBumperDataFunction,
  distance: helpers.buildDistanceDataFunction,
  optical: helpers.buildOpticalDataFunction,
  rotation: helpers.buildRotationDataFunction,
  linetracker: helpers.buildLineTrackerDataFunction,
  aivision: helpers.buildAIVisionDataFunction,
  datasensor: helpers.buildDataSensorDataFunction,
  location: (name) => (name === 'GPS' ? helpers.buildGPSDataFunction() : helpers.buildLocationDataFunction()),
  ai: (_name, key) => buildDustrunDataFunction(key),
};

export function getAllSensorValues(snapshot: SensorSnapshot | undefined): RowSet {
  const rows: RowSet = {};
  for (const device of VirtualRCManager.getDevices()) {
    builders[device.type]?.(device.name, monitorName(device))(rows, snapshot?.devices);
  }
  helpers.buildTimerDataFunction()(rows, snapshot?.timer ?? 0);
  return rows;
}

/**
 * The key of each reporter, by its type after the line's prefix and "sensing_". A name in braces is that field's value: a
 * device's in lower case, an axis or a unit of length in capitals. {place} is the robot's sensor for its place.
 */
const keysOfBlocks: [types: string, key: string][] = [
  ['timer_value', 'brainTimer'],
  ['drive_is_done', 'driveDone'],
  ['drive_is_moving', 'driveMoving'],
  ['drive_heading heading_of_gyro', 'driveHeading'],
  ['drive_rotation rotation_of_gyro', 'driveRotation'],
  ['drive_velocity', 'driveVelocity'],
  ['motor_is_done', '{MOTOR}IsDone'],
  ['motor_is_spinning', '{MOTOR}IsSpinning'],
  ['position_of_motor', '{MOTOR}Position{UNITS}'],
  ['velocity_of_motor', '{MOTOR}Velocity'],
  ['bumper pressing_bumper', '{BUMPER}IsPressed'],
  ['distance_found distance_found_object', '{DISTANCE}ObjectFound'],
  ['distance_distance distance_object_distance', '{DISTANCE}ObjectDistanceIn{UNITS}'],
  ['optical_near_object optical_found_object', '{OPTICAL}NearObject'],
  ['optical_color optical_detect', '{OPTICAL}Color'],
  ['optical_color_plus optical_rgb_plus', '{OPTICAL}RGB'],
  ['optical_brightness', '{OPTICAL}Brightness'],
  ['optical_hue', '{OPTICAL}Hue'],
  ['rotation_angle', '{ROTATION}Angle'],
  ['rotation_position', '{ROTATION}Position{UNITS}'],
  ['rotation_velocity', '{ROTATION}Velocity'],
  ['position', '{place}PositionIn{UNITS}{LOCATION}'],
  ['gps_position', '{place}PositionIn{UNITS}{POSITION}'],
  ['position_angle gps_heading', '{place}Heading'],
  ['aivision_object_count', '{AIVision}ObjectCount'],
  ['aivision_object_exists', '{AIVision}ObjectExists'],
  ['aivision_object', '{AIVision}Object_{PROPERTY}'],
  ['data_sensor_station_connected', 'dataSensorStationConnected'],
  ['data_sensor_data_count', 'dataSensorDataCount'],
  ['data_sensor_station_type', 'dataSensorStationType'],
  ['data_sensor_data_point', 'dataSensorsDataPoints'],
  ['under_attack', 'dustrunUnderAttack'],
  ['ai_smells', 'dustrunSmells_{OBJECT}'],
  ['ai_smells_direction', 'dustrunSmellDirection_{OBJECT}'],
  ['ai_sees', 'dustrunSees_{OBJECT}'],
  ['ai_sees_direction', 'dustrunDirection_{OBJECT}'],
  ['ai_sees_distance', 'dustrunDistance{UNIT}_{OBJECT}'],
  ['ai_sees_location', 'dustrunLocation{AXIS}{UNIT}_{OBJECT}'],
  ['home_direction', 'dustrunDirection_base'],
  ['home_distance', 'dustrunDistance{UNIT}_base'],
  ['home_location', 'dustrunLocation{AXIS}{UNIT}_base'],
  ['robot_battery_capacity', 'dustrunBattery'],
  ['robot_minerals_stored', 'dustrunMineralsStored'],
  ['robot_carry_capacity', 'dustrunCapacity'],
  ['robot_level', 'dustrunLevel'],
  ['robot_exp', 'dustrunExp'],
  ['enemy_level', 'dustrunEnemyLevel'],
  ['enemy_charge', 'dustrunEnemyCharge'],
];

export function playgroundSensorLookup(
  blockType: string,
  fields: Readonly<Record<string, string>>,
): string | undefined {
  const ending = blockType.replace(/^[a-z]+_sensing_/, '');
  const [place] = VirtualRCManager.getDevicesOfType('location');
  const values: Record<string, string | undefined> = {
    ...fields,
    place: place && monitorName(place),
    // Mibo's blocks hold this name as it was configured.
    DISTANCE: fields.DISTANCE?.toLowerCase(),
  };
  return keysOfBlocks
    .find(([types]) => words(types).includes(ending))?.[1]
    .replace(/\{(\w+)\}/g, (_, field: string) =>
      (values[field] ?? '').replace(/^(mm|in|x|y)$/, (word) => word.toUpperCase()),
    );
}

/** Called once. A real robot of Kelda or Mibo reports nothing to this page. */
export function createPlaygroundMonitor(): MonitorLine {
  let latest: SensorSnapshot | undefined;
  GlobalEventSystem.on('LumoraWindow.WorldSensors', (snapshot) => {
    latest = snapshot;
    VariableMonitorController.updateData();
  });
  // Also for another playground. Its robot has other devices on the same ports.
  simWindowController.on('onWindowClose', () => {
    latest = undefined;
    VariableMonitorController.updateData();
  });
  return {
    getSensorValues: () => (isVirtualMode() ? getAllSensorValues(latest) : {}),
    getKey: playgroundSensorLookup,
  };
}

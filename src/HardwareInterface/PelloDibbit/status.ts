import type { PortStatus, RobotStatus } from '@pelmora/ble-device-manager';

/** Readings of a small robot's motion sensor, eye and floor sensor. */
export interface SensorRecord {
  /** Light that the eye sees, in percent. */
  brightness: number;
  /** Its colour, in degrees on the colour wheel. */
  hue: number;
  /** 0 for nothing before the eye, up to 255 for an object that touches it. */
  proximity: number;
  /** 8192 is the pull of the earth. */
  accX: number;
  accY: number;
  accZ: number;
  /** Degrees a second. */
  gyroX: number;
  gyroY: number;
  gyroZ: number;
  /** Degrees. */
  pitch: number;
  roll: number;
  yaw: number;
  /** Light that the floor throws back, in percent. */
  floor: number;
}

/** Port 1 to 4, drivetrain and robot, counted from 0. */
export const slotCount = 6;
/** After so many commands their count begins anew. */
export const commandCountLimit = 128;

/** What "HWInterface.PelloStatusUpdate" carries: a small robot's own report, some ten times a second. */
export interface SmallRobotStatus extends RobotStatus {
  /** The construction kit's ports, by number from 0; empty for the floor robot. */
  ports: readonly (PortRecord | undefined)[];
  /** Nothing until the robot has sent its first readings. */
  sensors?: SensorRecord;
}

export type PortRecord = Omit<PortStatus, 'port'>;

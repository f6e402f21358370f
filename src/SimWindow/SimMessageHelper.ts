/** Builds the engine's device commands. Nothing here sends anything. */
import type { DeviceCommand } from '@pelmora/playground-engine';
import { AiVisionCommand, DrivetrainCommand, MotorCommand, RotationCommand } from './worldMessageEnums';

export interface WorldDeviceCommand {
  command: DeviceCommand;
  /** The sender goes on only when the engine reports the command finished. */
  wait: boolean;
  /** A repeat of the command just sent would change nothing. */
  preventDuplicate: boolean;
}

type Param = Record<string, unknown>;

/**
 * The flags are merged into the command that the engine gets, while preventDuplicate stays beside
 * it for the sender.
 */
const kinds = {
  /** Goes on until another command ends it. */
  openMotion: { flags: { rejectAllDeviceCommands: true }, preventDuplicate: true },
  motion: { flags: { rejectAllDeviceCommands: true }, preventDuplicate: false },
  speed: { flags: {}, preventDuplicate: true },
  setting: { flags: {}, preventDuplicate: false },
  once: { flags: { skipIfExistingSent: true }, preventDuplicate: false },
} as const;

/**
 * Both stop commands are left out of these lists and written in full, since drivetrain and motor
 * each have one.
 */
const { drive, driveFor, driveUntil, turn, turnFor, turnToHeading, turnToRotation } = DrivetrainCommand;
const { driveSpeed, turnSpeed, setHeading, setRotation } = DrivetrainCommand;
const { spin, spinFor, spinTo, setVelocity, setPosition } = MotorCommand;

/** Any other command is a setting. */
const commandsByKind: [keyof typeof kinds, string[]][] = [
  ['openMotion', [drive, turn, spin]],
  ['motion', [driveFor, driveUntil, turnFor, turnToHeading, turnToRotation, spinFor, spinTo]],
  ['motion', [DrivetrainCommand.stop, AiVisionCommand.takeSnapshot]],
  ['speed', [driveSpeed, turnSpeed, setVelocity]],
  ['once', ['hibernate']],
];

/** Any command, with the flags of its kind. The robot calls of a Python program come this way. */
export function deviceCommand(
  device: string,
  port: number | undefined,
  command: string,
  param: Param = {},
  wait = false,
): WorldDeviceCommand {
  // Commands are matched by their text alone, without the device, and the first row that has it
  // wins. So driveFor is a motion, while setHeading is in no row and becomes a setting, with no
  // flags and repeats allowed.
  const kind = commandsByKind.find(([, commands]) => commands.includes(command))?.[0] ?? 'setting';
  const { flags, preventDuplicate } = kinds[kind];
  // False for other devices, and spreading false adds nothing, so only aiVision carries a name.
  const name = device === 'aiVision' && { name: device };
  // A 'once' command has no port key at all; the other kinds keep the key even when it is
  // undefined. Actions.standby(50) gives device 'Dustrun', command 'hibernate', param { battery:
  // 50 } and skipIfExistingSent true, with wait true and preventDuplicate false beside them.
  return {
    command: { device, ...name, ...(kind !== 'once' && { port }), command, param, ...flags },
    wait,
    preventDuplicate,
  };
}

/**
 * An undefined param or wait falls back to the defaults of deviceCommand, {} and false.
 */
const drivetrain = (port: number | undefined, command: DrivetrainCommand, param?: Param, wait?: boolean) =>
  deviceCommand('drivetrain', port, command, param, wait);
/**
 * Unlike the drivetrain, a motor has to be told its port.
 */
const motor = (port: number, command: MotorCommand, param?: Param, wait?: boolean) =>
  deviceCommand('motor', port, command, param, wait);

/**
 * Moves with an end wait for it unless told otherwise; the rest pass no wait, so the sender goes
 * on at once.
 */
export const Drivetrain = {
  drive: (direction: string, port?: number) => drivetrain(port, drive, { direction }),
  // As wait stands before port, a caller who names a port has to fill wait too; undefined there
  // still means true.
  driveFor: (direction: string, distance: number, wait = true, port?: number) =>
    drivetrain(port, driveFor, { direction, distance }, wait),
  driveUntil: (direction: string, event: string, wait = true, port?: number) =>
    drivetrain(port, driveUntil, { direction, event }, wait),
  turn: (direction: string, port?: number) => drivetrain(port, turn, { direction }),
  turnFor: (direction: string, degrees: number, wait = true, port?: number) =>
    drivetrain(port, turnFor, { direction, degrees }, wait),
  turnToHeading: (heading: number, wait = true, port?: number) =>
    drivetrain(port, turnToHeading, { heading }, wait),
  turnToRotation: (rotation: number, wait = true, port?: number) =>
    drivetrain(port, turnToRotation, { rotation }, wait),
  // Of the kind 'speed': a repeat of the same speed is marked as needless, and no flag makes it
  // reject other commands.
  setDriveSpeed: (speed: number, port?: number) => drivetrain(port, driveSpeed, { speed }),
  setTurnSpeed: (speed: number, port?: number) => drivetrain(port, turnSpeed, { speed }),
  // Not marked as a needless repeat, because the robot may have turned since the same heading was
  // last set.
  setHeading: (heading: number, port?: number) => drivetrain(port, setHeading, { heading }),
  setRotation: (rotation: number, port?: number) => drivetrain(port, setRotation, { rotation }),
  // Has the flags of a motion but does not wait, and a second stop in a row is not held back as a
  // duplicate.
  stop: (port?: number) => drivetrain(port, DrivetrainCommand.stop),
};

export const Motor = {
  // Has no end of its own, so there is nothing to wait for, and an equal spin straight after it is
  // marked as needless.
  spin: (port: number, direction: string) => motor(port, spin, { direction }),
  spinFor: (port: number, direction: string, degrees: number, wait = true) =>
    motor(port, spinFor, { direction, degrees }, wait),
  spinTo: (port: number, degrees: number, wait = true) => motor(port, spinTo, { degrees }, wait),
  setVelocity: (port: number, velocity: number) => motor(port, setVelocity, { velocity }),
  setPosition: (port: number, position: number) => motor(port, setPosition, { position }),
  stop: (port: number) => motor(port, MotorCommand.stop),
};

/** @public */
export const AiVision = {
  /** The camera takes 20 ms. */
  takeSnapshot: (wait = true, port?: number) =>
    deviceCommand('aiVision', port, AiVisionCommand.takeSnapshot, { delay: 20 }, wait),
};

/** @public */
export const Rotation = {
  setPosition: (position: number, port?: number) =>
    deviceCommand('rotation', port, RotationCommand.setPosition, { position }),
};

/** @public */
export const Actions = {
  // Passes no port, as the kind 'once' would drop it anyway.
  standby: (battery: number, wait = true) =>
    deviceCommand('Dustrun', undefined, 'hibernate', { battery }, wait),
};

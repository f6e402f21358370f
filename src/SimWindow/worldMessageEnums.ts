/** The commands that the engine's devices know. */

export enum DrivetrainCommand {
  drive = 'drive',
  driveFor = 'driveFor',
  driveUntil = 'driveUntil',
  turn = 'turn',
  turnFor = 'turnFor',
  turnToHeading = 'turnToHeading',
  turnToRotation = 'turnToRotation',
  driveSpeed = 'driveSpeed',
  turnSpeed = 'turnSpeed',
  setHeading = 'setHeading',
  setRotation = 'setRotation',
  stop = 'stop',
}

/**
 * Command texts recur across these enums: "stop" is here and in the drivetrain's, "setPosition"
 * here and in the rotation sensor's. The text alone therefore does not tell which device a command
 * is for.
 */
export enum MotorCommand {
  spin = 'spin',
  spinFor = 'spinFor',
  spinTo = 'spinTo',
  setVelocity = 'setVelocity',
  setPosition = 'setPosition',
  stop = 'stop',
}

export enum AiVisionCommand {
  takeSnapshot = 'takeSnapshot',
}

export enum RotationCommand {
  setPosition = 'setPosition',
}

/** Why an operation of the arm fails. A Python program gets the name. */

export class InvalidPositionError extends Error {
  override name = 'InvalidPositionError';
}

/** The place can be reached, but not on this way. */
export class InvalidPathError extends Error {
  override name = 'InvalidPathError';
}

export class ControlStopError extends Error {
  override name = 'ControlStopError';
  override message = 'Arm is in control stop mode.';
}

export class ZeroNeededError extends Error {
  override name = 'ZeroNeededError';
  override message = 'Arm must be zeroed to execute commands.';
}

/** Its message is the arm's reason, or empty. */
export class CommandFailedError extends Error {
  override name = 'CommandFailedError';
}

export class CommandFailedToStartError extends CommandFailedError {
  override name = 'CommandFailedToStartError';
}

export class InvalidParameterError extends Error {
  override name = 'InvalidParameterError';
}

/** The tool cannot be turned that way. */
export class InvalidPoseTransition extends Error {
  override name = 'InvalidPoseTransition';
}

export class ArmTimeoutError extends Error {
  override name = 'ArmTimeoutError';
  override message = 'The arm did not answer.';
}

export class ArmNotConnectedError extends Error {
  override name = 'ArmNotConnectedError';
  override message = 'The arm is not connected.';
}

/** Stop has overtaken the command. */
export class ArmHaltedError extends Error {
  override name = 'ArmHaltedError';
  override message = 'The arm was stopped.';
}

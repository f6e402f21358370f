/** Why no program could be generated. The message is what people read; only the duplicate names carry more than that. */
import type { TextKey } from './textKeys';

/** A name under which the program has more than one kind of variable. */
export interface DuplicateVariable {
  name: string;
  /** Translation keys of the kinds. */
  sources: TextKey[];
}

export class DuplicateVariablesError extends Error {
  override name = 'DuplicateVariablesError';
  constructor(
    message: string,
    readonly data: DuplicateVariable[],
  ) {
    super(message);
  }
}

/** The program was asked for in a build of another product line. */
export class PlatformTypeError extends Error {
  override name = 'PlatformTypeError';
}

export class CodeGenError extends Error {
  override name = 'CodeGenError';
}

/** The blocks made no program: there are none, or none of them ever runs. */
export class InvalidBlockEditorCodeError extends Error {
  override name = 'InvalidBlockEditorCodeError';
}

/** A block names a device that the robot doesn't have. */
export class InvalidDeviceError extends Error {
  override name = 'InvalidDeviceError';
}

/** A vision block has no signature chosen. */
export class InvalidSignatureError extends Error {
  override name = 'Invalid Vision Sensor Signature or Code Error';
}

/** The block machine's vocabulary for extensions. */
export { ArgumentType as ArgumentTypes, BlockType as BlockTypes } from '@pelmora/blockvm';

/** A device command of the playground engine. */
export interface WorldDeviceCommand {
  command: {
    device: string;
    port?: number;
    command: string;
    param: Record<string, unknown>;
    /** The device's earlier commands that still wait are refused when this one arrives. */
    rejectAllDeviceCommands?: true;
  };
  /** The sender is to settle only when the command has been carried out. */
  wait: boolean;
  preventDuplicate: boolean;
}

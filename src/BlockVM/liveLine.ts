import type { ExtensionClass } from '@pelmora/blockvm';

/** What a live run needs of a robot. It is loaded with the first program. */
export interface LiveRobot {
  Extension: ExtensionClass;
  /** Ends whatever the robot does. Settles when it has been told, or cannot be reached. */
  stop(): Promise<void>;
}

/** A robot whose blocks run one by one on the block machine. */
export interface LiveLine {
  /** Id of the extension that runs the line's own blocks. */
  extensionId: string;
  /** The operations of the hats whose scripts start after a time, and when a button of the robot is pressed. */
  timerHat: string;
  buttonHat: string;
  load(): Promise<LiveRobot>;
}

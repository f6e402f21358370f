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
  /** Further hats whose scripts wait for the robot: with one of them, a run is never over by itself. */
  otherHats?: string[];
  /** The robot is not behind the platform interface, whose link is another robot's. Its runner tells when it is lost. */
  hasOwnLink?: boolean;
  /** Until a program rounds, a typed number is printed as it was typed. Elsewhere it is a number like any other, as in Python. */
  printsAsTyped?: boolean;
  load(): Promise<LiveRobot>;
}

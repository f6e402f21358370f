/** All that passes between the simulator window and an engine build. Lengths are millimetres, angles degrees clockwise. */

/** A device of the scene's robot. Its readings are reported under its port. */
export interface RobotDevice {
  type: string;
  name: string;
  port: number;
}

export type CommandId = string | number;

/** For a device, the program ("start", "stop", "reset", "hold", "goOn", "momentOver") or the timer ("reset"). */
export interface DeviceCommand {
  device: string;
  name?: string;
  port?: number;
  command: string;
  /** With `wait` false a motion counts as finished as soon as it is under way. */
  param?: Record<string, unknown>;
  /** Given back in the command's status. A command without one is not answered. */
  id?: CommandId;
  /** What the device was still doing is given up, and answered. */
  rejectAllDeviceCommands?: true;
  /** While the same command is being carried out, this one is only answered. */
  skipIfExistingSent?: true;
}

/** "starting_config", "maze" or "image". */
export interface PlaygroundCommand {
  type: 'playground';
  command: string;
  data?: unknown;
  id?: CommandId;
}

/** "starting_config", "response_skills_score" or "certificate_failed". */
export interface SimulatorAction {
  type: 'simulator_action';
  action: string;
  data: unknown;
  id?: CommandId;
}

export type EngineCommand = DeviceCommand | PlaygroundCommand | SimulatorAction;

export interface StartingConfig {
  playground_id?: string;
  activity_id?: string;
  robot_starting_location?: unknown;
  robot_starting_orientation?: unknown;
  playground_specific_data?: unknown;
}

/** Something that the Dustrun robot knows of. `Angle` is counted from where the robot faces. */
export interface Sighting {
  Name: string;
  Angle: number;
  Distance: number;
  X: number;
  Y: number;
  health?: number;
  level?: number;
}

/** A game element in the camera's picture of 320 by 240 dots. */
export interface CameraObject {
  id: string;
  width: number;
  height: number;
  centerX: number;
  centerY: number;
  originX: number;
  originY: number;
}

/** What each kind of device reports. Speeds are percent. */
export interface Readings {
  drivetrain: { heading: number; rotation: number; velocity: number; isMoving: boolean; isDone: boolean };
  motor: { position: number; velocity: number; current: number; isMoving: boolean; isDone: boolean };
  bumper: { state: 0 | 1 };
  /** `velocity` is how fast the object comes nearer, in metres a second; `size` is 0 (none) to 3 (large). */
  distance: { distance: number; isObjectFound: 0 | 1; velocity: number; size: number };
  /** `color` is an index into `colorNames`. */
  optical: { color: number; isNearObject: 0 | 1; brightness: number; hue: number; rgb: number[] };
  location: { x: number; y: number; angle: number };
  /** `velocity` is in degrees a second. */
  rotation: { position: number; angle: number; velocity: number };
  linetracker: { reflectivity: number };
  aivision: { objects: CameraObject[] };
  datasensor: {
    is_station_connected: boolean;
    data_count: number;
    station_type: number;
    data_point: number[];
  };
  ai: {
    battery: number;
    mineralsStored: number;
    capacity: number;
    level: number;
    exp: number;
    isUnderAttack: boolean;
    base: Sighting;
    player: { X: number; Y: number };
    vision: { objectsDetected: Sighting[] };
    smell: { objectsDetected: Sighting[] };
  };
}

export type DeviceRecord = { deviceType: string; name: string } & Partial<Readings[keyof Readings]>;

export interface SensorSnapshot {
  /** The program's timer, in seconds. */
  timer: number;
  devices: Record<number, DeviceRecord>;
}

export const colorNames = [
  'none',
  'red',
  'green',
  'blue',
  'yellow',
  'orange',
  'purple',
  'cyan',
  'white',
] as const;

/** Something happened that a program may wait for. */
export interface Feedback {
  event: 'pressed' | 'released' | 'detected' | 'lost' | 'underAttack' | 'levelUp';
  port: number;
}

export interface ScoreMessage {
  /** The competition and its season, for the Tallyrun playgrounds. */
  program?: string;
  gameYear?: number;
  score: number;
  metadata: Record<string, number>;
}

export type EngineMessage =
  | { kind: 'commandStatus'; device: string; instruction: string; port?: number; id: CommandId }
  | { kind: 'sensors'; data: SensorSnapshot }
  | { kind: 'feedback'; data: Feedback }
  /**
   * All that the running program has to know of this moment has been told. The world stands still until the program's command
   * "momentOver" comes: a slow computer makes it slower, and changes nothing else. Its parameters are this `id`, and as `rest`
   * the seconds for which the world may go on without asking, unless it has an answer or an event to tell.
   */
  | { kind: 'moment'; id: number; seconds: number }
  | { kind: 'requestStop' }
  | { kind: 'ready'; isReady: boolean }
  | { kind: 'loaded' }
  | { kind: 'skillsScore'; score: ScoreMessage }
  | { kind: 'runFinished'; score: ScoreMessage }
  | { kind: 'certificateWanted' }
  | { kind: 'requestReset' }
  | { kind: 'imageClear' }
  | { kind: 'imageRequest' }
  | { kind: 'imageDownload'; category: 'canvas' | 'screenshot'; image: string }
  | { kind: 'projectData'; maze: string }
  | { kind: 'startingConfig'; config: StartingConfig }
  | { kind: 'mazeDownload'; maze: string }
  | { kind: 'mazeUploadRequest' };

export interface EngineAddresses {
  loaderUrl: string;
  dataUrl: string;
  codeUrl: string;
  frameworkUrl: string;
}

/** What the page lends an engine. */
export interface EngineHost {
  devices: RobotDevice[];
  translate(key: string, values?: Record<string, unknown>): string;
  /** Whether a finished run can be turned into a certificate. */
  hasCertificates: boolean;
  /** Whether scores are sent in anywhere. */
  hasScoreService: boolean;
}

export interface EngineOptions extends EngineAddresses, EngineHost {
  element: HTMLElement;
  onProgress(fraction: number): void;
  onMessage(message: EngineMessage): void;
  /** The engine has broken down after it was loaded. */
  onError(error: unknown): void;
}

export interface RunningEngine {
  /** Missing where the browser cannot draw the scene. */
  surface?: HTMLCanvasElement;
  send(command: EngineCommand): void;
  /** The scene as a PNG data address. */
  screenshot(): string;
  /** The texts are looked up anew. */
  retranslate(): void;
  quit(): void;
}

/** What the file at `loaderUrl` exports. */
export interface EngineLoader {
  loadEngine(options: EngineOptions): Promise<RunningEngine>;
}

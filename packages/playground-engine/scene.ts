/** A scene is data. The middle of its floor is the origin; y points north, headings count clockwise from there. */
import type { EngineCommand, EngineMessage, RobotDevice, StartingConfig } from './protocol';

export interface Point {
  x: number;
  y: number;
}

export interface Pose extends Point {
  heading: number;
}

/** A circle, or a rectangle along the axes. */
export type Outline = { radius: number } | { width: number; depth: number };
export type Area = Point & Outline;

/** Colours are written "#rrggbb". Grids and words are faint: people see them, the robot's eyes do not. */
export type Paint =
  | (Area & { paint: 'area'; color: string })
  | (Point & { paint: 'words'; textKey: string; size: number; color: string })
  | { paint: 'grid'; spacing: number; color: string; isNumbered?: boolean };

export type Look =
  | 'box'
  | 'wall'
  | 'disk'
  | 'ball'
  | 'ring'
  | 'pin'
  | 'goal'
  | 'parcel'
  | 'tower'
  | 'tree'
  | 'house'
  | 'dome'
  | 'rock'
  | 'crystal'
  | 'crawler'
  | 'mast'
  | 'basket';

export type Thing = Area & {
  look: Look;
  height: number;
  color: string;
  /** In kilograms. A thing without one stands fast. */
  mass?: number;
  /** The robot drives over it or through it. */
  isPassable?: boolean;
  isMagnetic?: boolean;
  /** What it is to the scene's rules and to the camera. */
  role?: string;
};

/** A place that means something to the rules. With a colour it takes only things of that colour. */
export type Zone = Area & { role: string; color?: string };

export interface Layout {
  paints: Paint[];
  things: Thing[];
  zones?: Zone[];
}

export interface RobotBody {
  look: 'rover' | 'round' | 'kit' | 'explorer' | 'lifter';
  color: string;
  radius: number;
  /** At 100 %, in millimetres and in degrees a second. */
  driveSpeed: number;
  turnSpeed: number;
}

export type RulesName = 'carry' | 'maze' | 'keepsmash' | 'dustrun' | 'stations' | 'tallyrun';
export type CameraName = 'overview' | 'above' | 'follow';

export interface Scene extends Layout {
  name: string;
  /** The side of the square floor. */
  size: number;
  floor: string;
  /** What lies around the floor, and the floor's own edge. */
  backdrop: string;
  edge: string;
  /** The floor is a round island. */
  isIsland?: boolean;
  camera: CameraName;
  robot: RobotBody;
  /** Where the robot may start. The first is the usual one. */
  places: Record<string, Pose>;
  /** What a starting configuration calls the scene. Only a scene that has this can be set up. */
  playgroundId?: string;
  /** Each is added to the scene's own layout. The first is the usual one. */
  activities?: Record<string, Layout>;
  /** The floor can show the user's picture: always, or in the activity of this name. */
  picture?: true | string;
  rules?: RulesName;
  /** The competition whose score service hears of the runs. */
  competition?: { program: string; gameYear: number };
}

/** The floor's picture and the pen's ink have this many dots to a side. */
export const floorDots = 1024;

/** A line of the score board. The label is a text key. */
export type Stat = [label: string, value: string | number];

export interface Outcome {
  /** A text key. */
  title: string;
  isSuccess: boolean;
  stats: Stat[];
  offersCertificate?: boolean;
}

/** The scene as it is set up now. */
export interface Setup extends Layout {
  config: StartingConfig;
  maze: string;
  showsPicture: boolean;
}

/** Whole rows of the ink, as RGBA. */
export interface InkRows {
  firstRow: number;
  dots: Uint8ClampedArray<ArrayBuffer>;
}

export interface RobotView extends Pose {
  z: number;
  /** How far the wheels and the intake have turned, and how high the arm stands, in degrees. */
  wheels: [left: number, right: number];
  intake: number;
  arm: number;
  /** The colour of the pen while it is down. */
  pen: string | null;
  isMagnetOn: boolean;
}

/** What is to be seen at one moment. */
export interface Frame {
  robot: RobotView;
  /** For the things of the setup that can move, by their index there. `z` is null for one that is out of sight. */
  things: [index: number, x: number, y: number, z: number | null, heading: number][];
  stats: Stat[];
  outcome: Outcome | null;
  ink?: InkRows;
  sounds: string[];
}

/** What the user does with the engine's own controls. */
export type Control =
  | { control: 'reset' }
  | { control: 'setUp'; config: StartingConfig }
  | { control: 'editMaze'; maze: string }
  | { control: 'picture'; dots: Uint8ClampedArray | null };

export type ToWorld =
  | { scene: Scene; devices: RobotDevice[] }
  | { command: EngineCommand }
  /** The page has come to the last frame. */
  | { wantsFrame: true }
  | Control;
export type FromWorld = { message: EngineMessage } | { setup: Setup } | { frame: Frame };

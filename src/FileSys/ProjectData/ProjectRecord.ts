/** The project as a file holds it. Everything may be missing in older files. */
import type { AppMode, TargetGeneration } from '../../AppInfo';

export interface MonitorLists {
  /** Sensor ids in display order. */
  sensorList: string[];
  variableList: string[];
  /** Lists and 2-D lists. */
  complexVarList: string[];
}

export interface AIVisionSettings {
  colors: unknown[];
  codes: unknown[];
  tags: boolean;
  AIObjects: boolean;
  AIObjectModel: unknown[];
  AIModelMetadata?: unknown;
  aiModelDropDownValue: unknown;
}

export interface KeldaSound {
  name: string;
  url: string;
}

export interface PlaygroundConfig {
  playground_id?: string;
  activity_id?: string;
  robot_starting_location?: unknown;
  robot_starting_orientation?: unknown;
  playground_specific_data?: unknown;
}

export interface MazeData {
  mazeData: string;
}

export interface ProjectRecord {
  mode?: AppMode;
  platform?: string;
  fileFormat?: string;
  appVersion?: string;
  minVersion?: string;
  sdkVersion?: string;
  slot?: number;
  target?: 'Physical' | 'Virtual';
  targetBrainGen?: TargetGeneration;
  hardwareTarget?: 'brain' | 'arm';
  downloadLanguage?: 'python' | 'cpp';
  rerozIonfig?: unknown[];
  /** The name of the robot configuration in files of the first programs. */
  rconfig?: unknown[];
  aiVisionSettings?: AIVisionSettings;
  keldaSounds?: KeldaSound[];
  keldaSoundsEnabled?: boolean;
  tallyrunYear?: string;
  icon?: unknown;
  checkboxes?: unknown;
  robotModel?: string;
  playground?: string;
  canvasImage?: string;
  mazeData?: MazeData;
  playgroundConfig?: PlaygroundConfig;
  workspace?: string;
  /** The name of the workspace in files of the first programs. */
  wrkspace?: string;
  /** Older files may lack some of the lists. */
  monitorList?: Partial<MonitorLists>;
  cpp?: string;
  cppStatus?: unknown;
  textContent?: string;
  textLanguage?: 'python' | 'cpp';
}

type Check = (value: unknown) => boolean;
type Fields = Record<string, unknown>;

const text: Check = (value) => typeof value === 'string';
const flag: Check = (value) => typeof value === 'boolean';
const list: Check = Array.isArray;
const object: Check = (value) => typeof value === 'object' && value !== null && !Array.isArray(value);
const anything: Check = () => true;
const oneOf =
  (...allowed: string[]): Check =>
  (value) =>
    allowed.includes(value as string);
const texts: Check = (value) => Array.isArray(value) && value.every(text);
const textsOrNone: Check = (value) => value === undefined || texts(value);
const fields =
  (...checks: [string, Check][]): Check =>
  (value) =>
    object(value) && checks.every(([name, check]) => check((value as Fields)[name]));

const checks: Record<keyof ProjectRecord, Check> = {
  mode: oneOf('Blocks', 'Text'),
  platform: text,
  fileFormat: text,
  appVersion: text,
  minVersion: text,
  sdkVersion: text,
  slot: Number.isInteger,
  target: oneOf('Physical', 'Virtual'),
  targetBrainGen: oneOf('First', 'Second'),
  hardwareTarget: oneOf('brain', 'arm'),
  downloadLanguage: oneOf('python', 'cpp'),
  rerozIonfig: list,
  rconfig: list,
  aiVisionSettings: fields(['colors', list], ['codes', list]),
  keldaSounds: (value) => Array.isArray(value) && value.every(fields(['name', text], ['url', text])),
  keldaSoundsEnabled: flag,
  tallyrunYear: text,
  icon: anything,
  checkboxes: anything,
  robotModel: text,
  playground: text,
  canvasImage: text,
  mazeData: fields(['mazeData', text]),
  playgroundConfig: object,
  workspace: text,
  wrkspace: text,
  monitorList: fields(
    ['sensorList', textsOrNone],
    ['variableList', textsOrNone],
    ['complexVarList', textsOrNone],
  ),
  cpp: text,
  cppStatus: anything,
  textContent: text,
  textLanguage: oneOf('python', 'cpp'),
};

export class DamagedProjectError extends Error {
  override readonly name: string = 'DamagedProjectError';
}

/** The file is something else, such as a photo: the dialogs of phones and tablets offer any. */
export class NoProjectError extends DamagedProjectError {
  override readonly name = 'NoProjectError';
}

/** What the user made. A value of the wrong kind here is damage, not an old default. */
const contents: (keyof ProjectRecord)[] = [
  'workspace',
  'wrkspace',
  'textContent',
  'rerozIonfig',
  'aiVisionSettings',
  'keldaSounds',
  'mazeData',
];

function isUsable(key: string, value: unknown): boolean {
  if (value === null) return false;
  const isRight = checks[key as keyof ProjectRecord]?.(value) ?? true;
  if (!isRight && contents.includes(key as keyof ProjectRecord)) {
    throw new DamagedProjectError(`"${key}" is not what it should be.`);
  }
  return isRight;
}

/**
 * Reads the project's text. A value of another kind than its key takes counts as missing; keys that this program does
 * not know stay in the record, so that a newer program finds them again.
 */
export function readProjectRecord(json: string): ProjectRecord {
  let value: unknown;
  try {
    value = JSON.parse(json);
  } catch (error) {
    throw new DamagedProjectError(String(error));
  }
  if (!object(value)) throw new DamagedProjectError('The file holds no project.');
  const record = Object.fromEntries(
    Object.entries(value as Fields).filter(([key, each]) => isUsable(key, each)),
  ) as ProjectRecord;
  const hasWorkspace = record.workspace !== undefined || record.wrkspace !== undefined;
  return record.mode === undefined && hasWorkspace ? { ...record, mode: 'Blocks' } : record;
}

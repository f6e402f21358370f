/** Checks playground data from project files and chosen files before it reaches the simulator window. */
import { getLogger } from '../logger';
import type { PlaygroundConfig } from './ProjectData/ProjectRecord';

const log = getLogger('Lumora Data Validator');

export const BYTES_IN_MB = 1048576;
/** One character for each tile of a field of 17 by 17; a few more may follow. */
export const VALID_MAZE_SIZE = 289;
const longestMaze = 295;
export const validNumbers = '0123459';

export function isValidMaze(maze: string): boolean {
  if (maze.length < VALID_MAZE_SIZE || maze.length > longestMaze) {
    log.warn('Maze not right size:', maze.length);
    return false;
  }
  const wrong = [...maze].find((tile) => !validNumbers.includes(tile));
  if (wrong !== undefined) log.warn('Invalid maze tile:', wrong);
  return wrong === undefined;
}

const configRules: Record<string, (config: PlaygroundConfig) => boolean> = {
  dibbit: (config) =>
    Boolean(config.activity_id && config.robot_starting_location) &&
    config.robot_starting_orientation !== undefined,
  pello_mars: (config) => Boolean(config.activity_id),
  hoc_2024: (config) => config.playground_specific_data !== undefined,
  pello_village: (config) => Boolean(config.activity_id),
};

export function isValidPlaygroundConfig(config: PlaygroundConfig): boolean {
  const id = config.playground_id;
  if (!id || !Object.hasOwn(configRules, id)) return false;
  const isValid = configRules[id]?.(config) ?? false;
  if (!isValid) log.warn(`Invalid config for ${id}: `, config);
  return isValid;
}

export class ImageValidator {
  readonly maxWidth: number;
  readonly maxHeight: number;

  /** A picture larger than the side is scaled down; one larger than the size is refused. */
  constructor(
    readonly maxFileSize: number,
    maxSide: number,
  ) {
    this.maxWidth = maxSide;
    this.maxHeight = maxSide;
  }

  async compress({ imageData }: { imageData: File }): Promise<File> {
    const [{ default: compressImage }, { default: ownCopy }] = await Promise.all([
      import('browser-image-compression'),
      import('browser-image-compression/dist/browser-image-compression.js?url'),
    ]);
    return compressImage(imageData, {
      maxSizeMB: this.maxFileSize,
      maxWidthOrHeight: this.maxHeight,
      useWebWorker: true,
      // Left to itself, the worker would run a script from a public server.
      libURL: new URL(ownCopy, location.href).href,
    });
  }

  fileTooLarge = (bytes: number): boolean => bytes / BYTES_IN_MB > this.maxFileSize;
}

export const lumoraImageValidator = new ImageValidator(1, 1024);

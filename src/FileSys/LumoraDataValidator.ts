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

/** How much smaller the next try is, along each side. */
const smaller = 0.8;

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

  /** In the file's own format. What stays too large as a file gets smaller until it fits. */
  async compress({ imageData }: { imageData: File }): Promise<Blob> {
    const { draw } = await import('../ProjectMedia/pictures');
    const picture = await createImageBitmap(imageData);
    let [width, height] = [this.maxWidth, this.maxHeight];
    let file: Blob | null;
    do {
      const { canvas } = draw(picture, { width, height });
      file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, imageData.type));
      if (!file) throw new Error('the browser cannot write the picture');
      [width, height] = [canvas.width * smaller, canvas.height * smaller];
    } while (this.fileTooLarge(file.size));
    picture.close();
    return file;
  }

  fileTooLarge = (bytes: number): boolean => bytes / BYTES_IN_MB > this.maxFileSize;
}

export const lumoraImageValidator = new ImageValidator(1, 1024);

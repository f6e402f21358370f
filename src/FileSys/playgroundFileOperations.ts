/** Pictures and mazes that people bring into a playground, and take out of it. */
import { MODALCONTROL } from '../controls/dialogs';
import { asDataUrl } from '../helpers';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import { downloadFile } from '../share';
import type { TextKey } from '../textKeys';
import { chooseFile } from './FileSystem/chooseFile';
import { ErrorFSUserCanceledOperation } from './FileSystem/errors';
import { isValidMaze, lumoraImageValidator } from './LumoraDataValidator';

const log = getLogger('playgroundFileOperations');
const mazeExtension = 'lumoramaze';

/** Answers undefined when no file is chosen, or after telling the user that the file cannot be used. */
async function openFile<T>(
  extensions: string[],
  read: (file: File) => Promise<T>,
  complaint: TextKey,
): Promise<T | undefined> {
  try {
    return await read(await chooseFile(extensions));
  } catch (error) {
    if (error instanceof ErrorFSUserCanceledOperation) return undefined;
    log.warn('the chosen file cannot be used', error);
    MODALCONTROL.alert(i18n.t(complaint));
    return undefined;
  }
}

/** Answers the picture as a data address, small enough for a project file. */
export const openLumoraImageFile = (): Promise<string | undefined> =>
  openFile(
    ['png', 'jpg', 'jpeg', 'webp'],
    async (file) => asDataUrl(await lumoraImageValidator.compress({ imageData: file })),
    'project.pictureUnusable',
  );

export const openMazeDataFile = (): Promise<string | undefined> =>
  openFile(
    [mazeExtension],
    async (file) => {
      const { mazeData } = Object(JSON.parse(await file.text()));
      if (typeof mazeData !== 'string' || !isValidMaze(mazeData)) throw new Error('The file holds no maze.');
      return mazeData;
    },
    'project.mazeUnusable',
  );

/** `data` is the picture as a data address. */
export async function downloadImageFileFromWorld(fileName: string, data: string): Promise<void> {
  if (!data.startsWith('data:image/')) throw new TypeError('The playground sent no picture.');
  downloadFile(`${fileName}.png`, await (await fetch(data)).blob(), 'image/png');
}

export async function downloadMazeDataFileFromWorld(mazeData: string): Promise<void> {
  downloadFile(`Maze.${mazeExtension}`, JSON.stringify({ mazeData }), 'application/json');
}

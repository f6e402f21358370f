/** What the File menu offers again, newest first: work that was left in the browser, and the files that were used last. */
import { within } from '@pelmora/basics';
import { DEFAULTPROJECTNAME } from '../globals';
import { getExtensionFromURI, getNameFromURI } from '../helpers';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import { createStore } from '../store';
import { fileHandleDB } from './FileHandleDB';
import type { FileReference, FileUse } from './FileSystem/FileReference';
import { getInterface } from './FileSystem/FileSystem';
import { lastProject } from './LastProject';
import { recentProjects } from './RecentProjects';

const log = getLogger('recentList');

interface RecentFile {
  /** The file's name. It has no extension unless another file has the same name. */
  name: string;
  /** A path or URI, or a file reference with a handle. */
  file: string | FileReference;
  use?: FileUse | undefined;
  place?: undefined;
}

interface LeftProject {
  /** The project's name, and when it was last changed: most have no name of their own. */
  name: string;
  file?: undefined;
  use?: FileUse;
  /** Where the browser keeps it. */
  place: string;
}

export type RecentProject = RecentFile | LeftProject;

export const recentListStore = createStore<{ projects: readonly RecentProject[] }>({ projects: [] });

function describeTime(time: number): string {
  const date = new Date(time);
  const isToday = date.toDateString() === new Date().toDateString();
  const day = isToday ? {} : ({ day: 'numeric', month: 'short' } as const);
  return date.toLocaleString(i18n.language, { ...day, hour: 'numeric', minute: '2-digit' });
}

/** Many children have a "My Project". When a file was used last tells them apart. */
export const nameWithTime = ({ name, use }: Pick<RecentFile, 'name' | 'use'>): string =>
  use?.time ? i18n.t('project.used', { name, time: describeTime(use.time) }) : name;

const readLeftWork = async (): Promise<LeftProject[]> =>
  (await lastProject.findLeftWork()).map(({ place, name, time }) => ({
    place,
    use: { visit: '', time },
    name: i18n.t('project.left', { name: name || i18n.t(DEFAULTPROJECTNAME), time: describeTime(time) }),
  }));

/** On a slow network the file system is still on its way, and what others have left needs none. In milliseconds. */
const longestWait = 500;

async function readFiles(): Promise<RecentFile[]> {
  const fileSystem = await within(longestWait, getInterface(), () => undefined);
  if (recentProjects.hasRecentProjects) {
    return Promise.all(
      recentProjects.getRecentFiles().map(async (file) => ({
        // A host that cannot name a file may still open it, or say that it is gone.
        name: (await fileSystem?.nameOfFile(file).catch(() => undefined)) ?? getNameFromURI(file),
        file,
        use: recentProjects.useOf(file),
      })),
    );
  }
  if (!fileSystem?.savesToFileReference) return [];
  // Other product lines may have been used from the same address.
  const extensions = fileSystem.getOpenProjectExtensions();
  return (await fileHandleDB.getRecentProjects())
    .filter(({ fileRef }) => extensions.includes(fileRef.fileExtension))
    .map(({ fileRef: file, lastOpened: time }) => ({
      name: file.name,
      file,
      use: { visit: '', time, ...file.use },
    }));
}

const extensionOf = ({ file }: RecentFile) =>
  typeof file === 'string' ? getExtensionFromURI(file) : file.fileExtension;

/** A project of blocks and the text that was made of it often have the same name. */
export function tellApart(projects: readonly RecentFile[]): RecentFile[] {
  return projects.map((project) => {
    const { name } = project;
    const extension = extensionOf(project);
    const isAlone = projects.every((other) => other.name !== name || extensionOf(other) === extension);
    return isAlone || !extension ? project : { ...project, name: `${name}.${extension}` };
  });
}

export async function refreshRecentList(): Promise<void> {
  const left = await readLeftWork();
  // The file system may still be on its way.
  const files = await readFiles().catch((error: unknown) => {
    log.warn('the recent files cannot be listed', error);
    return [];
  });
  const named = tellApart(files).map((file) => ({ ...file, name: nameWithTime(file) }));
  const timeOf = ({ use }: RecentProject) => use?.time ?? 0;
  recentListStore.set({ projects: [...left, ...named].sort((a, b) => timeOf(b) - timeOf(a)) });
}

/** Takes out a project whose file is gone. */
export async function dropRecentProject({ file }: RecentProject): Promise<void> {
  if (typeof file === 'string') recentProjects.removeRecentFile(file);
  else if (file) await fileHandleDB.removeRecentProject(file);
  await refreshRecentList();
}

/** The recent projects as the File menu shows them, whether the host knows files by path or by handle. */
import { getExtensionFromURI, getNameFromURI } from '../helpers';
import { createStore } from '../store';
import { fileHandleDB } from './FileHandleDB';
import type { FileReference } from './FileSystem/FileReference';
import { getInterface } from './FileSystem/FileSystem';
import { recentProjects } from './RecentProjects';

export interface RecentProject {
  /** The file's name, without its extension where no other has that name. */
  name: string;
  /** A path or URI, or a file reference with a handle. */
  file: string | FileReference;
}

export const recentListStore = createStore<{ projects: readonly RecentProject[] }>({ projects: [] });

async function readList(): Promise<RecentProject[]> {
  const fileSystem = await getInterface();
  if (recentProjects.hasRecentProjects) {
    return Promise.all(
      recentProjects.getRecentFiles().map(async (file) => ({
        // A host that cannot name a file may still open it, or say that it is gone.
        name: (await fileSystem?.nameOfFile(file).catch(() => undefined)) ?? getNameFromURI(file),
        file,
      })),
    );
  }
  if (!fileSystem?.savesToFileReference) return [];
  // Other product lines may have been used from the same address.
  const extensions = fileSystem.getOpenProjectExtensions();
  return (await fileHandleDB.getRecentProjects())
    .filter(({ fileRef }) => extensions.includes(fileRef.fileExtension))
    .map(({ fileRef }) => ({ name: fileRef.name, file: fileRef }));
}

/** A project of blocks and the text that was made of it often have the same name. */
export function tellApart(projects: readonly RecentProject[]): RecentProject[] {
  return projects.map((project) => {
    const { name, file } = project;
    const extension = typeof file === 'string' ? getExtensionFromURI(file) : file.fileExtension;
    const isOnly = projects.every((other) => other === project || other.name !== name);
    return isOnly || !extension ? project : { name: `${name}.${extension}`, file };
  });
}

export async function refreshRecentList(): Promise<void> {
  recentListStore.set({ projects: tellApart(await readList()) });
}

/** Takes out a project whose file is gone. */
export async function dropRecentProject({ file }: RecentProject): Promise<void> {
  if (typeof file === 'string') recentProjects.removeRecentFile(file);
  else await fileHandleDB.removeRecentProject(file);
  await refreshRecentList();
}

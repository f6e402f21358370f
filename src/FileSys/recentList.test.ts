// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { recentProjects } from './RecentProjects';
import { recentListStore, refreshRecentList, tellApart } from './recentList';

vi.mock('./FileSystem/FileSystem', () => ({ getInterface: async () => undefined }));

test('recent projects of the same name are told apart by the kind of their files', () => {
  const python = {
    name: 'Crane',
    pathData: null,
    fileExtension: 'keldapython',
    hasWritePermission: true,
    hasFolderWritePermissions: false,
  };
  const files = ['/robots/Crane.keldablocks', '/robots/Maze.keldablocks', python, 'content://documents/7'];
  const projects = files.map((file) => ({ name: String(file).includes('Maze') ? 'Maze' : 'Crane', file }));
  expect(tellApart(projects).map(({ name }) => name)).toEqual([
    'Crane.keldablocks',
    'Maze',
    'Crane.keldapython',
    'Crane',
  ]);
});

test('the file of yesterday is not below everything that others have left before', async () => {
  Object.assign(recentProjects, { hasRecentProjects: true });
  const uses = { '/Maze.dibbitblocks': 3, '/Crane.dibbitblocks': 1, '/of an older program.dibbitblocks': 0 };
  for (const [path, time] of Object.entries(uses).reverse())
    recentProjects.updateRecentFiles(path, time ? { visit: '', time } : undefined);
  for (const time of [2, 4]) {
    localStorage.setItem(`LastProjectData${time}`, 'theirs');
    localStorage.setItem(`LastProjectNote${time}`, JSON.stringify({ name: `Left ${time}`, time }));
  }
  await refreshRecentList();
  expect(recentListStore.get().projects.map(({ file, place }) => file ?? place)).toEqual([
    '4',
    '/Maze.dibbitblocks',
    '2',
    '/Crane.dibbitblocks',
    '/of an older program.dibbitblocks',
  ]);
});

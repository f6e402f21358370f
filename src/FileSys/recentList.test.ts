import { expect, test } from 'vitest';
import { tellApart } from './recentList';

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

/*
 * Checks the words that describeFailure finds for two kinds of trouble: a file with the wrong
 * ending, whose advice depends on the robot line, and a file that the browser will not let the
 * program write.
 */
import { expect, test, vi } from 'vitest';
import { switchLine } from '../../tests/switchLine';
import type { LineId } from '../lines/types';

test.each<[LineId, extension: string, says: string]>([
  ['torra', 'py', 'choose “New text project”'],
  ['kelda', 'CPP', 'choose “New text project”'],
  ['flenn', 'py', 'choose “New text project”'],
  // It would find no place for them.
  ['flenn', 'cpp', 'not a project for your robot'],
  ['dibbit', 'py', 'not a project for your robot'],
  ['torra', 'pdf', 'not a project for your robot'],
])('%s: whoever opens a file that ends in “.%s” hears what to do', async (line, extension, says) => {
  vi.unstubAllEnvs();
  switchLine(line);
  // Loaded only after the line is switched, because the answer depends on currentLine. The error
  // class comes from an import made after the switch as well, since instanceof needs the very same
  // class.
  const { describeFailure } = await import('./failures');
  const { ErrorFSWrongExtension } = await import('./FileSystem/errors');
  // The task must be open: for save, a wrong extension answers with lostExtension instead of a
  // message.
  expect(describeFailure(new ErrorFSWrongExtension(extension), 'open')).toEqual({
    message: expect.stringContaining(says),
  });
});

test('a file that may only be read is not blamed on the disk', async () => {
  const { describeFailure } = await import('./failures');
  const { FileSystemAccess } = await import('./FileSystem/FileSystemAccess');
  const createWritable = async () => {
    throw new DOMException('Cannot write to a read-only file.', 'NoModificationAllowedError');
  };
  const handle = {
    kind: 'file',
    name: 'Maze.dibbitblocks',
    createWritable,
  } as unknown as FileSystemFileHandle;
  // Turns the rejection into a value, so that the real error made by FileSystemAccess goes into
  // describeFailure.
  const failure = await new FileSystemAccess()
    .writeFileData(handle, new Uint8Array())
    .catch((error) => error);
  // The exact match also rules out an errorCode, which a save refused as denied or blocked would
  // carry.
  expect(describeFailure(failure, 'save')).toEqual({ message: expect.stringContaining('can only be read') });
});

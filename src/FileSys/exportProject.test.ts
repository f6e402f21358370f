// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { shareTextPort } from '../controls/console';
import { MODALCONTROL } from '../controls/dialogs';
import { type HostFiles, hostFilesPort } from '../controls/hostFiles';
import { i18n } from '../i18n';
import { MissingFileError } from '../lateFiles';
import type { TextKey } from '../textKeys';
import { exportProject } from './exportProject';

/**
 * Vitest moves vi.mock above the imports, so the object its factory uses must be hoisted too. The
 * tests swap its read function in place, and exportProject sees the change because it holds the
 * same object.
 */
const project = vi.hoisted(() => ({
  mode: 'Text',
  projectName: 'Maze',
  getShareFileExtension: () => '.py',
  getShareFileContentString: async () => '',
}));
vi.mock('./ProjectManager', () => ({ projectManager: { currentProject: project } }));

const works = async () => 'drive()';
const fails = () => Promise.reject(new Error('no'));

// A port stays connected, so the browser's rows come first.
test.each<[TextKey, () => Promise<string>, (() => Promise<unknown>) | undefined]>([
  ['Download Started', works, undefined],
  ['Share Download Failed', fails, undefined],
  ['Success!', works, works],
  ['Share Failed', fails, works],
  ['Upload Failed', works, fails],
])('an export ends in "%s"', async (heading, read, shareSheet) => {
  // jsdom does not implement createObjectURL.
  URL.createObjectURL = () => '#';
  project.getShareFileContentString = read;
  if (shareSheet) {
    // A connected port alone makes exportProject share instead of download. The empty object is
    // enough, since a text project never reaches sharePDF.
    hostFilesPort.connect({} as HostFiles);
    // Awaiting shareSheet lets its rejection through. By then the content has been read, so the
    // failure is told as an upload that failed.
    shareTextPort.connect({ shareText: async () => void (await shareSheet()) });
  }
  await exportProject();
  expect(MODALCONTROL.store.get().dialog?.title).toBe(i18n.t(heading));
});

test('a part of the program that is missing is not taken for a fault of the device', async () => {
  vi.stubGlobal('fetch', () => Promise.reject(new TypeError('offline')));
  // Sharing and downloading both hand their errors to tell, which looks at the class first, so
  // this result does not depend on the port left connected above.
  project.getShareFileContentString = () => Promise.reject(new MissingFileError('PdfExport.js'));
  await exportProject();
  expect(MODALCONTROL.store.get().dialog?.message).toBe(i18n.t('panel.missing'));
});

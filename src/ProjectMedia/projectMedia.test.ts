// @vitest-environment jsdom
import { beforeAll, expect, test, vi } from 'vitest';
import { projectMediaPort } from '../controls/projectMedia';
import { readProjectFile, writeArchive } from '../FileSys/ProjectData/projectFile';
import { bytesToBase64 } from '../helpers';
import { posterize, reduceToPalette } from './colors';
import { imagePathToArrayBuffer } from './pictures';
import { allDisplayNames, connectProjectMedia, projectSlotSystems } from './projectSlots';

vi.mock('../FileSys/ProjectManager', () => ({ projectManager: { keepMedia() {} } }));

// Filling a slot makes an object address and emptying it revokes one, so both functions must exist
// before a test touches the slots. Connecting is what gives the port its functions.
beforeAll(() => {
  Object.assign(URL, { createObjectURL: () => 'blob:', revokeObjectURL() {} });
  connectProjectMedia();
});

const slots = projectSlotSystems.flatMap((system) => system.slots);
const none = new Uint8Array();

test.each([
  ['bytes', (archive: ArrayBuffer) => archive],
  ['base64 text, as some hosts keep it', bytesToBase64],
])('all twenty slots, and the name of an empty one, come back from %s', async (_, stored) => {
  // Index 13 is sound4: it has no bytes but, being odd, the name NAME_13, so it must come back for
  // its name alone. The other slots are filled with 128 to 147, one value each, so that two
  // swapped slots would show.
  const port = await projectMediaPort.ready();
  const media = slots.map((slot, index) => ({
    slot,
    data: slot === 'sound4' ? none : new Uint8Array(2000).fill(index + 128),
    userDefinedName: index % 2 ? `NAME_${index}` : undefined,
  }));
  await port.replaceSlots(media);
  const archive = await writeArchive('{}', '1.0.0', await port.getFilledSlots());
  // Emptied in between, so that what is found at the end can only come from the archive.
  await port.replaceSlots([]);
  expect(await port.getFilledSlots()).toEqual([]);
  await port.replaceSlots((await readProjectFile(stored(archive), () => {})).media);
  const plain = (list: { data: Uint8Array }[]) => list.map((each) => ({ ...each, data: each.data.join() }));
  expect(plain(await port.getFilledSlots())).toEqual(plain(media));
});

test('names from a file become Python names, each unlike every other', async () => {
  // RED is refused as a constant of the library. SOUND1 is still the default name of a slot that
  // this list leaves alone, so it gets a number, while IMAGE1 is free because image1 is now
  // MY_CAT.
  const stored = ['MY-CAT', 'my cat', 'x\nimport os', '7', 'RED', 'SOUND1', 'IMAGE1'];
  await projectMediaPort.current?.replaceSlots(
    stored.map((userDefinedName, index) => ({ slot: `image${index + 1}`, data: none, userDefinedName })),
  );
  expect(allDisplayNames().slice(0, 7).join(' ')).toBe(
    'MY_CAT MY_CAT_2 X_IMPORT_OS _7 RED_2 SOUND1_2 IMAGE1',
  );
});

test('a palette has at most 256 colours and keeps what is see-through, also when that is everything', async () => {
  const raster = Uint8ClampedArray.from({ length: 8000 }, (_, at) => (at * at * 7 + (at >> 3)) % 251);
  const alphas = (pixels: Uint8ClampedArray) => pixels.filter((_, at) => at % 4 === 3);
  // The keys of the alphas are the numbers of the pixels, 0 to 1999, and each pixel starts at four
  // times its number.
  const colors = () =>
    new Set([...alphas(raster).keys()].map((at) => raster.subarray(at * 4, at * 4 + 3).join()));
  const before = alphas(raster);
  expect(colors().size).toBeGreaterThan(256);
  await reduceToPalette(raster);
  expect(colors().size).toBeLessThanOrEqual(256);
  expect(alphas(raster)).toEqual(before);

  // Without a visible pixel the palette is empty and each colour stays itself. Then the step of 32
  // sends 15 to 0, 16 to 32 and 240 to 256, which the raster caps at 255.
  const unseen = Uint8ClampedArray.of(15, 16, 240, 0);
  await reduceToPalette(unseen);
  posterize(unseen, 32);
  expect([...unseen]).toEqual([0, 32, 255, 0]);
});

test.each([
  ['RIFF....WEBPVP8 ', 'Image is WEBP'],
  ['<html>', 'neither PNG nor JPEG'],
])('%s is refused as a picture', async (content, reason) => {
  // A source given as text is fetched, so the content arrives as the answer to that request.
  vi.stubGlobal('fetch', async () => new Response(content));
  await expect(imagePathToArrayBuffer('picture')).rejects.toThrow(reason);
  vi.unstubAllGlobals();
});

/*
 * Checks reading and writing of project files by passing content through readProjectFile as text,
 * bytes and base64. Valid content must give back the same text and media, while the rest must fail
 * with the right error: a version refusal, damage, no project at all, or an archive over its
 * limits.
 */
import { zipSync } from 'fflate';
import { expect, test } from 'vitest';
import { bytesToBase64 } from '../../helpers';
import { readProjectFile, writeArchive } from './projectFile';

const anyVersion = () => {};
const encode = (text: string) => new TextEncoder().encode(text);
const media = [
  { slot: 'image3', data: Uint8Array.of(1, 2, 3), userDefinedName: 'CAT' },
  { slot: 'sound10', data: Uint8Array.of(4) },
];

test('both forms are read, as bytes and as base64 text, letters of all scripts included', async () => {
  const text = '{"name":"Größe 机器人"}';
  const archive = await writeArchive(text, '4.60.0', media);
  // The byte order mark must be gone from the text that is read, with or without base64 around it.
  const plain = encode(`\uFEFF${text}`).buffer as ArrayBuffer;
  for (const content of [text, plain, bytesToBase64(plain)]) {
    expect(await readProjectFile(content, anyVersion)).toEqual({ text, media: [] });
  }
  for (const content of [archive, bytesToBase64(archive)]) {
    expect(await readProjectFile(content, anyVersion)).toEqual({ text, media });
  }
});

test('an archive of a newer program is refused before its project is read', async () => {
  // Without a project.json, reading on would end in NoProjectError, so the RangeError shows that
  // the version check came first.
  const archive = zipSync({ 'metadata.json': encode('{"minVersion":"9.0.0"}') }).slice()
    .buffer as ArrayBuffer;
  const refuse = (version: string) => {
    throw new RangeError(version);
  };
  await expect(readProjectFile(archive, refuse)).rejects.toThrow(new RangeError('9.0.0'));
});

test('a damaged project is told apart from another file, in whatever form a host delivers it', async () => {
  const archive = await writeArchive('{}', '4.60.0', media);
  const photo = Uint8Array.of(0xff, 0xd8, 0xff, 0xe0, 0, 16, 74, 70).buffer;
  const other = zipSync({ 'readme.txt': encode('hello') }).slice().buffer as ArrayBuffer;
  // NoProjectError extends DamagedProjectError, so only the name tells them apart.
  const errorOf = (content: string | ArrayBuffer) =>
    readProjectFile(content, anyVersion).catch((error: Error) => error.name);
  // The cut keeps the zip signature but loses the directory at the archive's end.
  expect(await errorOf(archive.slice(0, 90))).toBe('DamagedProjectError');
  for (const content of [photo, bytesToBase64(photo), new TextDecoder().decode(photo), other]) {
    expect(await errorOf(content)).toBe('NoProjectError');
  }
});

// Unwanted names count towards the 200 entries; two pictures of 40 MiB pass 64 MiB only together.
test.each([
  ['entries', Object.fromEntries(Array.from({ length: 2000 }, (_, index) => [`${index}`, encode('')]))],
  ['bytes', { 'media/image1.png': new Uint8Array(40 << 20), 'media/image2.png': new Uint8Array(40 << 20) }],
])('an archive with far too many %s is refused', async (_, entries) => {
  const archive = zipSync({ 'project.json': encode('{}'), ...entries }, { level: 0 }).buffer as ArrayBuffer;
  await expect(readProjectFile(archive, anyVersion)).rejects.toThrow('holds too much');
});

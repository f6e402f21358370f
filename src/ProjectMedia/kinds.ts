/** What the slots on a camera robot and those in a drone's project have in common. */
export type MediaKind = 'image' | 'sound';

export const SLOT_NUMBERS = [1, 2, 3, 4, 5, 6, 7, 8, 9, 10];

const formats = {
  image: { extension: 'png', type: 'image/png' },
  sound: { extension: 'mp3', type: 'audio/mpeg' },
};

export const fileNameOf = (kind: MediaKind, number: number): string =>
  `${kind}${number}.${formats[kind].extension}`;

/** An address at which the page can show or play the bytes. The caller revokes it. */
export const addressOf = (kind: MediaKind, data: Uint8Array): string =>
  URL.createObjectURL(new Blob([data.slice()], { type: formats[kind].type }));

/** The pictures and sounds that come with the program. `tools/cameraRobotMedia.mjs` makes them. */
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import type { MediaKind } from '../../ProjectMedia/kinds';
import type { TextKey } from '../../textKeys';

/**
 * Zero to nine, then ten. The prefix puts ten last in an order by name, where a plain `Number
 * 10.mp3` would come before `Number 2.mp3`.
 */
const numberSounds = [
  ...Array.from({ length: 10 }, (_, number) => `Number ${number}.mp3`),
  'Z_Number 10.mp3',
];

const folders = {
  image: 'static/img/sarvik_image_selector/',
  sound: 'static/sounds/sarvik_sound_selector/',
};

/**
 * `builtIn` does not sort, so what is written here is the order in which people see the files.
 */
const files = {
  image: [
    ...['1_Ball', '2_Blue barrel', '3_Orange barrel', '4_Robot'],
    ...[0, 1, 2, 3, 4].map((id) => `AprilTag ${id}`),
  ].map((name) => `${name}.png`),
  sound: ['Alarm.mp3', 'Boing.mp3', 'Chime.mp3', 'Fanfare.mp3', 'Laser.wav', ...numberSounds],
};

/**
 * The keys are what `nameOf` leaves of a file name. One without an entry, such as `AprilTag 0`, is
 * shown as it is.
 */
const nameKeys: Record<string, TextKey> = {
  Ball: 'vision.thing.sports_ball',
  'Blue barrel': 'vision.thing.blue_barrel',
  'Orange barrel': 'vision.thing.orange_barrel',
  Robot: 'vision.thing.robot',
  Alarm: 'media.library.alarm',
  Boing: 'media.library.boing',
  Chime: 'media.library.chime',
  Fanfare: 'media.library.fanfare',
  Laser: 'media.library.laser',
};

/** What stands before an underscore only gives a file its place. */
function nameOf(file: string): string {
  // The `g` flag lets one call cut both ends: `Z_Number 10.mp3` becomes `Number 10`, and `2_Blue
  // barrel.png` becomes `Blue barrel`.
  const name = file.replace(/^\w_|\.\w+$/g, '');
  const [, number] = /^Number (\d+)$/.exec(name) ?? [];
  // The match is a string, so `0` counts as true here and `Number 0` gets its translated name as
  // well.
  if (number) return i18n.t('media.library.number', { number });
  const key = nameKeys[name];
  return key ? i18n.t(key) : name;
}

/** In the order of the files' names. */
export function builtIn(kind: MediaKind): { name: string; address: string }[] {
  const offered =
    currentLine.ownMedia?.sounds === 'numbers'
      ? files[kind].filter((file) => numberSounds.includes(file))
      : files[kind];
  // Only the file's part is encoded, since the slashes of the folder must stay: `Number 3.mp3`
  // ends the address as `Number%203.mp3`.
  return offered.map((file) => ({
    name: nameOf(file),
    address: folders[kind] + encodeURIComponent(file),
  }));
}

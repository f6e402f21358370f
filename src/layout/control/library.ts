/** The pictures and sounds that come with the program. `tools/cameraRobotMedia.mjs` makes them. */
import type { MediaKind } from '../../ProjectMedia/kinds';
import { targetIsFlenn } from '../../targetPlatform';

const numberSounds = [
  ...Array.from({ length: 10 }, (_, number) => `Number ${number}.mp3`),
  'Z_Number 10.mp3',
];

const folders = {
  image: 'static/img/sarvik_image_selector/',
  sound: 'static/sounds/sarvik_sound_selector/',
};

const files = {
  image: [
    ...['1_Ball', '2_Blue barrel', '3_Orange barrel', '4_Robot'],
    ...[0, 1, 2, 3, 4].map((id) => `AprilTag ${id}`),
  ].map((name) => `${name}.png`),
  sound: ['Alarm.mp3', 'Boing.mp3', 'Chime.mp3', 'Fanfare.mp3', 'Laser.wav', ...numberSounds],
};

/** In name order. What stands before an underscore only gives a file its place. */
export function builtIn(kind: MediaKind): { name: string; address: string }[] {
  const offered = targetIsFlenn ? files[kind].filter((file) => numberSounds.includes(file)) : files[kind];
  return offered.map((file) => ({
    name: file.replace(/^\w_|\.\w+$/g, ''),
    address: folders[kind] + encodeURIComponent(file),
  }));
}

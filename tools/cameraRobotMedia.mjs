/**
 * Draws and synthesises what Sarvik and Flenn bring along: the pictures in their drop-downs, and the pictures and sounds
 * that the pickers offer. `node tools/cameraRobotMedia.mjs`.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { chromium } from '@playwright/test';
import { createMp3Encoder } from 'wasm-media-encoders';
import { ball, barrel, face, faces, sarvik, tag } from './examples/cameraRobotPictures.mjs';
import { box, disc, ink, line } from './examples/pictures.mjs';
import { drawing } from './glyphs.mjs';
import { ensureChromium, root } from './prepare.mjs';

/**
 * Takes a path under the static folder and creates its folders first, since writeFileSync fails
 * where they are missing. The pattern cuts off what follows the last slash. Content may be text or
 * bytes.
 */
function write(path, content) {
  const file = `${root}webapp/public/static/${path}`;
  mkdirSync(file.replace(/[^/]+$/, ''), { recursive: true });
  writeFileSync(file, content);
}

/**
 * The viewBox alone sets the units and no width or height is given, so a picture grows to the size
 * of whatever shows it.
 */
const svg = (side, ...shapes) =>
  `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 ${side} ${side}">${shapes.join('')}</svg>\n`;

/**
 * The place in the list decides the shape: below 2 the head is hollow, above 0 there is a stem,
 * and from 3 on there are flags. A sixteenth has index 4, so slice(0, 2) gives two flags, at
 * heights 4 and 10. A whole note has no stem and sits nearer the middle.
 */
function note(length, color) {
  const index = ['whole', 'half', 'quarter', 'eighth', 'sixteenth'].indexOf(length);
  const [x, y] = index === 0 ? [16, 17] : [13, 24];
  return svg(
    32,
    `<ellipse cx="${x}" cy="${y}" rx="5" ry="3.6" transform="rotate(-20 ${x} ${y})" fill="${index < 2 ? 'none' : color}" stroke="${color}" stroke-width="2"/>`,
    index > 0 ? line('M17.8 23V4', color, 2) : '',
    ...[4, 10].slice(0, Math.max(0, index - 2)).map((top) => line(`M17.8 ${top}q1 4 6 6`, color, 2.4)),
  );
}

/** The robot from above, its front at the top. The lights count from the front left around the back. */
const lights = (lit, color) =>
  svg(
    32,
    line('M13 17l3-4 3 4', color, 2),
    ...[-30, -90, -150, 150, 90, 30].map((degrees, index) => {
      // Degrees run clockwise from straight up, because y is 16 minus the cosine part. The first
      // light, at -30, lands at x 10.5 and y 6.5, which is the front left.
      const [x, y] = [Math.sin, (angle) => -Math.cos(angle)].map((f) =>
        (16 + 11 * f((degrees * Math.PI) / 180)).toFixed(1),
      );
      return lit(index) ? disc(x, y, 4.4, color) : `<g opacity=".55">${disc(x, y, 1.7, color)}</g>`;
    }),
  );

function writeGlyphs() {
  // The file names need both pairs: the suffix marks the notes, the theme word the lights. White
  // belongs to the default set, black to the other.
  for (const [suffix, theme, color] of [
    ['', 'default', '#ffffff'],
    ['_DARK', 'hc', '#000000'],
  ]) {
    for (const length of ['whole', 'half', 'quarter', 'eighth', 'sixteenth'])
      write(`img/ui_imgs/block_notes/note_${length}${suffix}.svg`, note(length, color));
    for (const [place, name] of ['01', '02', '03', '04', '05', '06', 'all'].entries()) {
      // Place counts from 0, so '01' lights the light at index 0. For 'all' the place is 6, which
      // no light has, hence the test of the name.
      const isLit = (index) => name === 'all' || index === place;
      write(`img/ui_imgs/led_images/sarvik-leds-${theme}-${name}.svg`, lights(isLit, color));
    }
  }
  const plug =
    'M9 8V2.5h6V8M11 5h.01M13 5h.01M7.5 8h9v6.5a2.5 2.5 0 0 1-2.5 2.5h-4a2.5 2.5 0 0 1-2.5-2.5ZM12 17v4.5';
  write('img/ui_imgs/usb-plug.svg', drawing(plug, ink, 1.3));
}

async function writePictures() {
  const browser = await chromium.launch({ executablePath: ensureChromium() });
  const page = await browser.newPage();
  // Turns a picture into a PNG of side by side pixels. All calls share one page, so each must be
  // awaited before the next changes its size and content. What the picture leaves unpainted stays
  // transparent.
  async function photograph(path, side, picture) {
    await page.setViewportSize({ width: side, height: side });
    await page.setContent(`<style>body { margin: 0 } svg { display: block }</style>${picture}`);
    write(`img/${path}.png`, await page.screenshot({ omitBackground: true }));
  }
  const onGround = (color, shape) => svg(240, box(0, 0, 240, 240, 0, color), shape);
  // The keys become the file names, without their ending.
  const library = {
    '1_Ball': onGround('#dcf3ee', ball(120, 120, 78)),
    '2_Blue barrel': onGround('#dfe9fc', barrel(120, 120, '#2457c5', 2.6)),
    '3_Orange barrel': onGround('#fdeccb', barrel(120, 120, '#ee7d1e', 2.6)),
    '4_Robot': onGround('#f2e6fb', sarvik(120, 120, 'happy', 2)),
    ...Object.fromEntries(
      [0, 1, 2, 3, 4].map((id) => [`AprilTag ${id}`, onGround('#ffffff', tag(120, 120, id, 20))]),
    ),
  };
  for (const [name, picture] of Object.entries(library))
    await photograph(`sarvik_image_selector/${name}`, 240, picture);
  for (const mood of Object.keys(faces))
    await photograph(`ui_imgs/transparent_emoji_images/${mood}`, 128, svg(50, face(25, 25, mood, 1)));
  await browser.close();
}

/**
 * Samples per second. The tones, the WAV header and the MP3 encoder must agree on it, or sounds
 * would play at the wrong pitch and length.
 */
const RATE = 22_050;

/** So many seconds at a pitch, in hertz, that may change from 0 to 1. It fades, so that nothing clicks. */
function tone(seconds, pitch) {
  // The phase is summed from sample to sample instead of being worked out from the time, so a
  // pitch that changes bends the wave without a jump.
  let phase = 0;
  return Array.from({ length: Math.round(seconds * RATE) }, (_, at) => {
    const part = at / (seconds * RATE);
    phase += (2 * Math.PI * (typeof pitch === 'number' ? pitch : pitch(part))) / RATE;
    // The sound rises over 200 samples, about 9 ms, and falls with the cube of the time: halfway
    // it still has 0.875 of its strength. With the overtone the sum stays below 0.45 * 1.25 =
    // 0.5625, within the -1 to 1 that both encoders take.
    return 0.45 * Math.min(1, at / 200) * (1 - part ** 3) * (Math.sin(phase) + 0.25 * Math.sin(2 * phase));
  });
}

/**
 * Pitches in hertz. The ten entries also number the files from 0 to 9 below, and counting(3) plays
 * the first three for 0.22 seconds each.
 */
const scale = [262, 294, 330, 349, 392, 440, 494, 523, 587, 659];
/** A number is as many steps up the scale; none is one low hum. */
const counting = (number) =>
  number === 0 ? tone(0.4, 131) : scale.slice(0, number).flatMap((pitch) => tone(0.22, pitch));

/**
 * Each entry holds finished samples, made as the module loads. The ending of the name picks the
 * encoding in writeSounds.
 */
const sounds = {
  'Boing.mp3': tone(0.7, (part) => 160 + 200 * part + 40 * Math.sin(part * 50)),
  'Chime.mp3': [...tone(0.35, 880), ...tone(0.7, 698)],
  'Fanfare.mp3': [...[392, 523, 659].flatMap((pitch) => tone(0.16, pitch)), ...tone(0.7, 784)],
  'Laser.wav': tone(0.3, (part) => 1800 - 1500 * part),
  'Alarm.mp3': tone(2, (part) => 750 + 200 * Math.sin(part * 6 * Math.PI)),
  ...Object.fromEntries(scale.map((_, number) => [`Number ${number}.mp3`, counting(number)])),
  'Z_Number 10.mp3': counting(10),
};

/**
 * Puts the 44 bytes of a WAV header before 16-bit samples. The first size counts all that follows
 * it: the 6615 samples of the laser make 13230 bytes, so it says 13266.
 */
function wav(samples) {
  const data = Buffer.from(Int16Array.from(samples, (sample) => sample * 32_767).buffer);
  const numbers = (...list) => Buffer.from(Uint32Array.from(list).buffer);
  // Each number packs two 16-bit fields, the lower half first in the file: format 1 (plain
  // samples) with one channel, then 2 bytes per sample with 16 bits.
  const [plainMono, sixteenBits] = [0x1_0001, 0x10_0002];
  return Buffer.concat([
    ...[Buffer.from('RIFF'), numbers(36 + data.length), Buffer.from('WAVEfmt ')],
    ...[numbers(16, plainMono, RATE, RATE * 2, sixteenBits), Buffer.from('data'), numbers(data.length), data],
  ]);
}

async function writeSounds() {
  const encoder = await createMp3Encoder();
  function mp3(samples) {
    // One encoder serves all sounds, so it is configured anew for each. The encoded part is a view
    // of the encoder's own memory, and slice copies it before finalize writes there again.
    encoder.configure({ sampleRate: RATE, channels: 1, bitrate: 32 });
    return Buffer.concat([encoder.encode([Float32Array.from(samples)]).slice(), encoder.finalize()]);
  }
  for (const [name, samples] of Object.entries(sounds))
    write(`sounds/sarvik_sound_selector/${name}`, name.endsWith('.wav') ? wav(samples) : mp3(samples));
}

writeGlyphs();
// These two can run side by side, as they share no state and write into different folders.
await Promise.all([writePictures(), writeSounds()]);

/** The pictures of the construction kit's examples. */
import { amber, blue, box, disc, framed, green, ink, line, paper, red, trail, words } from './pictures.mjs';

/**
 * The positions are relative to the middle of the robot, so the pegs turn and scale with it inside
 * its group. Joining with an empty string keeps commas out of the markup.
 */
const pegs = [-14, 0, 14].map((x) => disc(x, 14, 3, '#9aa7bd')).join('');

/** Trundle from above; it looks up at 0 degrees. */
const trundle = (x, y, { turn = 0, size = 1, light = '#9aa7bd' } = {}) =>
  `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${size})">
${box(-39, -22, 13, 40, 5, ink)}${box(26, -22, 13, 40, 5, ink)}${box(-12, -40, 24, 12, 4, ink)}
<rect x="-27" y="-30" width="54" height="58" rx="7" fill="${paper}" stroke="${ink}" stroke-width="4"/>
${box(-18, -21, 36, 24, 5, blue)}${disc(0, -9, 7, paper)}${disc(0, -9, 5, light)}${pegs}
</g>`;

/**
 * The small grey circle must come second, because SVG paints later shapes over earlier ones; it
 * makes the middle of the disk look open.
 */
const disk = (x, y, color) => `${disc(x, y, 15, color)}${disc(x, y, 6, '#dfe4ec')}`;

/**
 * Each key is an example's `picture` with `pello-` in front, so renaming one side means renaming
 * the other. The first item of each list picks the ground and the rest are painted in order, which
 * is why the trails come before Trundle. The arm is one path drawn twice, 14 wide in ink and 6
 * wide in amber, which leaves an outline of 4 on either side.
 */
export const pelloPictures = framed({
  'pello-square': [
    'drivetrain',
    trail('M110 45H220V155H110Z'),
    line('M158 35L170 45L158 55M172 145L160 155L172 165', blue, 5),
    trundle(110, 108, { size: 0.9 }),
  ],
  'pello-compass': [
    'drivetrain',
    trail('M160 48V152M92 100H228'),
    ...[
      words(160, 34, '0°', 22),
      words(262, 108, '90°', 22),
      words(163, 184, '180°', 22),
      words(54, 108, '270°', 22),
    ],
    trundle(160, 102, { size: 0.85 }),
  ],
  'pello-fetch': ['sensing', trail('M128 100H226'), disk(256, 100, red), trundle(76, 100, { turn: 90 })],
  'pello-press': [
    'looks',
    line('M60 72H96M44 100H96M60 128H96', blue, 5),
    trundle(160, 100, { turn: 90, size: 1.3, light: green }),
    line('M240 84L258 100L240 116M262 84L280 100L262 116', green, 6),
  ],
  'pello-colors': [
    'sensing',
    box(120, 18, 40, 30, 7, green),
    trail('M140 100V82Q140 68 156 68H236'),
    line('M232 58L244 68L232 78', blue, 5),
    trundle(140, 148, { size: 0.9 }),
  ],
  'pello-blink': [
    'events',
    trail('M40 112H280'),
    line('M164 54V34M128 62L116 46M200 62L212 46', green, 6),
    trundle(160, 112, { turn: 90, size: 1.1, light: green }),
  ],
  'pello-spiral': [
    'variables',
    trail('M166 112V88H130V136H202V52H94V100'),
    trundle(94, 138, { turn: 180, size: 0.75 }),
  ],
  'pello-arm': [
    'myblocks',
    line('M40 172H280', ink, 5),
    box(66, 140, 76, 30, 7, blue),
    line('M104 140L126 56L222 70V92', ink, 14),
    line('M104 140L126 56L222 70', amber, 6),
    disc(126, 56, 11, blue),
    box(206, 92, 32, 14, 4, ink),
    box(198, 108, 48, 11, 5, red),
    trail('M222 132V160'),
  ],
});

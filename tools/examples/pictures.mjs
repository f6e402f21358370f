/** The pictures of the example projects: the floor robot seen from above, and what it does. */

export const ink = '#1b2a41';
/**
 * Also the default colour of `trail`, so a change here recolours each dotted path that names no
 * colour.
 */
export const blue = '#2457c5';
export const green = '#1f9d4d';
export const red = '#d64545';
export const amber = '#f0a830';
/**
 * Fills the robots' bodies, which hides a trail that runs beneath them.
 */
export const paper = '#ffffff';

/** A calm ground for each kind of example. */
const grounds = {
  drivetrain: '#dfe9fc',
  looks: '#f2e6fb',
  events: '#fdeccb',
  sensing: '#dcf3ee',
  variables: '#fde3df',
  myblocks: '#e4f2d8',
};

/**
 * Returns attributes and not an element, so that a `path` and an `ellipse` can both use it.
 * Without `fill="none"` SVG would fill the area of an open path with black.
 */
const stroke = (color, width) =>
  `fill="none" stroke="${color}" stroke-width="${width}" stroke-linecap="round" stroke-linejoin="round"`;
/**
 * `path` is SVG path data and goes in as it is. Several strokes can share one call by starting
 * each with `M`.
 */
export const line = (path, color = ink, width = 4) => `<path d="${path}" ${stroke(color, width)}/>`;
/**
 * The round caps turn the dashes into dots. A dash of 1 gains 2.5 at both ends from the width of
 * 5, so each dot is 6 long; the pattern repeats every 13, which leaves 7 clear between dots.
 */
export const trail = (path, color = blue) =>
  `<path d="${path}" ${stroke(color, 5)} stroke-dasharray="1 12"/>`;
/**
 * Placed by its centre, whereas `box` is placed by its top left corner.
 */
export const disc = (x, y, radius, fill) => `<circle cx="${x}" cy="${y}" r="${radius}" fill="${fill}"/>`;
/**
 * To centre a box on a point, subtract half its size: the blue plate of `wheeledRobot` is 30 wide
 * and starts at -15. A radius of 0 gives the square corners that `framed` needs for the ground.
 */
export const box = (x, y, width, height, radius, fill) =>
  `<rect x="${x}" y="${y}" width="${width}" height="${height}" rx="${radius}" fill="${fill}"/>`;
/**
 * `x` is the middle of the text and `y` its baseline, so the letters stand above `y`. The text
 * isn't escaped, so it must not hold `<` or `&`.
 */
export const words = (x, y, text, size = 30, fill = ink) =>
  `<text x="${x}" y="${y}" font-family="Nunito Sans, Segoe UI, sans-serif" font-size="${size}" font-weight="800" text-anchor="middle" fill="${fill}">${text}</text>`;
/**
 * `size` is the distance from the centre to an outer tip, before the stroke adds its half width.
 */
const star = (x, y, size, fill) => {
  // Five tips and five notches take turns, 36 degrees apart, which makes ten points for one full
  // turn.
  const points = Array.from({ length: 10 }, (_, index) => {
    // Even indexes are tips and odd ones notches. With a size of 13 the notches lie 13 × 0.45 =
    // 5.85 from the centre.
    const reach = index % 2 ? size * 0.45 : size;
    // Subtracting a quarter turn puts the first tip straight up, because y grows downwards in SVG.
    const angle = (index * Math.PI) / 5 - Math.PI / 2;
    // For `star(210, 54, 13, amber)` the first point is 210.0,41.0 and the second 213.4,49.3. One
    // decimal keeps the text short and free of long floating-point tails.
    return `${(x + reach * Math.cos(angle)).toFixed(1)},${(y + reach * Math.sin(angle)).toFixed(1)}`;
  });
  // The stroke has the colour of the fill and round joins, which blunts the tips.
  return `<polygon points="${points.join(' ')}" fill="${fill}" stroke="${fill}" stroke-width="3" stroke-linejoin="round"/>`;
};
/**
 * A round head, then one path for the stem and the flag. `note(60, 92, red)` draws the path from
 * 65,92 up to 65,68, across to 77,73 and down to 77,80.
 */
const note = (x, y, color) =>
  `${disc(x, y, 6, color)}${line(`M${x + 5} ${y}V${y - 24}L${x + 17} ${y - 19}V${y - 12}`, color, 4)}`;

/** Looks up at 0 degrees. Its mood is the mouth, its light sits on the back. */
export const robot = (
  x,
  y,
  { turn = 0, size = 1, light = green, mouth = 'M-9 4Q0 13 9 4' } = {},
) => `<g transform="translate(${x} ${y}) rotate(${turn}) scale(${size})">
${box(-35, -16, 12, 34, 6, ink)}${box(23, -16, 12, 34, 6, ink)}
<rect x="-28" y="-31" width="56" height="62" rx="20" fill="${paper}" stroke="${ink}" stroke-width="4"/>
${box(-9, -34, 18, 9, 4, blue)}${disc(-10, -9, 4.5, ink)}${disc(10, -9, 4.5, ink)}${line(mouth, ink, 3.5)}${disc(0, 20, 4.5, light)}
</g>`;

/** The controllers' robot, seen the same way. */
export const wheeledRobot = (x, y, turn = 0, front = '') =>
  `<g transform="translate(${x} ${y}) rotate(${turn})">${front}${box(-36, -20, 12, 42, 5, ink)}${box(24, -20, 12, 42, 5, ink)}
<rect x="-25" y="-28" width="50" height="56" rx="6" fill="${paper}" stroke="${ink}" stroke-width="4"/>${box(-15, -16, 30, 22, 4, blue)}${disc(0, 17, 4, green)}</g>`;

/**
 * Each list starts with a key of `grounds`; another word there would write `undefined` as the
 * fill. Shapes are painted in order on a canvas 320 wide and 200 high, so what belongs on top
 * comes last: the centre of the flower covers the points where its six petals meet, each turned 60
 * degrees further. In `list` the boxes are 52 wide and start 62 apart, at 40, 102, 164 and 226,
 * which leaves gaps of 10.
 */
const scenes = {
  square: [
    'drivetrain',
    trail('M110 50H210V150H110Z'),
    line('M152 40L164 50L152 60', blue, 5),
    line('M168 140L156 150L168 160', blue, 5),
    robot(110, 104),
  ],
  maze: [
    'drivetrain',
    line('M50 30H270V170H50V76M50 76H118M118 30V44M118 112V170M186 30V122M186 122H228M228 76H270', ink, 7),
    trail(
      'M84 112V108Q84 94 98 94H138Q152 94 152 108V134Q152 147 166 147H236Q250 147 250 134V112Q250 98 236 98H220Q207 98 207 84V78',
    ),
    star(210, 54, 13, amber),
    robot(84, 138, { size: 0.62 }),
  ],
  dance: [
    'looks',
    line('M104 78A62 62 0 0 1 216 78M216 78L219 60M216 78L199 72', blue, 5),
    line('M216 132A62 62 0 0 1 104 132M104 132L101 150M104 132L121 138', blue, 5),
    note(60, 92, red),
    note(252, 84, green),
    note(70, 158, amber),
    note(240, 160, blue),
    robot(160, 105, { turn: 14, light: red, mouth: 'M-10 3Q0 17 10 3Z' }),
  ],
  trafficLight: [
    'sensing',
    box(212, 26, 46, 112, 16, ink),
    disc(235, 48, 13, red),
    disc(235, 82, 13, '#5b4a22'),
    disc(235, 116, 13, green),
    box(231, 138, 8, 36, 2, ink),
    box(172, 62, 8, 92, 3, paper),
    trail('M44 108H84'),
    robot(126, 108, { turn: 90, light: red }),
  ],
  crash: [
    'events',
    box(216, 52, 48, 30, 5, red),
    box(216, 86, 48, 30, 5, red),
    box(216, 120, 48, 30, 5, red),
    line('M198 64L188 52M204 100H190M198 138L188 150', amber, 6),
    line('M96 148C70 148 62 126 62 104C62 84 74 66 96 62M96 62L84 52M96 62L86 74', blue, 5),
    robot(146, 101, { turn: 90, light: red, mouth: 'M-5 6A5 5 0 1 0 5 6A5 5 0 1 0 -5 6' }),
  ],
  counter: [
    'variables',
    `<ellipse cx="118" cy="108" rx="66" ry="50" ${stroke(blue, 5)} stroke-dasharray="1 12"/>`,
    robot(118, 58, { turn: 90 }),
    box(212, 58, 74, 84, 16, paper),
    words(249, 118, '3', 54, blue),
  ],
  flower: [
    'myblocks',
    ...[0, 60, 120, 180, 240, 300].map(
      (angle) =>
        `<path d="M108 100L86 48H130Z" transform="rotate(${angle} 108 100)" fill="${paper}" stroke="${green}" stroke-width="4" stroke-linejoin="round"/>`,
    ),
    disc(108, 100, 9, amber),
    robot(236, 100),
    trail('M170 100H192', green),
  ],
  list: [
    'variables',
    ...['1', '2', '3', '4'].map(
      (number, index) =>
        box(40 + index * 62, 28, 52, 62, 12, paper) + words(66 + index * 62, 46, number, 14, '#566377'),
    ),
    line('M66 80V56M56 65L66 55L76 65', blue, 5),
    line('M116 68H142M132 58L142 68L132 78', blue, 5),
    line('M190 80V56M180 65L190 55L200 65', blue, 5),
    line('M264 68H240M250 58L240 68L250 78', blue, 5),
    robot(160, 142),
  ],
  broadcast: [
    'events',
    line('M122 82Q136 100 122 118M138 68Q160 100 138 132', amber, 6),
    robot(80, 100, { light: amber }),
    box(180, 44, 98, 32, 10, blue),
    box(180, 84, 76, 26, 8, '#7f9fe0'),
    box(180, 118, 98, 32, 10, green),
    line('M196 60H234M196 134H246', paper, 5),
  ],
  oracle: [
    'events',
    `<path d="M212 48H268Q282 48 282 62V98Q282 112 268 112H232L214 128V112H212Q198 112 198 98V62Q198 48 212 48Z" fill="${paper}"/>`,
    words(240, 95, '?', 44, blue),
    robot(70, 118, { size: 0.9 }),
    robot(142, 118, { size: 0.9, light: blue, mouth: 'M-9 9Q0 0 9 9' }),
  ],
  timer: [
    'sensing',
    box(218, 30, 20, 14, 4, ink),
    `<circle cx="228" cy="102" r="52" fill="${paper}" stroke="${ink}" stroke-width="6"/>`,
    line('M228 62V68M228 136V142M188 102H194M262 102H268', '#566377', 4),
    line('M228 102V74M228 102L248 114', red, 6),
    trail('M36 102H62'),
    robot(112, 102, { turn: 90 }),
  ],
  start: [
    'drivetrain',
    box(168, 42, 110, 34, 10, amber),
    box(168, 80, 110, 34, 10, blue),
    box(168, 118, 110, 34, 10, green),
    line('M184 59H228M184 97H244M184 135H220', paper, 5),
    trail('M126 98H152'),
    robot(84, 98),
  ],
};

/** Each scene, a kind of ground and its shapes, as the text of a picture file. */
export const framed = (scenes) =>
  Object.fromEntries(
    Object.entries(scenes).map(([name, [kind, ...shapes]]) => [
      name,
      `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 320 200">
${box(0, 0, 320, 200, 0, grounds[kind])}
${shapes.join('\n')}
</svg>
`,
    ]),
  );

/**
 * Runs when the module loads, so it has to stand below `scenes`, `framed` and the shape helpers,
 * which are constants and can't be used before their definition.
 */
export const pictures = framed(scenes);

/** The camera robot and the drone, the things that they play with, and the pictures of their examples. */
import { amber, blue, box, disc, framed, green, ink, line, paper, red, trail, words } from './pictures.mjs';

/**
 * Shapes are drawn round the origin. The scale acts first and the move after it, so x and y stay
 * in picture units whatever the size is. Line widths inside the group grow with it. The join turns
 * null and undefined into nothing, which lets callers leave out a shape.
 */
const at = (x, y, size, ...shapes) =>
  `<g transform="translate(${x} ${y}) scale(${size})">${shapes.join('')}</g>`;
const filled = (path, fill) => `<path d="${path}" fill="${fill}"/>`;
const stroke = (path) => line(path, ink, 2.6);
/**
 * Calls `draw` once for the left eye and once for the right, 8.5 either side of the middle, and
 * joins the two texts.
 */
const both = (draw) => draw(-8.5) + draw(8.5);

const eyes = both((x) => disc(x, -5, 3, ink));
const smile = stroke('M-10 6Q0 17 10 6');
/**
 * A half disc: flat along y 5, with an arc of radius 11 that bulges down to y 16.
 */
const laugh = filled('M-11 5H11A11 11 0 0 1-11 5Z', ink);

/**
 * The keys are the moods that `face` and `sarvik` accept. Shapes later in a sum cover earlier
 * ones: the pupils of `surprised` must follow the white discs, and the tongue of `silly` comes
 * before the mouth line, which then hides its upper edge.
 */
export const faces = {
  happy: eyes + smile,
  sad: eyes + stroke('M-9 13Q0 4 9 13') + filled('M12 0q5 7 0 8q-5-1 0-8Z', blue),
  silly:
    disc(-8.5, -5, 3, ink) +
    stroke('M12-8l-6 3l6 3') +
    box(-1, 9, 9, 10, 4.5, red) +
    stroke('M-10 6Q0 13 10 6'),
  angry: eyes + stroke('M-14-13l9 4M14-13l-9 4M-8 12Q0 7 8 12'),
  excited: both((x) => stroke(`M${x - 4}-4l4-5l4 5`)) + laugh,
  surprised: both((x) => disc(x, -6, 5, paper) + disc(x, -6, 2.6, ink)) + disc(0, 10, 5, ink),
  sleepy: both((x) => stroke(`M${x - 4}-4q4 4 8 0`)) + disc(0, 11, 3, ink),
  loving: both((x) => filled(`M${x} 1l-6-7a3.3 3.3 0 0 1 6-3.5a3.3 3.3 0 0 1 6 3.5Z`, red)) + smile,
};

/**
 * The head has radius 24 before scaling. A mood that `faces` does not have gives an empty head,
 * since the join in `at` drops undefined.
 */
export const face = (x, y, mood, size) =>
  at(x, y, size, disc(0, 0, 24, mood === 'angry' ? '#ff9a5c' : '#ffd23f'), faces[mood]);

/**
 * An omitted mood becomes happy, while null leaves the face out. The face has radius 24 inside a
 * black disc of 28, so a gaze beyond 4 either way pushes it over the edge. The lights sit 33 from
 * the centre on the white ring between 28 and 38. Colours repeat when there are fewer than six:
 * one colour paints all the lights, six give each its own.
 */
export const sarvik = (x, y, mood = 'happy', size = 1, colors = [green], gaze = 0) =>
  at(
    x,
    y,
    size,
    ...[
      disc(0, 0, 42, ink),
      disc(0, 0, 38, paper),
      disc(0, 0, 28, ink),
      mood && face(gaze, 0, mood, 1),
      box(-13, -48, 26, 10, 4, blue),
    ],
    ...[30, 90, 150, 210, 270, 330].map(
      (degrees, index) =>
        `<g transform="rotate(${degrees})">${disc(0, -33, 3.4, colors[index % colors.length])}</g>`,
    ),
  );

/**
 * The legs and rotors come first, so that the body covers the lines where they meet it.
 */
const drone = (x, y, size = 1) =>
  at(
    x,
    y,
    size,
    line('M-38-14V-4H38V-14M-12 10L-19 22M12 10L19 22', ink, 5),
    line('M-56-17H-20M20-17H56', blue, 5),
    ...[box(-22, -14, 44, 27, 12, ink), box(-18, -10, 36, 19, 9, paper), disc(0, 0, 5.5, blue)],
  );

/**
 * Drawn for a radius of 20 and scaled from there: a radius of 19 gives the factor 0.95. The five
 * seams start at the corners of the pentagon, for example 7.6, -2.5, so the two paths must change
 * together.
 */
export const ball = (x, y, radius) =>
  at(
    x,
    y,
    radius / 20,
    ...[disc(0, 0, 21, ink), disc(0, 0, 19.5, paper), filled('M0-8l7.6 5.5l-2.9 9h-9.4l-2.9-9Z', ink)],
    line('M0-8V-19.5M7.6-2.5L18.5-6M4.7 6.5L11.5 15.8M-4.7 6.5L-11.5 15.8M-7.6-2.5L-18.5-6', ink, 1.5),
  );

export const barrel = (x, y, color, size = 1) =>
  at(x, y, size, box(-20, -28, 40, 56, 9, color), line('M-18-12H18M-18 12H18', paper, 3));

/** Six by six cells in a black frame. The patterns are the first five of the tag family 36h11. */
export function tag(x, y, id, cell) {
  // The patterns are 36 bits long and have to be BigInts, because the bit operators cut ordinary
  // numbers to 32 bits. Only ids 0 to 4 exist; another id makes the shift below throw.
  const bits = [0xd5d628584n, 0xd97f18b49n, 0xdd280910en, 0xe479e9c98n, 0xebcbca822n][id];
  // The highest bit is the top left cell, and the rest follow row by row. Index 7 reads bit 28 and
  // lands in the second column of the second row, at -2, -2. Only set bits draw a white cell.
  const cells = Array.from({ length: 36 }, (_, index) =>
    (bits >> BigInt(35 - index)) & 1n ? box((index % 6) - 3, Math.floor(index / 6) - 3, 1, 1, 0, paper) : '',
  );
  // One unit is one cell, so the scale is the cell's size. The black square is 8 cells wide and
  // leaves a border of one cell round the pattern: a cell of 8 makes a tag of 64. It must come
  // before the white cells, or it would hide them.
  return at(
    x,
    y,
    cell,
    '<g shape-rendering="crispEdges">',
    box(-4, -4, 8, 8, 0, '#000000'),
    ...cells,
    '</g>',
  );
}

const ground = line('M30 176H290', ink, 5);
/**
 * The pad is centred on x and ends at y 175, where it rests on the line of `ground`.
 */
const pad = (x) => box(x - 30, 167, 60, 8, 4, amber);
/**
 * Three arcs that bulge to the right, each 14 further on and 20 taller than the last, all centred
 * on y.
 */
const waves = (x, y) =>
  line(`M${x} ${y - 12}q10 12 0 24M${x + 14} ${y - 22}q18 22 0 44M${x + 28} ${y - 32}q26 32 0 64`, blue, 5);
const handheld = (x, y) =>
  at(
    x,
    y,
    1,
    box(-56, -28, 112, 56, 20, ink),
    box(-20, -17, 40, 34, 4, '#dfe9fc'),
    disc(-38, 0, 9, paper),
    disc(38, 0, 9, paper),
  );

/**
 * Each key is the line's name, a dash and the picture name of an example in cameraRobots.mjs, so a
 * rename has to happen in both. Shapes are painted in the order of the list: what stands later
 * covers what stands before it.
 */
export const sarvikPictures = framed({
  'sarvik-square': ['drivetrain', trail('M110 140V44H226V150H130'), sarvik(110, 142, 'happy', 0.85)],
  'sarvik-moods': [
    'looks',
    face(58, 100, 'sad', 1.3),
    sarvik(160, 104, 'excited', 1.25),
    face(262, 100, 'silly', 1.3),
  ],
  'sarvik-lights': [
    'looks',
    sarvik(160, 106, 'surprised', 1.7, [red, amber, green, blue, '#a93fc7', '#18b5c9']),
  ],
  'sarvik-tune': ['events', sarvik(125, 104, 'loving', 1.2), waves(196, 104)],
  'sarvik-kick': [
    'sensing',
    sarvik(70, 104),
    trail('M122 104H166'),
    ball(194, 104, 19),
    line('M256 48H290V160H256', ink, 6),
  ],
  'sarvik-count': [
    'variables',
    sarvik(70, 112),
    barrel(165, 124, '#ee7d1e'),
    barrel(218, 124, '#ee7d1e'),
    barrel(271, 124, '#ee7d1e'),
    words(218, 70, '3', 40),
  ],
  'sarvik-drive': ['drivetrain', handheld(90, 132), trail('M104 86Q130 40 180 62'), sarvik(236, 90)],
  'sarvik-report': [
    'myblocks',
    sarvik(76, 104),
    box(146, 48, 146, 108, 10, ink),
    words(219, 94, 'Sarvik', 26, paper),
    words(219, 132, '87 %', 26, '#7fe3a1'),
  ],
  'sarvik-message': [
    'events',
    sarvik(66, 108),
    box(132, 76, 56, 40, 6, paper),
    line('M136 81L160 100L184 81', blue),
    trail('M128 136H196'),
    sarvik(254, 108, 'excited'),
  ],
  'sarvik-crash': [
    'sensing',
    trail('M40 104H130'),
    sarvik(186, 104, 'surprised'),
    box(236, 34, 22, 138, 5, red),
  ],
});

/**
 * The keys follow the same rule as those of `sarvikPictures`. In `flenn-tag` the white board must
 * precede the tag that lies on it, and the pole starts at 126, the board's lower edge.
 */
export const flennPictures = framed({
  'flenn-hop': ['drivetrain', ground, pad(160), trail('M160 152V100'), drone(160, 64)],
  'flenn-square': ['drivetrain', ground, trail('M70 130L120 70H270L220 130Z'), drone(120, 66, 0.85)],
  'flenn-stairs': ['myblocks', ground, pad(66), trail('M66 152V126H126V92H186V58H210'), drone(244, 52, 0.8)],
  'flenn-photo': [
    'looks',
    ground,
    drone(110, 60),
    line('M110 90L70 166M110 90L150 166', amber, 3),
    box(196, 78, 84, 66, 6, paper),
    filled('M204 136l24-32l16 18l10-10l18 24Z', green),
    disc(260, 94, 6, amber),
  ],
  'flenn-wall': ['sensing', ground, drone(96, 88), waves(176, 88), box(250, 34, 22, 140, 5, red)],
  'flenn-tag': [
    'sensing',
    ground,
    drone(86, 84),
    trail('M150 88H196'),
    box(206, 50, 76, 76, 5, paper),
    tag(244, 88, 1, 8),
    line('M244 126V174'),
  ],
  'flenn-payload': [
    'events',
    ground,
    pad(250),
    drone(120, 66),
    box(105, 82, 30, 26, 4, red),
    trail('M186 70Q250 70 250 150'),
  ],
  'flenn-pilot': ['variables', handheld(94, 146), trail('M104 100Q120 60 160 62'), drone(228, 66)],
});

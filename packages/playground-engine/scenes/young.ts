/** The scenes of the robots for the youngest. */
import type { Layout, RobotBody, Scene, Thing } from '../scene';
import { block, circle, colors, depot, fence, round, type Spots, square, together, words } from './parts';

const { red, green, blue, yellow, purple, orange } = colors;

/** One step of the Dibbit robot is one tile. */
const tile = 200;
/**
 * Counts tiles from the middle one: column -3 and row 2 give [-600, 400].
 */
const onTile = (column: number, row: number) => [column * tile, row * tile] as const;
/**
 * Seven tiles of 200 fill the floor of 1400, so this list and the scene's size must change
 * together.
 */
const tiles = [-3, -2, -1, 0, 1, 2, 3];
/**
 * The height follows the radius: 75 gives 240. Without a mass a tree stands fast.
 */
const tree = (spot: Spots[number], radius = 75) => round('tree', spot, radius, radius * 3.2, green);
/**
 * A side of 176 leaves 12 of the tile below visible all round.
 */
const colorTile = (column: number, row: number, color: string) => square(...onTile(column, row), 176, color);
const grid = { paint: 'grid', spacing: tile, color: '#00000022' } as const;

/**
 * The garden comes first and is thus the usual activity. Its checkerboard also works for negative
 * tiles, because a remainder of -1 counts as true just as 1 does. The coloured tiles follow the
 * board in the list. The picture is tied to the activity "custom" by name, so renaming that key
 * means changing both.
 */
export const VirtualDibbit: Scene = {
  name: 'VirtualDibbit',
  size: tile * 7,
  floor: '#fffdf6',
  backdrop: '#ffe9c4',
  edge: '#d9a85f',
  camera: 'overview',
  robot: { look: 'round', color: '#19b8a6', radius: 70, driveSpeed: 480, turnSpeed: 240 },
  playgroundId: 'dibbit',
  places: {
    middle: { x: 0, y: 0, heading: 0 },
    southWest: { x: -600, y: -600, heading: 0 },
    southEast: { x: 600, y: -600, heading: 0 },
  },
  picture: 'custom',
  paints: [],
  things: fence(tile * 7, '#f5d9a8'),
  activities: {
    garden: {
      paints: [
        ...tiles.flatMap((column) =>
          tiles.map((row) =>
            square(...onTile(column, row), tile, (column + row) % 2 ? '#d3ecc0' : '#c6e5b1'),
          ),
        ),
        colorTile(0, 2, red),
        colorTile(2, 2, blue),
        colorTile(-2, 0, green),
        colorTile(2, -2, yellow),
      ],
      things: [
        block('house', onTile(0, 3), [170, 150, 200], red),
        tree(onTile(-3, 3)),
        tree(onTile(-2, 2)),
        tree(onTile(3, 0)),
        round('ball', onTile(-1, -2), 55, 110, orange, { mass: 0.2 }),
      ],
    },
    tiles: { paints: [grid], things: [] },
    custom: { paints: [], things: [] },
  },
};

const kit: RobotBody = { look: 'kit', color: '#ffb627', radius: 85, driveSpeed: 560, turnSpeed: 240 };
/**
 * Being magnetic is what makes a thing count for the carry rules.
 */
const cargo = { mass: 0.1, isMagnetic: true };
const sample = (spot: Spots[number], color: string): Thing => round('crystal', spot, 45, 110, color, cargo);
const boulder = (spot: Spots[number], radius: number): Thing =>
  round('rock', spot, radius, radius * 1.2, '#a8786a');
/**
 * The wide circle comes first and the hollow second, so that a rim remains: a radius of 230 leaves
 * a hollow of about 193.
 */
const crater = (x: number, y: number, radius: number) => [
  circle(x, y, radius, '#e9c3a6'),
  circle(x, y, radius * 0.84, '#c99a80'),
];
/**
 * Both activities of PelloMars use these same objects.
 */
const samples = [sample([0, 400], blue), sample([600, -600], green), sample([-600, -600], red)];

/**
 * The scene's own layout holds nothing magnetic; what is to be carried comes with the activity.
 * The depot surrounds the usual start and takes any colour. In "boulders" the rock at the centre
 * blocks the straight way north from the lab to the blue sample.
 */
export const PelloMars: Scene = {
  name: 'PelloMars',
  size: 2000,
  floor: '#dfb092',
  backdrop: '#40345c',
  edge: '#96604a',
  camera: 'overview',
  robot: kit,
  playgroundId: 'pello_mars',
  places: { lab: { x: 0, y: -600, heading: 0 }, north: { x: 0, y: 800, heading: 180 } },
  rules: 'carry',
  ...together(
    {
      paints: [
        ...crater(-520, 420, 230),
        ...crater(560, 120, 160),
        ...crater(-250, -120, 90),
        ...crater(330, 700, 110),
        { paint: 'grid', spacing: 200, color: '#00000014' },
      ],
      things: [
        ...fence(2000, '#b98a74'),
        round('dome', [-780, 800], 150, 160, blue),
        round('mast', [820, 820], 50, 320, orange),
        boulder([-850, -150], 80),
        boulder([850, -200], 65),
      ],
    },
    depot(0, -600, 440, '#8b98b0', '#eef2f8'),
    { paints: [words(0, -890, 'engine.floor.lab', 90, '#5b3a2b')] },
  ),
  activities: {
    samples: { paints: [], things: samples },
    boulders: {
      paints: [],
      things: [...samples, sample([560, 500], purple), boulder([0, 0], 110), boulder([420, -250], 90)],
    },
  },
};

/**
 * The colour serves as the frame and as the one colour the zone takes. Each home lies beside the
 * house of its colour.
 */
const homes: [x: number, y: number, color: string][] = [
  [-600, 600, red],
  [600, 600, blue],
  [600, -200, green],
];
const parcel = (spot: Spots[number], color: string): Thing =>
  block('parcel', spot, [80, 80, 80], color, cargo);
const road = '#9aa3b2';
const litter: Spots = [
  [0, 200],
  [-600, 200],
  [400, -600],
];

/**
 * A parcel counts only in the home of its own colour, so the blue one from [-400, -600] has to go
 * to [600, 600].
 */
const delivery: Layout = together(
  ...homes.map(([x, y, color]) => depot(x, y, 260, color, '#fdfbf4', color)),
  { things: [parcel([0, -200], red), parcel([-400, -600], blue), parcel([400, -600], green)] },
);
/**
 * The purple frame sets no colour for the zone; passing one would shut out the orange balls.
 */
const tidyUp: Layout = together(depot(-600, -200, 340, purple, '#fdfbf4'), {
  things: litter.map((spot) => round('ball', spot, 42, 84, orange, cargo)),
});

/**
 * Zones come only with the activities. The dashes follow the roads in the list, and their
 * positions skip the crossings: the road at y = 200 covers 80 to 320, so there is no dash at 100
 * or 300.
 */
export const PelloVillage: Scene = {
  name: 'PelloVillage',
  size: 2000,
  floor: '#b7dca0',
  backdrop: '#d5ecfb',
  edge: '#8a6b4d',
  camera: 'overview',
  robot: kit,
  playgroundId: 'pello_village',
  places: { south: { x: 0, y: -600, heading: 0 }, north: { x: 0, y: 800, heading: 180 } },
  rules: 'carry',
  paints: [
    square(0, 0, 240, road, 2000),
    ...[-600, 200].map((y) => square(0, y, 2000, road, 240)),
    ...[-900, -300, -100, 500, 700, 900].map((y) => square(0, y, 14, '#ffffff', 90)),
    ...[-600, 200].flatMap((y) =>
      [-900, -700, -500, -300, 300, 500, 700, 900].map((x) => square(x, y, 90, '#ffffff', 14)),
    ),
  ],
  things: [
    ...fence(2000, '#f1e9d8', 55),
    block('house', [-600, 860], [260, 200, 260], red),
    block('house', [600, 860], [260, 200, 260], blue),
    block('house', [870, -200], [200, 260, 260], green),
    tree([-280, 820], 85),
    tree([290, 850]),
    tree([-880, -200], 85),
    tree([-800, -870], 60),
    tree([820, -870], 60),
  ],
  activities: { delivery, tidyUp },
};

/** The scenes of the plain robot and its kin. */
import type { Scene, Thing } from '../scene';
import {
  block,
  circle,
  colors,
  depot,
  fence,
  round,
  rover,
  type Spots,
  square,
  together,
  words,
} from './parts';

const { red, green, blue, yellow, white, stone, dark } = colors;
/**
 * Both scenes that start in the centre facing north take this object as it is; Stationfield copies
 * its entry and adds a second place.
 */
const middle = { middle: { x: 0, y: 0, heading: 0 } };

/**
 * Magnetic, so the carry rules count each disk as cargo; passable, so the robot can drive over it.
 */
const disk = (spot: Spots[number], color: string): Thing =>
  round('disk', spot, 55, 14, color, { mass: 0.1, isPassable: true, isMagnetic: true });

/**
 * The three boxes have a mass but are not magnetic, so they are obstacles that can shift and never
 * count towards the delivery. The depot names no colour and therefore takes a disk of any colour.
 */
export const OpenGrid: Scene = {
  name: 'OpenGrid',
  size: 2000,
  floor: '#f7f9fd',
  backdrop: '#cfe3fb',
  edge: '#8fa9cf',
  camera: 'overview',
  robot: rover,
  places: middle,
  rules: 'carry',
  ...together(
    { paints: [{ paint: 'grid', spacing: 200, color: '#bccae0', isNumbered: true }] },
    depot(0, 0, 300, '#b3bfd4', '#fff6d6'),
    {
      things: [
        ...fence(2000, '#e4ebf6'),
        disk([0, 800], blue),
        disk([-800, 0], red),
        disk([0, -800], green),
        block('box', [700, 700], [150, 150, 150], red, { mass: 0.5 }),
        block('box', [-700, 700], [150, 150, 150], green, { mass: 0.5 }),
        block('box', [700, -700], [150, 150, 150], blue, { mass: 0.5 }),
      ],
    },
  ),
};

/**
 * Without rules there is nothing to solve here. The fence is 50 high instead of the 71 or so that
 * its default would give.
 */
export const DrawfieldPlus: Scene = {
  name: 'DrawfieldPlus',
  size: 2000,
  floor: white,
  backdrop: '#f6e3cf',
  edge: '#b98d5f',
  camera: 'above',
  robot: { ...rover, color: colors.purple },
  places: middle,
  picture: true,
  paints: [],
  things: fence(2000, '#d9b894', 50),
};

/**
 * The pale square ends at 1000 from the centre, which is four grid steps of 250, and leaves a
 * green border of 250 up to the fence.
 */
export const BrickwindPlus: Scene = {
  name: 'BrickwindPlus',
  size: 2500,
  floor: '#c4e0b4',
  backdrop: '#d9eefb',
  edge: '#8a6b4d',
  camera: 'overview',
  robot: rover,
  places: middle,
  rules: 'maze',
  paints: [square(0, 0, 2000, '#f6efe0'), { paint: 'grid', spacing: 250, color: '#00000014' }],
  things: fence(2500, '#7fae76', 60),
};

/**
 * Clockwise from the north-west. The order matters where an index sets a size, as with the rocks
 * of Stationfield.
 */
const corners = (reach: number): Spots => [
  [-reach, reach],
  [reach, reach],
  [reach, -reach],
  [-reach, -reach],
];
const sides = (reach: number): Spots => [
  [0, reach],
  [reach, 0],
  [0, -reach],
  [-reach, 0],
];

/**
 * Everything that stands here has a mass, so all of it can be knocked about. A wall whose x is not
 * 0 stands east or west and runs north to south; the others run across. Each is 400 long, from
 * -200 to 200, and the corner towers begin at 300 - 80 = 220, which leaves a gap of 20.
 */
export const KeepsmashPlus: Scene = {
  name: 'KeepsmashPlus',
  size: 2600,
  isIsland: true,
  floor: red,
  backdrop: '#5fb9ec',
  edge: '#c9a26b',
  camera: 'overview',
  robot: { ...rover, color: colors.orange, radius: 95, driveSpeed: 900 },
  places: { south: { x: 0, y: -950, heading: 0 } },
  rules: 'keepsmash',
  paints: [circle(0, 0, 1190, '#b4dc9c'), circle(0, 0, 620, '#a6d28e'), square(0, 0, 760, '#e3dccb')],
  things: [
    round('tower', [0, 0], 110, 380, blue, { mass: 400 }),
    ...corners(300).map((spot) => round('tower', spot, 80, 250, '#8d6bd6', { mass: 200 })),
    ...sides(300).map((spot) =>
      block('wall', spot, spot[0] ? [70, 400, 130] : [400, 70, 130], stone, { mass: 100 }),
    ),
    ...corners(660).map((spot) => block('parcel', spot, [130, 130, 130], '#d9b382', { mass: 50 })),
  ],
};

/**
 * Feeds both the coloured circles on the floor and the masts, so that each mast stands on its own
 * colour.
 */
const stations: [Spots[number], string][] = [
  [[0, 900], red],
  [[900, 0], blue],
  [[-900, 0], green],
];

/**
 * The two dark strips cross in the middle and lead to the masts. The masts need the role
 * "station", by which the rules find them. The rocks grow with their index: 110, 125, 140 and 155.
 */
export const Stationfield: Scene = {
  name: 'Stationfield',
  size: 2400,
  floor: '#eef6fb',
  backdrop: '#b9d7ee',
  edge: '#8db4d6',
  camera: 'overview',
  robot: { ...rover, look: 'explorer', color: colors.orange, radius: 85 },
  playgroundId: 'hoc_2024',
  places: { ...middle, south: { x: 0, y: -900, heading: 0 } },
  rules: 'stations',
  paints: [
    ...corners(720).map(([x, y]) => circle(x, y, 330, '#dcecf8')),
    { paint: 'grid', spacing: 300, color: '#c5d9ea' },
    square(0, 0, 36, dark, 1800),
    square(0, 0, 1800, dark, 36),
    ...stations.map(([[x, y], color]) => circle(x, y, 190, color)),
    circle(0, -900, 150, yellow),
    words(0, -1120, 'engine.floor.camp', 90, '#4a5a74'),
  ],
  things: [
    ...fence(2400, '#d5e6f5'),
    ...stations.map(([spot, color]) => round('mast', spot, 70, 340, color, { role: 'station' })),
    ...corners(760).map((spot, index) => round('rock', spot, 110 + index * 15, 150, '#bcd9f0')),
    round('dome', [-380, -930], 150, 150, colors.orange),
  ],
};

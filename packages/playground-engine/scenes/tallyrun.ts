/** The Tallyrun seasons: one field, and for each season its own game elements. */
import type { Scene, Thing } from '../scene';
import { block, circle, colors, depot, fence, round, type Spots, square, together, words } from './parts';

const { red, blue, green, yellow, orange, purple } = colors;
const size = 3000;

type Element = (spot: Spots[number]) => Thing;
const mass = 0.2;
/**
 * Takes its arguments in three steps: the shape once for each kind, the role and colour in the
 * season's table, and the spot when the field is laid out.
 */
const roundElement =
  (look: Thing['look'], radius: number, height: number) =>
  (role: string, color: string): Element =>
  (spot) =>
    round(look, spot, radius, height, color, { mass, role });
const ball = roundElement('ball', 70, 140);
const ring = roundElement('ring', 80, 50);
const disk = roundElement('disk', 75, 30);
const pin = roundElement('pin', 55, 170);
const mobileGoal = roundElement('goal', 110, 280);
/**
 * A width above 120 makes a flat beam: 260 gives 260 by 70 by 60, while the default is a cube of
 * 120.
 */
const box =
  (role: string, color: string, width = 120): Element =>
  (spot) =>
    block('box', spot, [width, width > 120 ? 70 : 120, width > 120 ? 60 : 120], color, { mass, role });

/** The elements take their turns along these places. The first lies straight ahead of the usual start. */
const spots: Record<'rows' | 'diamond', Spots> = {
  rows: [
    [0, -500],
    [-500, -500],
    [500, -500],
    [-1000, 0],
    [1000, 0],
    [-500, 0],
    [500, 0],
    [-500, 500],
    [500, 500],
  ],
  diamond: [
    [0, -500],
    [-400, -250],
    [400, -250],
    [-800, 0],
    [800, 0],
    [-400, 300],
    [400, 300],
    [-1150, -600],
    [1150, -600],
  ],
};

/**
 * The elements repeat in this order over the nine spots, so listing one twice doubles its share:
 * HALVARD22 gets six rings and three goals. The last two characters of a name must be the year's
 * digits, since the competition is read from it.
 */
const seasons: [name: string, spots: keyof typeof spots, elements: Element[]][] = [
  ['HALVARD22', 'rows', [ring('RING', purple), mobileGoal('MOBILE_GOAL', yellow), ring('RING', purple)]],
  ['HALVARD23', 'diamond', [disk('DISK', yellow)]],
  ['HALVARD24', 'rows', [ball('BALL', green), ball('BALL', red), ball('BALL', blue)]],
  [
    'RENDAL25',
    'diamond',
    [ring('RED_RING', red), ring('BLUE_RING', blue), mobileGoal('MOBILE_GOAL', yellow)],
  ],
  ['RENDAL26', 'rows', [box('RED_BLOCK', red), box('BLUE_BLOCK', blue)]],
  ['MINSTER22', 'rows', [ball('BALL', yellow)]],
  ['MINSTER23', 'diamond', [disk('DISK', purple), disk('DISK', blue), disk('DISK', yellow)]],
  ['MINSTER24', 'rows', [box('BLOCK', green), box('BLOCK', purple), box('BLOCK', red)]],
  ['MINSTER25', 'diamond', [ball('BALL', orange), ball('BALL', yellow)]],
  [
    'MINSTER26',
    'rows',
    [pin('RED_PIN', red), pin('BLUE_PIN', blue), pin('ORANGE_PIN', orange), box('BEAM', '#8793a6', 260)],
  ],
];

/**
 * The first is the usual start, 650 south of the first element. Each place is also painted as a
 * square of 440.
 */
const places = {
  south: { x: 0, y: -1150, heading: 0 },
  southWest: { x: -1000, y: -1150, heading: 0 },
  southEast: { x: 1000, y: -1150, heading: 0 },
};
/**
 * Kept as a fixed pair so that it can be spread into the arguments of `circle`.
 */
const highGoal = [0, 1200] as const;

/**
 * Builds the whole scene from one row of the table. The name alone decides between the light and
 * the dark style and the robot's colour.
 */
function season([name, layout, elements]: (typeof seasons)[number]): Scene {
  const isYounger = name.startsWith('MINSTER');
  const [floor, line, ink] = isYounger
    ? ['#f1f4f9', '#c9d3e2', '#4a5a74']
    : ['#717b8c', '#626b7b', '#ffffff'];
  // "HALVARD22" gives the id "halvard22", the program "HALVARD" and the game year 2022. Neither
  // depot passes a colour for its zone; red and blue are only painted. The basket has no mass and
  // stands fast, unlike the elements around it. The floor goals reach from 650 to 1450 on each
  // axis, just inside the floor's edge at 1500.
  return {
    name,
    size,
    floor,
    backdrop: isYounger ? '#cfe0f7' : '#222c40',
    edge: isYounger ? '#7d93b8' : '#3d4860',
    camera: 'overview',
    robot: { look: 'lifter', color: isYounger ? blue : red, radius: 170, driveSpeed: 1100, turnSpeed: 260 },
    playgroundId: name.toLowerCase(),
    competition: { program: name.slice(0, -2), gameYear: 2000 + Number(name.slice(-2)) },
    places,
    rules: 'tallyrun',
    ...together(
      {
        paints: [
          { paint: 'grid', spacing: 500, color: line },
          square(0, 0, size, isYounger ? colors.dark : colors.white, 24),
          ...Object.values(places).map(({ x, y }) => square(x, y, 440, line)),
          circle(...highGoal, 250, yellow),
        ],
        things: [
          ...fence(size, isYounger ? '#aab9d2' : '#c6cedb'),
          round('basket', highGoal, 170, 280, yellow, { role: 'highGoal' }),
          ...spots[layout].map((spot, index) => elements[index % elements.length]!(spot)),
        ],
      },
      depot(-1050, 1050, 800, red, isYounger ? '#fbdcdc' : '#9b7580'),
      depot(1050, 1050, 800, blue, isYounger ? '#d8e5fb' : '#6f88b5'),
      {
        paints: [
          ...[-1050, 1050].map((x) => words(x, 1050, 'engine.floor.floorGoal', 240, ink)),
          words(0, 820, 'engine.floor.highGoal', 200, ink),
        ],
      },
    ),
  };
}

/**
 * The order of the seasons is kept.
 */
export const tallyrunScenes: Scene[] = seasons.map(season);

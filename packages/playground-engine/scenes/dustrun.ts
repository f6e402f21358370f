/*
 * Lays out one large field as plain data: lists of spots at the top, which the scene turns into
 * paints, things and zones. Roles such as "Minerals" and "Hazard" tie the pieces to the rules.
 * Where a list is varied, the index of a spot picks its size, so reordering the list changes the
 * look of the field.
 */
import type { Scene, Zone } from '../scene';
import { circle, colors, fence, round, type Spots, words } from './parts';

/**
 * Start place, zone, circles and caption all derive from this, so the base moves as a whole.
 */
const base = { x: 0, y: -1300, radius: 380 };
const hazards: Zone[] = [
  { role: 'Hazard', x: -1200, y: 350, radius: 330 },
  { role: 'Hazard', x: 1350, y: -450, radius: 280 },
];
const minerals: Spots = [
  [0, -500],
  [-600, -900],
  [650, -800],
  [300, 150],
  [-500, -100],
  [-1500, -700],
  [1100, 350],
  [-300, 900],
  [700, 1300],
  [-1400, 1400],
  [1600, -1400],
];
const rocks: Spots = [
  [-1150, -1400],
  [1000, -1550],
  [-750, 1100],
  [650, 700],
  [1700, 800],
  [-1750, -150],
  [100, 1650],
];
const enemies: Spots = [
  [1300, 1400],
  [-1100, 1600],
  [100, 1100],
];
/**
 * Only painted. The radii repeat as 330, 420, 510.
 */
const dunes: Spots = [
  [-900, -500],
  [900, 900],
  [-200, 1300],
  [1300, -1200],
  [200, -150],
  [-1450, 1000],
];

export const Dustrun: Scene = {
  name: 'Dustrun',
  size: 4000,
  floor: '#dcc3a0',
  backdrop: '#2f2b4f',
  edge: '#8d6f55',
  camera: 'overview',
  robot: { look: 'explorer', color: '#19b8a6', radius: 130, driveSpeed: 1000, turnSpeed: 300 },
  places: { base: { x: base.x, y: base.y, heading: 0 } },
  rules: 'dustrun',
  zones: [{ role: 'Base', ...base }, ...hazards],
  paints: [
    ...dunes.map(([x, y], index) => circle(x, y, 330 + (index % 3) * 90, index % 2 ? '#e4cdac' : '#d5b994')),
    circle(base.x, base.y, base.radius, colors.blue),
    circle(base.x, base.y, base.radius - 40, '#e6edf7'),
    words(base.x, base.y - 520, 'engine.floor.base', 170, '#5b4630'),
    ...hazards.flatMap((zone) => {
      // An outline may also be a rectangle, so the type asks for this check; both hazards are
      // circles and the 0 is not used. A radius of 330 gets an inner circle of 285.
      const radius = 'radius' in zone ? zone.radius : 0;
      return [circle(zone.x, zone.y, radius, '#6f9a2c'), circle(zone.x, zone.y, radius - 45, '#a4e034')];
    }),
  ],
  things: [
    ...fence(4000, '#a98a6d'),
    ...minerals.map((spot) =>
      round('crystal', spot, 70, 190, '#27c6f2', { mass: 1, isPassable: true, role: 'Minerals' }),
    ),
    ...rocks.map((spot, index) =>
      round('rock', spot, 140 + (index % 3) * 35, 230, '#94796a', { role: 'Obstacle' }),
    ),
    ...enemies.map((spot) => round('crawler', spot, 110, 160, '#d6409f', { mass: 2, role: 'Hostile' })),
    round('dome', [-620, -1700], 210, 220, colors.blue, { role: 'Obstacle' }),
  ],
};

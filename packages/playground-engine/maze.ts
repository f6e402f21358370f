/**
 * A maze is 17 rows of 17 signs, from the north-west corner. Where row and column are both odd lies a cell, where both are
 * even a post, and between them a wall or a gap. Signs after the 289th mean nothing here and are kept.
 */
import type { Layout, Paint, Point, Pose, Thing } from './scene';

export const mazeSide = 17;
const cellSize = 250;
/** From the middle of the maze to its outer walls. */
export const mazeReach = ((mazeSide - 1) / 4) * cellSize;

export const signs = {
  empty: '0',
  wall: '1',
  start: '2',
  red: '3',
  green: '4',
  blue: '5',
  post: '9',
} as const;

export const markColors: Record<string, string> = {
  [signs.start]: '#ffd84d',
  [signs.red]: '#e5484d',
  [signs.green]: '#35b558',
  [signs.blue]: '#3a7bea',
};

const drawnSigns: Record<string, string> = {
  ' ': signs.empty,
  '-': signs.wall,
  '|': signs.wall,
  S: signs.start,
  '+': signs.post,
};

/** What a maze playground shows for a project without a maze, and until another maze arrives. */
export const DefaultMaze = [
  '+-+-+-+-+-+-+-+ +',
  '|     |       | |',
  '+ +-+ + +-+-+ + +',
  '| |   |   |     |',
  '+ + +-+-+ +-+-+-+',
  '| |     |       |',
  '+ +-+-+ +-+-+-+ +',
  '|   | |   |     |',
  '+-+ + +-+ + +-+-+',
  '|   |   | | |   |',
  '+ +-+ + + + +-+ +',
  '|   | | |       |',
  '+-+ + + +-+-+-+ +',
  '|   | |     |   |',
  '+ +-+ +-+-+ + +-+',
  '|S|       |     |',
  '+-+-+-+-+-+-+-+-+',
]
  .join('')
  .replace(/./g, (sign) => drawnSigns[sign] ?? sign);

export const isMaze = (value: unknown): value is string =>
  typeof value === 'string' && /^[0-59]{289,295}$/.test(value);

export const rowOf = (index: number): number => Math.floor(index / mazeSide);
export const columnOf = (index: number): number => index % mazeSide;

export function placeKind(index: number): 'cell' | 'wall' | 'post' {
  const odd = (rowOf(index) % 2) + (columnOf(index) % 2);
  return odd === 2 ? 'cell' : odd === 1 ? 'wall' : 'post';
}

const pointOf = (index: number): Point => ({
  x: (columnOf(index) * cellSize) / 2 - mazeReach,
  y: mazeReach - (rowOf(index) * cellSize) / 2,
});

/** The maze with one sign changed. There is only one start. */
export function withSign(maze: string, index: number, sign: string): string {
  const all = [...(sign === signs.start ? maze.replace(signs.start, signs.empty) : maze)];
  all[index] = sign;
  return all.join('');
}

const wallThickness = 26;

/** Walls and marks, and a red mat before each gap in the outer wall. */
export function mazeLayout(maze: string): Layout & { start: Pose } {
  const things: Thing[] = [];
  const paints: Paint[] = [];
  const start = { x: cellSize / 2 - mazeReach, y: cellSize / 2 - mazeReach, heading: 0 };
  for (const [index, sign] of [...maze.slice(0, mazeSide ** 2)].entries()) {
    const { x, y } = pointOf(index);
    const kind = placeKind(index);
    const mark = markColors[sign];
    if (kind === 'cell' && mark) {
      paints.push({ paint: 'area', x, y, width: cellSize - 50, depth: cellSize - 50, color: mark });
      if (sign === signs.start) Object.assign(start, { x, y });
    } else if (kind === 'wall' && sign === signs.wall) {
      const length = cellSize + wallThickness;
      const [width, depth] = rowOf(index) % 2 ? [wallThickness, length] : [length, wallThickness];
      things.push({ look: 'box', x, y, width, depth, height: 80, color: '#c8684a' });
    } else if (kind === 'wall' && Math.max(Math.abs(x), Math.abs(y)) === mazeReach) {
      const outside = (value: number) =>
        Math.abs(value) === mazeReach ? value + (Math.sign(value) * cellSize) / 2 : value;
      const color = markColors[signs.red] as string;
      paints.push({ paint: 'area', x: outside(x), y: outside(y), width: 200, depth: 200, color });
    }
  }
  return { things, paints, start };
}

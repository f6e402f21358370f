import { markColors, mazeSide, placeKind, signs, withSign } from '../maze';
import { element, type Translate } from './elements';

/** A press on a cell goes on to the next of these. */
const cellSigns = ['empty', 'red', 'green', 'blue', 'start'] as const;
const cellsPerSide = (mazeSide - 1) / 2;

const arrowSteps: Record<string, [rows: number, columns: number]> = {
  ArrowUp: [-1, 0],
  ArrowDown: [1, 0],
  ArrowLeft: [0, -1],
  ArrowRight: [0, 1],
};

/** The maze from above. A press builds or removes a wall, or changes a cell's mark; the arrow keys go from place to place. */
export function mazeEditor(t: Translate, onChange: (maze: string) => void) {
  let maze = '';
  const grid = element('div', {
    class: 'engine_maze',
    role: 'group',
    'aria-label': t('engine.maze'),
    dir: 'ltr',
  });
  grid.style.gridTemplate = Array(2).fill(`repeat(${cellsPerSide}, 2fr 3fr) 2fr`).join(' / ');
  const markOf = (index: number) => cellSigns.find((name) => signs[name] === maze[index]) ?? 'empty';

  function press(index: number): void {
    const next = cellSigns[(cellSigns.indexOf(markOf(index)) + 1) % cellSigns.length] ?? 'empty';
    const wall = maze[index] === signs.wall ? signs.empty : signs.wall;
    show(withSign(maze, index, placeKind(index) === 'cell' ? signs[next] : wall));
    onChange(maze);
  }

  const places = Array.from({ length: mazeSide ** 2 }, (_, index) => {
    const kind = placeKind(index);
    const direction = Math.floor(index / mazeSide) % 2 ? 'upright' : 'across';
    const className = `maze_${kind} ${direction}`;
    if (kind === 'post') return element('span', { class: className });
    const place = element('button', { type: 'button', class: className, tabindex: index === 1 ? '0' : '-1' });
    place.addEventListener('click', () => press(index));
    place.addEventListener('keydown', (event) => {
      const [rows, columns] = arrowSteps[event.key] ?? [0, 0];
      const step = rows * mazeSide + columns;
      const target = [places[index + step], places[index + 2 * step]].find(
        (each) => each?.tagName === 'BUTTON',
      );
      if (!step || !target) return;
      event.preventDefault();
      place.tabIndex = -1;
      target.tabIndex = 0;
      target.focus();
    });
    return place;
  });
  grid.append(...places);

  function show(shown: string): void {
    maze = shown;
    for (const [index, place] of places.entries()) {
      const where = { row: Math.floor(index / mazeSide) + 1, column: (index % mazeSide) + 1 };
      if (placeKind(index) === 'wall') {
        place.ariaLabel = t('engine.maze.wall', where);
        place.ariaPressed = String(maze[index] === signs.wall);
      } else if (placeKind(index) === 'cell') {
        place.ariaLabel = t('engine.maze.cell', { ...where, mark: t(`engine.maze.${markOf(index)}`) });
        place.style.background = markColors[maze[index] ?? ''] ?? '';
        place.textContent = markOf(index) === 'start' ? '▲' : '';
      }
    }
  }

  return { grid, show };
}

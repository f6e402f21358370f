import { columnOf, markColors, mazeSide, placeKind, rowOf, signs, withSign } from '../maze';
import { element, iconButton, setAttributes, type Translate } from './elements';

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
  });
  grid.style.gridTemplate = Array(2).fill(`repeat(${cellsPerSide}, 2fr 3fr) 2fr`).join(' / ');
  const markOf = (index: number) => cellSigns.find((name) => signs[name] === maze[index]) ?? 'empty';

  function press(index: number): void {
    const next = cellSigns[(cellSigns.indexOf(markOf(index)) + 1) % cellSigns.length] ?? 'empty';
    const wall = maze[index] === signs.wall ? signs.empty : signs.wall;
    show(withSign(maze, index, placeKind(index) === 'cell' ? signs[next] : wall));
    onChange(maze);
  }

  const placeAt = (row: number, column: number): HTMLElement | undefined =>
    column >= 0 && column < mazeSide ? places[row * mazeSide + column] : undefined;

  const places: HTMLElement[] = Array.from({ length: mazeSide ** 2 }, (_, index) => {
    const kind = placeKind(index);
    const direction = rowOf(index) % 2 ? 'upright' : 'across';
    const className = `maze_${kind} ${direction}`;
    if (kind === 'post') return element('span', { class: className });
    const place = element('button', { type: 'button', class: className, tabindex: index === 1 ? '0' : '-1' });
    // People press a cell until it shows the mark that they want.
    if (kind === 'cell') place.dataset.eachPress = '';
    place.addEventListener('click', () => press(index));
    // The maze is one stop of the Tab key: the place that was used last.
    place.addEventListener('focus', () => {
      for (const each of grid.querySelectorAll('button')) each.tabIndex = each === place ? 0 : -1;
    });
    place.addEventListener('keydown', (event) => {
      const step = arrowSteps[event.key];
      if (!step) return;
      event.preventDefault();
      // A post is stepped over.
      const [near, far] = [1, 2].map((times) =>
        placeAt(rowOf(index) + step[0] * times, columnOf(index) + step[1] * times),
      );
      (near?.tagName === 'BUTTON' ? near : far)?.focus();
    });
    return place;
  });
  grid.append(...places);

  function show(shown: string): void {
    maze = shown;
    for (const [index, place] of places.entries()) {
      const where = { row: rowOf(index) + 1, column: columnOf(index) + 1 };
      if (placeKind(index) === 'wall') {
        const isBuilt = maze[index] === signs.wall;
        setAttributes(place, { 'aria-label': t('engine.maze.wall', where), 'aria-pressed': `${isBuilt}` });
      } else if (placeKind(index) === 'cell') {
        const mark = t(`engine.maze.${markOf(index)}`);
        setAttributes(place, { 'aria-label': t('engine.maze.cell', { ...where, mark }) });
        place.style.background = markColors[maze[index] ?? ''] ?? '';
        place.textContent = markOf(index) === 'start' ? '▲' : '';
      }
    }
  }

  // Zoomed in, every wall and square is a full-size target, and the maze scrolls. A finger needs that from the start.
  const area = element('div', { class: 'engine_maze_area', dir: 'ltr' }, grid);
  const setZoom = (isZoomed: boolean) => {
    setAttributes(zoom, { 'aria-pressed': `${grid.classList.toggle('is_zoomed', isZoomed)}` });
  };
  const zoom = iconButton('zoom', t('engine.maze.zoom'), () =>
    setZoom(!grid.classList.contains('is_zoomed')),
  );
  setZoom(matchMedia('(pointer: coarse)').matches);

  return { area, zoom, show };
}

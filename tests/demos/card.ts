/** One robot on the desk: its picture, what it does, and what can be done to it. The same for every line. */
import type { LittleScreen } from '../controllers/screen';
import { followProgram, putOnDesk } from './desk';
import { type Phrase, say } from './texts';

/** Everything is read anew for each picture. */
export interface Exhibit {
  title: Phrase;
  /** The size of its picture. */
  width: number;
  height: number;
  /** Its picture now, as SVG. */
  picture(): string;
  /** What it does now. */
  doings(): (string | false | undefined)[];
  /** It carries a program out, and is worth looking at. */
  isAtWork(): boolean;
  /** Its own screen. */
  screen?(): LittleScreen;
  buttons: { says(): string; press(): void }[];
  /** Somebody has clicked there. */
  place?(x: number, y: number): void;
  /** Another robot can take its place. */
  isThere?(): boolean;
}

export function showCard(exhibit: Exhibit): void {
  const card = document.createElement('details');
  card.className = 'demo_card';
  // Without room beside the program it is shown while it works, and folds up for whoever goes on with the program.
  const isNarrow = window.parent.matchMedia('(width < 1280px)');
  card.open = !isNarrow.matches;
  let wasAtWork = false;
  card.innerHTML = `<summary></summary>
    <div><svg viewBox="0 0 ${exhibit.width} ${exhibit.height}" role="img"></svg>
    <svg class="demo_screen" role="img" preserveAspectRatio="xMinYMin"></svg><p role="status"></p>
    <footer>${exhibit.buttons.map(() => '<button type="button"></button>').join('')}</footer></div>`;
  const find = <E extends Element>(selector: string) => card.querySelector(selector) as E;
  const [title, picture, screen, words] = [
    find('summary'),
    find<SVGSVGElement>('svg'),
    find<SVGSVGElement>('.demo_screen'),
    find('p'),
  ];
  const buttons = [...card.querySelectorAll('button')];
  for (const [at, button] of buttons.entries()) button.onclick = () => exhibit.buttons[at]!.press();
  picture.addEventListener('click', ({ clientX, clientY }) => {
    const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(picture.getScreenCTM()?.inverse());
    exhibit.place?.(x, y);
  });

  const fold = () => {
    if (isNarrow.matches && !wasAtWork) card.open = false;
  };
  addEventListener('pointerdown', fold, true);

  /** A screen reader hears what is written again as news. */
  const write = (element: Element, text: string) => {
    if (element.textContent !== text) element.textContent = text;
  };
  const drawn = new Map<Element, string>();
  const drawOn = (element: Element, name: string, drawing: string) => {
    if (element.ariaLabel !== name) element.ariaLabel = name;
    if (drawn.get(element) !== drawing) element.innerHTML = drawing;
    drawn.set(element, drawing);
  };
  const drawScreen = () => {
    const shown = exhibit.screen?.();
    screen.toggleAttribute('hidden', !shown?.isUsed);
    if (!shown?.isUsed) return;
    const { top, width, height } = shown.view;
    screen.setAttribute('viewBox', `0 ${top} ${width} ${height}`);
    drawOn(screen, shown.rows.join('\n'), shown.picture);
  };
  const draw = () => {
    followProgram();
    // Without room beside the program it would lie on the tour's words and buttons, or on the score of a playground.
    const isInTheWay = isNarrow.matches && document.querySelector('.driver-active, .lumora_window') !== null;
    card.hidden = isInTheWay || exhibit.isThere?.() === false;
    const isAtWork = !card.hidden && exhibit.isAtWork();
    if (isAtWork && !wasAtWork) card.open = true;
    wasAtWork = isAtWork;
    if (!card.hidden) {
      const name = say(exhibit.title);
      write(title, name);
      drawOn(picture, name, exhibit.picture());
      drawScreen();
      write(words, exhibit.doings().filter(Boolean).join(' · '));
      for (const [at, { says }] of exhibit.buttons.entries()) write(buttons[at]!, says());
    }
    // Drawn 60 times a second while nothing moves, it kept a slow computer busy all lesson long.
    if (isAtWork) requestAnimationFrame(draw);
    else setTimeout(draw, 100);
  };
  putOnDesk(card);
  draw();
}

/** In a word. A program that waits for a press or a ball runs, too. */
export function nowDoing(isMoving: boolean, isRunning: boolean): string {
  if (isMoving) return say('moving');
  return say(isRunning ? 'running' : 'ready');
}

export const cableButton = (device: { isPlugged: boolean; plug(): void; unplug(): void }) => ({
  says: () => say(device.isPlugged ? 'pull' : 'plug'),
  press: () => (device.isPlugged ? device.unplug() : device.plug()),
});

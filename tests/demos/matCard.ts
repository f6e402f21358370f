/**
 * A small card that shows a demo robot from above. It is no part of the program; it reads the robot directly, as an eye on a
 * real mat would.
 */
import type { DemoRobot } from '../robots/bluetooth';
import { robotRadius } from '../robots/body';

/** What differs between the small robots. */
interface Looks {
  /** The name of the colour that it shines in. */
  light(): string;
  /** What it does besides driving. */
  doings(): (string | false)[];
  press(isDown: boolean): void;
}

const blockColors = { red: '#d64545', green: '#2f9e57', blue: '#3b6fd4' };
const glowColors: Record<string, string> = {
  red: '#f0605d',
  green: '#4cd07d',
  blue: '#5b8dff',
  purple: '#b06cf0',
};

const style = `
.demo-robot {
  position: fixed; inset-inline-end: 20px; inset-block-start: 148px; z-index: 40; inline-size: 232px;
  font: 14px/1.3 var(--font-ui, system-ui, sans-serif); color: var(--color-ink, #1b2a41);
  background: var(--color-surface, #fff); border: 1px solid var(--color-line-strong, #76849c);
  border-radius: var(--radius-m, 12px); box-shadow: var(--shadow-high, 0 8px 28px rgb(27 42 65 / 24%)); overflow: hidden;
}
/* Below the buttons that a row of tabs pushes down, and clear of the sticks of the Drive tab. */
body:has(.program_tabs) .demo-robot { inset-block-start: 196px; }
/* Where the program has no room beside it, it keeps to the window's foot, above the hint and beside the side panel. */
body { --demo-foot: 8px; }
body:has(.next_step) { --demo-foot: 140px; }
@media (width < 1286px) {
  body:has(.program_tabs) .demo-robot { inset-block: auto var(--demo-foot); inset-inline-end: 96px; }
}
body:has(.main_panel_drive) .demo-robot { inset-block: auto 8px; inset-inline-end: 20px; inline-size: 170px; }
body:has(#right_panel:not([hidden])) .demo-robot {
  inset-block: auto var(--demo-foot); inset-inline-end: calc(var(--side-width) + 104px); inline-size: 190px;
}
.demo-robot header { display: flex; align-items: center; cursor: move; touch-action: none; padding-inline-start: 12px; }
.demo-robot h2 { flex: 1; margin: 0; font-size: 15px; font-weight: 700; }
.demo-robot svg { cursor: pointer; display: block; inline-size: 100%; background: #f7f3e8; }
.demo-robot p { margin: 0; padding: 6px 12px; min-block-size: 1.3em; }
.demo-robot footer { display: flex; gap: 8px; padding: 0 12px 12px; }
.demo-robot button {
  flex: 1; min-block-size: 44px; font: inherit; font-weight: 600; color: var(--color-accent, #2457c5); cursor: pointer;
  background: var(--color-accent-soft, #e3ecfd); border: 0; border-radius: var(--radius-s, 8px);
}
.demo-robot header button { flex: none; inline-size: 44px; background: none; }
.demo-robot button:focus-visible { outline: 3px solid var(--color-focus, #0b5fff); outline-offset: -3px; }
.demo-robot.small { inline-size: 180px; }
.demo-robot.small > :not(header) { display: none; }
`;

export function showMatCard(robot: DemoRobot, looks: Looks): void {
  const { width, height, blocks, lineY } = robot.body.mat;
  const blockMarks = blocks
    .map(
      ({ x, y, color }) =>
        `<rect x="${x - 25}" y="${y - 25}" width="50" height="50" rx="8" fill="${blockColors[color]}"/>`,
    )
    .join('');

  const card = document.createElement('section');
  card.className = 'demo-robot';
  card.setAttribute('aria-label', 'Demo robot');
  card.innerHTML = `
  <style>${style}</style>
  <header><h2>Demo robot</h2><button type="button" aria-expanded="true" aria-label="Show or hide the robot">–</button></header>
  <svg viewBox="0 0 ${width} ${height}" role="img" aria-label="The robot on its mat, from above">
    <line x1="0" x2="${width}" y1="${lineY}" y2="${lineY}" stroke="#222" stroke-width="24"/>
    ${blockMarks}
    <polyline fill="none" stroke="#9aa7bd" stroke-width="10" stroke-linejoin="round" stroke-linecap="round"/>
    <g>
      <circle r="${robotRadius + 10}" fill="none" stroke-width="20" opacity="0.7"/>
      <circle r="${robotRadius}" fill="#f2a93b" stroke="#8a5300" stroke-width="8"/>
      <circle cy="-38" r="13" fill="#1b2a41"/>
    </g>
  </svg>
  <p role="status"></p>
  <footer><button type="button">Bump</button><button type="button">Press</button></footer>`;

  const find = <E extends Element>(selector: string) => card.querySelector(selector) as E;
  const header = find<HTMLElement>('header');
  const fold = find<HTMLButtonElement>('header button');
  const [bump, press] = card.querySelectorAll<HTMLButtonElement>('footer button');
  const trail = find('polyline');
  const figure = find('g');
  const [glow, , eye] = figure.querySelectorAll('circle');
  const words = find('p');

  fold.addEventListener('click', () => {
    const isSmall = card.classList.toggle('small');
    fold.textContent = isSmall ? '+' : '–';
    fold.setAttribute('aria-expanded', String(!isSmall));
  });
  bump?.addEventListener('click', () => robot.crash());
  press?.addEventListener('click', () => {
    looks.press(true);
    setTimeout(() => looks.press(false), 400);
  });

  // As on a real mat, the robot can be picked up and put down somewhere else.
  find<SVGSVGElement>('svg').addEventListener('click', ({ offsetX, offsetY, currentTarget }) => {
    const scale = width / (currentTarget as SVGSVGElement).clientWidth;
    robot.body.place(offsetX * scale, offsetY * scale);
  });

  header.addEventListener('pointerdown', (down) => {
    if (down.target instanceof HTMLButtonElement) return;
    const { left, top } = card.getBoundingClientRect();
    const move = (event: PointerEvent) => {
      const x = Math.min(Math.max(0, left + event.clientX - down.clientX), innerWidth - card.offsetWidth);
      const y = Math.min(Math.max(0, top + event.clientY - down.clientY), innerHeight - header.offsetHeight);
      Object.assign(card.style, { inset: `${y}px auto auto ${x}px` });
    };
    header.setPointerCapture(down.pointerId);
    header.addEventListener('pointermove', move);
    header.addEventListener('lostpointercapture', () => header.removeEventListener('pointermove', move), {
      once: true,
    });
  });

  const say = () => {
    if (!robot.isConnected) return 'Connect to this robot to use it.';
    return [robot.isMoving ? 'Moving' : 'Ready', ...looks.doings()].filter(Boolean).join(' · ');
  };

  const draw = () => {
    robot.body.advance();
    const { x, y, heading } = robot.body;
    figure.setAttribute('transform', `translate(${x} ${y}) rotate(${heading})`);
    trail.setAttribute(
      'points',
      [...robot.body.trail, { x, y }].map((point) => `${point.x},${point.y}`).join(' '),
    );
    glow?.setAttribute('stroke', glowColors[looks.light()] ?? 'none');
    eye?.setAttribute('fill', robot.eyeLight > 0 ? '#fff4a8' : '#1b2a41');
    const text = say();
    if (words.textContent !== text) words.textContent = text;
    requestAnimationFrame(draw);
  };

  document.body.append(card);
  draw();
}

/**
 * A small card that shows a demo robot from above. It is no part of the program; it reads the robot directly, as an eye on a
 * real mat would.
 */
import type { DemoRobot } from '../robots/bluetooth';
import { robotRadius } from '../robots/body';
import { putOnDesk } from './desk';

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

export function showMatCard(robot: DemoRobot, looks: Looks): void {
  const { width, height, blocks, lineY } = robot.body.mat;
  const blockMarks = blocks
    .map(
      ({ x, y, color }) =>
        `<rect x="${x - 25}" y="${y - 25}" width="50" height="50" rx="8" fill="${blockColors[color]}"/>`,
    )
    .join('');

  const card = document.createElement('section');
  card.className = 'demo_card';
  card.setAttribute('aria-label', 'Demo robot');
  card.innerHTML = `
  <h2>Demo robot</h2>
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
  const [bump, press] = card.querySelectorAll<HTMLButtonElement>('footer button');
  const trail = find('polyline');
  const figure = find('g');
  const [glow, , eye] = figure.querySelectorAll('circle');
  const words = find('p');

  bump?.addEventListener('click', () => robot.crash());
  press?.addEventListener('click', () => {
    looks.press(true);
    setTimeout(() => looks.press(false), 400);
  });

  // As on a real mat, the robot can be picked up and put down somewhere else.
  const mat = find<SVGSVGElement>('svg');
  mat.addEventListener('click', ({ clientX, clientY }) => {
    const { x, y } = new DOMPoint(clientX, clientY).matrixTransform(mat.getScreenCTM()?.inverse());
    robot.body.place(x, y);
  });

  const say = () => {
    if (!robot.isConnected) return 'Connect to this robot to use it.';
    // It would not move from here, however often a program tries.
    if (!robot.isMoving && robot.body.isTouching) return 'Bumped. Click the mat to move the robot.';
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

  putOnDesk(card);
  draw();
}

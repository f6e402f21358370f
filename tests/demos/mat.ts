/** A robot's body on its mat, seen from above, as an eye over a real mat would see it. */
import { disc } from '../../tools/examples/pictures.mjs';
import { type Body, robotRadius } from '../robots/body';
import type { Exhibit } from './card';

const colors: Record<string, string> = {
  ...{ red: '#f0605d', green: '#4cd07d', blue: '#5b8dff', purple: '#b06cf0' },
  ...{ off: 'none', yellow: '#ffd23f', orange: '#f0a830', white: '#ffffff', cyan: '#45cde0' },
};
const blocks = { red: '#d64545', green: '#2f9e57', blue: '#3b6fd4' };

export interface Looks {
  /** The robot itself, looking up. It is drawn around 0, and 120 wide. */
  figure(): string;
  /** The colours that it shines in, around it from the top. */
  lights?(): string[];
  /** How bright its eye makes what is before it, in percent. */
  eyeLight?(): number;
  /** What stands on the mat, where not blocks: their colours. */
  things?: string[];
  /** What hangs at the far edge of the mat. */
  wall?: string;
}

/** What somebody holds before the robot's nose. */
const held = ({ forcedColor: color }: Body) =>
  color && color !== 'none' ? disc(0, -robotRadius - 28, 24, blocks[color]) : '';

export const onMat = (
  body: Body,
  { figure, lights, eyeLight, things, wall = '' }: Looks,
): Pick<Exhibit, 'width' | 'height' | 'picture' | 'place'> => ({
  width: body.mat.width,
  height: body.mat.height,
  picture() {
    const { x, y, heading, trail, mat } = body;
    const marks = mat.blocks.map((each, at) =>
      things
        ? disc(each.x, each.y, 28, things[at]!)
        : `<rect x="${each.x - 25}" y="${each.y - 25}" width="50" height="50" rx="8" fill="${blocks[each.color]}"/>`,
    );
    const glow = (lights?.() ?? []).map(
      (color, at, { length }) =>
        `<circle r="${robotRadius + 12}" fill="none" stroke="${colors[color] ?? color}" stroke-width="20" opacity="0.7"
          pathLength="${length}" stroke-dasharray="1 ${length - 1}" transform="rotate(${(360 * at) / length - 90})"/>`,
    );
    const way = [...trail, { x, y }].map((point) => `${point.x},${point.y}`).join(' ');
    return `<path d="M0 ${mat.lineY}H${mat.width}" stroke="#222" stroke-width="24"/>${wall}${marks.join('')}
      <polyline points="${way}" fill="none" stroke="#9aa7bd" stroke-width="10" stroke-linejoin="round" stroke-linecap="round"/>
      <g transform="translate(${x} ${y}) rotate(${heading})">
        ${glow.join('')}
        <path d="M0 ${-robotRadius / 2}L-50 ${-2 * robotRadius}H50Z" fill="${colors.yellow}" opacity="${(eyeLight?.() ?? 0) / 150}"/>
        ${figure()}
        ${held(body)}
      </g>`;
  },
  place: (x, y) => body.place(x, y),
});

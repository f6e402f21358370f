import { blue, disc, ink, line } from '../../tools/examples/pictures.mjs';
import { startControllerDemo } from './controllerDemo';

const rotors = [-32, 32].flatMap((x) =>
  [-32, 32].map((y) => `<circle cx="${x}" cy="${y}" r="22" fill="${blue}" opacity="0.35"/>`),
);
const drone = `${line('M-32-32L32 32M-32 32L32-32', ink, 9)}${rotors.join('')}${disc(0, 0, 18, ink)}${disc(0, -9, 5, '#ffffff')}`;

startControllerDemo(
  { type: 'FlennController' },
  {
    scale: 1 / 3,
    looks: ({ height }) => ({
      // The higher it is, the nearer it is to the eye above it, and the further from its shadow.
      figure: () => `<circle r="60" cy="${height.position / 12}" opacity="0.2"/>
        <g transform="scale(${1.7 + height.position / 1000})">${drone}</g>`,
    }),
  },
);

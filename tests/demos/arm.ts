/** The stand-in arm, seen from above and from the side. */
import { REACH } from '../../src/HardwareInterface/Wendal/protocol';
import type { StandInArm } from '../controllers/arm';
import { cableButton, type Exhibit, nowDoing, showCard } from './card';
import { followRuns } from './runs';
import { say } from './texts';

/**
 * One colour for each light, by its place in `arm.lights`.
 */
const lightColors = ['#d64545', '#f0a830', '#1f9d4d', '#2457c5', '#ffffff'];
/** Pixels for a millimetre, and the length of each of the arm's two limbs in millimetres. */
const scale = 0.22;
/**
 * Two equal limbs, so the stretched arm reaches exactly `REACH.radius` from the shoulder.
 */
const limb = REACH.radius / 2;

function picture(arm: StandInArm): string {
  const [x = 0, y = 0, z = 0, yaw = 0] = arm.pose;
  // The hand as the shoulder sees it: how far out, and how far above.
  const [out, up] = [Math.hypot(x, y), z - REACH.shoulderHeight];
  // The limbs and the line to the hand form a triangle with two equal sides. With the hand one
  // limb's length away, the upper limb rises acos(0.5), 60 degrees, above that line; stretched
  // out, 0. Without the limit of 1, a hand out of reach would give NaN.
  const lift = Math.atan2(up, out) + Math.acos(Math.min(1, Math.hypot(out, up) / (2 * limb)));
  // Heights are subtracted because SVG counts downwards: 100 mm out and 100 mm up is `144,62`.
  const side = (across: number, height: number) => `${122 + across * scale},${84 - height * scale}`;
  const elbow = side(limb * Math.cos(lift), REACH.shoulderHeight + limb * Math.sin(lift));
  // Here x points up the picture and y to the left, 0.7 times as large as in the side view.
  const fromAbove = ([x = 0, y = 0]: number[]) => `${52 - y * scale * 0.7},${60 - x * scale * 0.7}`;
  const above = fromAbove(arm.pose);
  const drawn = arm.strokes.map(([from, to]) => `M${fromAbove(from)}L${fromAbove(to)}`).join('');
  // A stroke shows how far it is turned, and a pen is thinner than the magnet.
  const tool = (at: string) =>
    `<g transform="translate(${at}) rotate(${yaw + arm.toolAngle})"><path d="M-9 0H9" stroke="#1b2a41" stroke-width="3"/>
      <circle r="${arm.hasPen ? 2.5 : 5}" fill="${arm.state.magnet ? '#d64545' : '#1b2a41'}"/></g>`;
  // State 2 blinks, 400 ms lit and 400 ms dark. An idle card is still redrawn about every 100 ms,
  // often enough to show it.
  const isLit = (state: number) => state === 1 || (state === 2 && Date.now() % 800 < 400);
  const lights = arm.lights.map(
    (state, at) =>
      `<rect x="198" y="${14 + at * 14}" width="10" height="12" rx="3" stroke="#9aa7bd" fill="${isLit(state) ? lightColors[at] : '#cfd6e2'}"/>`,
  );
  // What comes later covers what came before, so the tool lies on top of the limbs.
  return `<circle cx="52" cy="60" r="${REACH.radius * scale * 0.7}" fill="#e8eefb"/>
    <path d="${drawn}" stroke="#1b2a41"/><path d="M108 86H196" stroke="#9aa7bd" stroke-width="3"/>
    <path d="M52,60L${above}M${side(0, 0)}L${side(0, REACH.shoulderHeight)}L${elbow}L${side(out, z)}"
      fill="none" stroke="#2457c5" stroke-width="6" stroke-linecap="round" stroke-linejoin="round"/>
    ${tool(above)}${tool(side(out, z))}${lights.join('')}`;
}

export function showArm(arm: StandInArm, isThere: Exhibit['isThere']): void {
  const isRunning = followRuns();
  showCard({
    title: 'arm',
    width: 214,
    height: 118,
    picture: () => picture(arm),
    isAtWork: () => arm.isMoving || isRunning(),
    // Without the magnet this is false, which the card filters out.
    doings: () => [nowDoing(arm.isMoving, isRunning()), arm.state.magnet && say('holds')],
    buttons: [
      {
        says: () => say('tower'),
        // The tower is held down for 300 ms and then let go.
        press() {
          arm.pressTower(true);
          setTimeout(() => arm.pressTower(false), 300);
        },
      },
      { says: () => say('bump'), press: () => arm.crash() },
      cableButton(arm),
    ],
    isThere,
  });
}

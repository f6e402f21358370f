/**
 * The handheld controller, in layers: its case, each pair of buttons, and the sticks with what they do. The picture is for
 * pointing at; the keyboard and screen readers use the lists beside it.
 */
import type { ReactNode } from 'react';
import type { ButtonPair } from '../../Declarations/controllerLayout';
import { lineDevices } from '../../Manager/DeviceTypes';

const LEFT_STICK = 125;
const RIGHT_STICK = 325;
const STICK_Y = 125;

type Place = [x: number, y: number, width: number];

const leftOfCase: Place[] = [
  [92, 194, 40],
  [92, 234, 40],
];
const rightOfCase: Place[] = [
  [358, 194, 40],
  [358, 234, 40],
];

/** Where the two buttons of each pair lie, and the name of their clickable group. */
const layers: Record<ButtonPair['key'], { group: string; places: Place[] }> = {
  left: {
    group: 'button_L',
    places: [
      [76, 26, 60],
      [142, 26, 60],
    ],
  },
  right: {
    group: 'button_R',
    places: [
      [374, 26, 60],
      [308, 26, 60],
    ],
  },
  upDown: { group: 'button_updown', places: leftOfCase },
  e: { group: 'button_e', places: leftOfCase },
  xB: { group: 'button_xb', places: rightOfCase },
  f: { group: 'button_f', places: rightOfCase },
  l3r3: {
    group: 'button_l3 button_r3',
    places: [
      [200, 168, 42],
      [250, 168, 42],
    ],
  },
};

/** "LUp" is printed as "L▲". */
const imprint = (button: string) => button.replace('Up', '▲').replace('Down', '▼');

const upAndDown = 'M0-27v54M-8-19l8-8 8 8M-8 19l8 8 8-8';
const sideways = 'M-27 0h54M-19-8l-8 8 8 8M19-8l8 8-8 8';

const Arrows = ({ left = '', right = '' }) => (
  <>
    <path className="arrow" d={left} transform={`translate(${LEFT_STICK} ${STICK_Y})`} />
    <path className="arrow" d={right} transform={`translate(${RIGHT_STICK} ${STICK_Y})`} />
  </>
);

/** Shows one of its children, or none: the choice after the last one is "off", and so is any below 0. */
export const JoystickCycler = ({ optionInd, children }: { optionInd: number; children: ReactNode[] }) =>
  children[optionInd % (children.length + 1)] ?? null;

const Layer = ({ group, onClick, children }: { group: string; onClick(): void; children: ReactNode }) => (
  // biome-ignore lint/a11y/noStaticElementInteractions: the lists beside the picture do the same by keyboard
  <g className={`rc_layer ${group}`} onClick={onClick}>
    {children}
  </g>
);

interface ControllerPictureProps {
  pairs: ButtonPair[];
  /** The pairs that spin a motor. */
  assigned: ButtonPair['key'][];
  /** The drive mode, from 0; -1 for none. */
  optionInd: number;
  onPair(key: ButtonPair['key']): void;
  onSticks(): void;
}

/** The classroom controller is rounder, and its canvas smaller. */
export function ControllerPicture({ pairs, assigned, optionInd, onPair, onSticks }: ControllerPictureProps) {
  const look = lineDevices()?.controller?.look;
  const isRound = look === 'round';
  const outline = isRound
    ? 'M110 50h230c60 0 92 60 92 130 0 55-24 88-66 88-52 0-58-62-106-62h-70c-48 0-54 62-106 62-42 0-66-33-66-88 0-70 32-130 92-130Z'
    : 'M70 50h310c26 0 38 16 42 40l16 124c4 34-14 54-44 54h-40c-26 0-32-62-64-62H160c-32 0-38 62-64 62H56c-30 0-48-20-44-54L28 90c4-24 16-40 42-40Z';
  return (
    <svg
      className="rc_picture rc_controller"
      // Each press goes on to the next choice.
      data-each-press
      viewBox={isRound ? '0 0 385.11 231.48' : '0 0 450 275'}
      aria-hidden="true"
    >
      <g transform={isRound ? 'translate(3) scale(0.8417)' : undefined}>
        <path className="body" d={outline} />
        {look === 'signed' ? (
          <>
            <rect className="part" x="174" y="104" width="102" height="42" rx="6" />
            <text x="225" y="130" fontSize="14">
              DRIVETRAIN
            </text>
          </>
        ) : (
          <circle className="part" cx="225" cy="100" r="12" />
        )}
        <Layer group="button_drive" onClick={onSticks}>
          {[LEFT_STICK, RIGHT_STICK].map((x) => (
            <g key={x}>
              <circle className="part" cx={x} cy={STICK_Y} r="40" />
              <circle className="faint" cx={x} cy={STICK_Y} r="16" />
            </g>
          ))}
          <JoystickCycler optionInd={optionInd}>
            <Arrows left={upAndDown + sideways} />
            <Arrows right={upAndDown + sideways} />
            <Arrows left={upAndDown} right={sideways} />
            <Arrows left={sideways} right={upAndDown} />
            <Arrows left={upAndDown} right={upAndDown} />
          </JoystickCycler>
        </Layer>
        {pairs.map(({ key, up, down }) => (
          <Layer key={key} group={layers[key].group} onClick={() => onPair(key)}>
            {layers[key].places.map(([x, y, width], index) => (
              <g key={`${x} ${y}`} className={assigned.includes(key) ? 'chosen' : 'part'}>
                <rect x={x - width / 2} y={y - 17} width={width} height="34" rx="14" />
                <text x={x} y={y + 6}>
                  {imprint(index === 0 ? up : down)}
                </text>
              </g>
            ))}
          </Layer>
        ))}
      </g>
    </svg>
  );
}

import { clamp } from '@pelmora/basics';
import { type PointerEvent, useEffect, useState } from 'react';
import { i18n } from '../../i18n';
import { showsKeys } from '../../platformInfo';
import { JoystickMode, type Side } from './remoteSession';
import { useHeldKeys, useLetGo } from './useHeldKeys';

/** Up, left, down and right: by their place on the keyboard, and as they are shown. */
const keys = {
  left: { codes: ['KeyW', 'KeyA', 'KeyS', 'KeyD'], signs: ['W', 'A', 'S', 'D'] },
  right: { codes: ['ArrowUp', 'ArrowLeft', 'ArrowDown', 'ArrowRight'], signs: ['↑', '←', '↓', '→'] },
} as const;

/** The part of the ring's radius at which the stick is fully over, and the values around rest that count as rest. */
const REACH = 0.6;
const DEAD_ZONE = 8;

interface JoystickProps {
  side: Side;
  mode: JoystickMode;
  /** From -100 to 100, right and up positive; 0 and 0 when the stick is let go. */
  callback(side: Side, x: number, y: number): void;
}

export function Joystick({ side, mode, callback }: JoystickProps) {
  const { codes, signs } = keys[side];
  const held = useHeldKeys(codes);
  const [dragged, setDragged] = useState<{ pointerId: number; x: number; y: number }>();
  useLetGo(() => setDragged(undefined));
  const movesSideways = mode !== JoystickMode.Vertical;
  const movesUpright = mode !== JoystickMode.Horizontal;

  const push = (index: 0 | 1 | 2 | 3) => (held.has(codes[index]) ? 100 : 0);
  const x = movesSideways ? (dragged?.x ?? push(3) - push(1)) : 0;
  const y = movesUpright ? (dragged?.y ?? push(0) - push(2)) : 0;
  useEffect(() => {
    callback(side, x, y);
    return () => callback(side, 0, 0);
  }, [callback, side, x, y]);

  function follow({ currentTarget, clientX, clientY, pointerId }: PointerEvent<HTMLElement>): void {
    const { left, top, width, height } = currentTarget.getBoundingClientRect();
    const axis = (offset: number) => {
      const value = Math.round(clamp((100 * offset) / ((width / 2) * REACH), -100, 100));
      return Math.abs(value) < DEAD_ZONE ? 0 : value;
    };
    setDragged({ pointerId, x: axis(clientX - left - width / 2), y: axis(top + height / 2 - clientY) });
  }

  const usable = [movesUpright, movesSideways, movesUpright, movesSideways];
  return (
    <div
      className="joystick"
      data-each-press
      role="application"
      // biome-ignore lint/a11y/noNoninteractiveTabindex: here a screen reader hands the keys on to the stick
      tabIndex={0}
      aria-label={i18n.t(`pello.drive.stick.${side}`, {
        keys: signs.filter((_, index) => usable[index]).join(' '),
      })}
      onPointerDown={(event) => {
        event.currentTarget.setPointerCapture(event.pointerId);
        follow(event);
      }}
      onPointerMove={(event) => event.pointerId === dragged?.pointerId && follow(event)}
      onLostPointerCapture={() => setDragged(undefined)}
    >
      {signs.map(
        (sign, index) =>
          usable[index] && (
            <kbd key={sign} className={`joystick_key joystick_key_${index}`}>
              {/* The right stick's keys are the directions themselves. */}
              {showsKeys() ? sign : keys.right.signs[index]}
            </kbd>
          ),
      )}
      <span className="joystick_knob" style={{ translate: `${x * 0.7}% ${-y * 0.7}%` }} />
    </div>
  );
}

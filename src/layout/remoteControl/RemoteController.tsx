/*
 * Draws the choice of drive mode and, for each hand, a port choice, a stick and two hold buttons.
 * What is chosen comes from the session's store, and every change goes back through the session's
 * methods, so nothing chosen is kept here. Only Arrows has state of its own: it joins held letters
 * and pressed buttons into one direction and reports that to the session.
 */
import { type KeyboardEvent, useEffect, useState } from 'react';
import { i18n } from '../../i18n';
import { showsKeys } from '../../platformInfo';
import type { TextKey } from '../../textKeys';
import { useStore } from '../../useStore';
import { Joystick } from './Joystick';
import { ArrowDirections, driveModes, JoystickMode, type RemoteSession, type Side } from './remoteSession';
import { useHeldKeys, useLetGo } from './useHeldKeys';

const { Up, Down, Neutral } = ArrowDirections;

interface ChoiceProps {
  label: string;
  labelKeys: readonly TextKey[];
  chosen: number;
  /**
   * Also called for the button that is already chosen; the session ignores a choice that changes
   * nothing.
   */
  onChoose(index: number): void;
}

function Choice({ label, labelKeys, chosen, onChoose }: ChoiceProps) {
  return (
    <fieldset className="remote_choice" dir={i18n.dir()}>
      <legend>{label}</legend>
      {labelKeys.map((key, index) => (
        <button key={key} type="button" aria-pressed={index === chosen} onClick={() => onChoose(index)}>
          {i18n.t(key)}
        </button>
      ))}
    </fieldset>
  );
}

/**
 * The first word and code belong to Up, the second to Down. The last letter of a code is its
 * label: KeyR gives R.
 */
const ports = {
  left: { port: 2, device: 'LED Bumper', words: ['green', 'red'], codes: ['KeyR', 'KeyF'] },
  right: { port: 3, device: 'Electromagnet', words: ['boost', 'drop'], codes: ['KeyU', 'KeyJ'] },
} as const;

interface ArrowsProps {
  side: Side;
  isMotor: boolean;
  /**
   * Only marks the buttons as disabled. Presses still reach control, and the session drops them
   * while the magnet is busy.
   */
  isLocked: boolean;
  control(direction: ArrowDirections): void;
}

/** With a modifier these keys are those of Start and Stop. */
const isPress = ({ key, repeat, ctrlKey, metaKey }: KeyboardEvent) =>
  (key === ' ' || key === 'Enter') && !repeat && !ctrlKey && !metaKey;

/** They act while they are held: by a finger, the mouse, their letter, or Space and Enter. */
function Arrows({ side, isMotor, isLocked, control }: ArrowsProps) {
  const { port, codes } = ports[side];
  const keys = useHeldKeys(codes);
  const [pressed, setPressed] = useState(Neutral);
  // A held letter wins over a pressed button, and the first letter over the second: with R and F
  // down it is Up, and letting go of R turns it to Down.
  const direction = keys.has(codes[0]) ? Up : keys.has(codes[1]) ? Down : pressed;
  // The cleanup runs before the next effect, so a change from Up to Down sends Up, Neutral, Down.
  // It also sends Neutral when the buttons are unmounted.
  useEffect(() => {
    control(direction);
    return () => control(Neutral);
  }, [control, direction]);
  // Clears only the pressed button; useHeldKeys listens to the same event and empties its own set.
  const letGo = () => setPressed(Neutral);
  useLetGo(letGo);
  const words = isMotor ? ['forward', 'reverse'] : ports[side].words;
  return (
    <fieldset className="remote_arrows" aria-label={i18n.t('pello.drive.port', { port })}>
      {[Up, Down].map((arrow, index) => (
        <button
          key={arrow}
          type="button"
          className={direction === arrow ? 'is_held' : undefined}
          aria-label={i18n.t(`pello.drive.${words[index]}`)}
          aria-disabled={isLocked}
          // Two thumbs may come down together.
          data-each-press="always"
          aria-keyshortcuts={codes[index]?.slice(-1)}
          onPointerDown={({ currentTarget, pointerId }) => {
            // With the capture, a finger that slides off the button and lifts elsewhere still ends
            // the press here, through the lost capture.
            currentTarget.setPointerCapture(pointerId);
            setPressed(arrow);
          }}
          onLostPointerCapture={letGo}
          onKeyDown={(event) => isPress(event) && setPressed(arrow)}
          onKeyUp={letGo}
          onBlur={() => setPressed((now) => (now === arrow ? Neutral : now))}
          onContextMenu={(event) => event.preventDefault()}
        >
          <span aria-hidden="true">{arrow === Up ? '▲' : '▼'}</span>
          {i18n.t(`pello.drive.${words[index]}`)}
          {showsKeys() && <kbd>{codes[index]?.slice(-1)}</kbd>}
        </button>
      ))}
    </fieldset>
  );
}

/** The drive modes, and for each hand a stick and the controls of one port. */
export function RemoteController({ session }: { session: RemoteSession }) {
  const { buttonId, port2IsMotor, port3IsMotor, port3Disabled } = useStore(session.store);
  // A plain function, not a component: a component made here would be a new type at each render,
  // and its sticks and buttons would mount anew and lose what is held.
  const hand = (side: Side) => {
    const { port, device } = ports[side];
    const isMotor = side === 'left' ? port2IsMotor : port3IsMotor;
    // For buttonId 1 the left hand gets BothLeft and the right None, which leaves its place empty.
    // As buttonId is also the stick's key, a new mode mounts a new stick and no drag carries over.
    const mode = driveModes[buttonId]?.[side] ?? JoystickMode.None;
    return (
      <div className={`remote_hand remote_hand_${side}`}>
        <Choice
          label={i18n.t('pello.drive.port', { port })}
          labelKeys={[device, 'Motor']}
          chosen={Number(isMotor)}
          onChoose={(index) => session.choose({ [`port${port}IsMotor`]: index === 1 })}
        />
        <div className="remote_stick_place">
          {mode !== JoystickMode.None && (
            <Joystick key={buttonId} side={side} mode={mode} callback={session.moveStick} />
          )}
        </div>
        <Arrows
          side={side}
          isMotor={isMotor}
          isLocked={side === 'right' && port3Disabled}
          control={side === 'left' ? session.controlPort2 : session.controlPort3}
        />
      </div>
    );
  };
  return (
    <>
      <Choice
        label={i18n.t('pello.drive.mode')}
        labelKeys={driveModes.map(({ labelKey }) => labelKey)}
        chosen={buttonId}
        onChoose={(index) => session.choose({ buttonId: index })}
      />
      {/* A robot's left is left in every language. */}
      <div className="remote_hands" dir="ltr">
        {hand('left')}
        {hand('right')}
      </div>
    </>
  );
}

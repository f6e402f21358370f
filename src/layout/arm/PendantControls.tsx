/*
 * Supplies the controls from which the pendant's page is built: cards, rows of choices, buttons
 * that act while held, fields for lengths and plain buttons. What they show comes in as props, and
 * presses and typed text go out through callbacks, so the state stays with the caller. JogButton
 * alone remembers something between events, namely whether it is held.
 */
import { type KeyboardEvent, type ReactNode, useId, useRef } from 'react';
import { i18n } from '../../i18n';
import { ButtonBase, classes } from '../../widget/ButtonBase';
import { typedLength, type Units } from './pendantState';

export const Card = ({ title, children }: { title: string; children: ReactNode }) => (
  <section className="pendant_card">
    <h3>{title}</h3>
    {children}
  </section>
);

export interface ChoiceButton {
  buttonID: string;
  label: string;
  callback(): void;
  disabled: boolean;
}

interface GroupProps {
  label: string;
  buttons: ChoiceButton[];
  selectedID: string;
}

/**
 * A choice that is not to be had is marked with aria-disabled and not with disabled, so the
 * keyboard can still reach it. The browser therefore goes on sending clicks, and the handler has
 * to turn them away itself.
 */
export function TeachPendantButtonsGroup({ label, buttons, selectedID }: GroupProps) {
  const id = useId();
  return (
    <div className="pendant_row">
      <span id={id}>{label}</span>
      <fieldset className="pendant-button-group" aria-labelledby={id}>
        {buttons.map(({ buttonID, label, callback, disabled }) => (
          <button
            key={buttonID}
            type="button"
            className={classes('mij pen_btn', buttonID === selectedID ? 'active' : 'group_button_inactive')}
            aria-pressed={buttonID === selectedID}
            aria-disabled={disabled || undefined}
            onClick={() => disabled || callback()}
          >
            {label}
          </button>
        ))}
      </fieldset>
    </div>
  );
}

interface JogProps {
  label: string;
  spokenLabel: string;
  place: string;
  disabled: boolean;
  onStart(): void;
  onEnd(): void;
}

const isPressKey = ({ key }: KeyboardEvent) => key === ' ' || key === 'Enter';

/** It acts while it is held, by a pointer or a key. A screen reader's click is a short press. */
export function JogButton({ label, spokenLabel, place, disabled, onStart, onEnd }: JogProps) {
  // A ref and not state: nothing drawn depends on it, and the next event must see the new value at
  // once.
  const isDown = useRef(false);
  const down = () => {
    isDown.current = true;
    onStart();
  };
  // One release can bring several events, such as pointerup, pointerleave and later blur. Only the
  // first one after a press ends the jog.
  const up = () => {
    if (isDown.current) onEnd();
    isDown.current = false;
  };
  return (
    <button
      type="button"
      className="mij pen_btn pendant_jog"
      data-each-press
      style={{ gridArea: place }}
      aria-label={spokenLabel}
      aria-disabled={disabled || undefined}
      onPointerDown={(event) => {
        // Button 0 is the main mouse button, and also the touch of a finger or pen. Others do not
        // jog.
        if (event.button !== 0) return;
        // A finger that slides off counts as leaving, as a mouse does.
        event.currentTarget.releasePointerCapture(event.pointerId);
        down();
      }}
      onPointerUp={up}
      onPointerLeave={up}
      onPointerCancel={up}
      onBlur={up}
      onContextMenu={(event) => event.preventDefault()}
      onKeyDown={(event) => {
        if (!isPressKey(event) || event.altKey || event.ctrlKey || event.metaKey) return;
        // Browsers turn Enter at keydown and Space at keyup into a click. Both are prevented,
        // since such a click has detail 0 and would jog a second time through onClick.
        event.preventDefault();
        // A held key sends keydown again and again; only the first starts the movement.
        if (!event.repeat) down();
      }}
      onKeyUp={(event) => {
        if (!isPressKey(event)) return;
        event.preventDefault();
        up();
      }}
      onClick={({ detail }) => {
        // Clicks by a pointer have a detail of 1 or more and were already served by the pointer
        // events.
        if (detail !== 0) return;
        down();
        up();
      }}
    >
      {label}
    </button>
  );
}

interface LengthProps {
  label: string;
  value: string;
  units: Units;
  disabled: boolean;
  onChange(text: string): void;
  onEnter(): void;
}

/**
 * Keeps the text as it was typed, even when it is no length yet. It is then marked invalid,
 * because typedLength gives NaN. Enter is passed on in either case, so the receiver of onEnter
 * judges the text.
 */
export const LengthInput = ({ label, value, units, disabled, onChange, onEnter }: LengthProps) => (
  <label className="pendant_length">
    <span>
      {label} <small>{i18n.t(`pendant.unit.${units}`)}</small>
    </span>
    <input
      dir="ltr"
      autoComplete="off"
      value={value}
      disabled={disabled}
      aria-invalid={Number.isNaN(typedLength(value, units))}
      onChange={(event) => onChange(event.target.value)}
      onKeyDown={(event) => event.key === 'Enter' && onEnter()}
    />
  </label>
);

/**
 * The class names are set after the props are spread, so a domClassName from the caller is
 * replaced.
 */
export const PendantButton = (props: Parameters<typeof ButtonBase>[0] & { isMain?: boolean }) => (
  <ButtonBase {...props} domClassName={classes('action_btn', props.isMain && 'blue')} />
);

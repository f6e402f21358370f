/** The buttons and fields of the wizard and its cards. They wear the window's styles. */
import { type ButtonHTMLAttributes, type ReactNode, useEffect, useId, useState } from 'react';
import { iconOf, type OptionTuple } from '../Manager/DeviceTypes';
import { EditableText, ErrorMessage } from './EditableText';
import { complaint, TextErrorType, type TextValidationType } from './textRules';
import { RC_WIZARD_CONTROL } from './WizardFlow';

interface ButtonProps extends Omit<ButtonHTMLAttributes<HTMLButtonElement>, 'onClick'> {
  isEnabled?: boolean;
  onClick?: () => void;
}

/** A button that rests stays within the keyboard's reach, so that it can be found and read out. */
export const Button = ({ isEnabled = true, onClick, className = '', ...rest }: ButtonProps) => (
  <button
    type="button"
    className={`mij ${isEnabled ? 'active' : ''} ${className}`}
    aria-disabled={isEnabled ? undefined : true}
    onClick={isEnabled ? onClick : undefined}
    {...rest}
  />
);

export const RCActionButton = ({ color, ...rest }: ButtonProps & { color?: 'blue' | 'red' }) => (
  <Button {...rest} className={`action_btn ${color ?? 'rc_plain'}`} />
);

/** One of a few choices that stand side by side. */
export const Choice = ({ isChosen, className = '', ...rest }: ButtonProps & { isChosen: boolean }) => (
  <Button {...rest} className={`rc_choice ${className}`} aria-pressed={isChosen} />
);

/** The picture of a device class, or of one of the wizard's own words. */
export const DeviceIcon = ({ of }: { of: string }) => (
  <img className="rc_icon" src={iconOf(of)} alt="" draggable={false} />
);

interface OptionButtonProps {
  icon: ReactNode;
  label: string;
  isEnabled?: boolean;
  isChosen?: boolean;
  onClickCallback?: () => void;
}

/** A choice as a picture with a caption. */
export const DeviceOptionButton = ({
  icon,
  label,
  isEnabled,
  isChosen,
  onClickCallback,
}: OptionButtonProps) => (
  <Button
    className="rc_choice rc_tile"
    isEnabled={isEnabled}
    aria-pressed={isChosen}
    onClick={onClickCallback}
  >
    {icon}
    <span>{label}</span>
  </Button>
);

export const Group = ({
  title,
  children,
  className = 'rc_row',
}: {
  title: string;
  children: ReactNode;
  className?: string;
}) => (
  <fieldset className="rc_group">
    <legend>{title}</legend>
    <div className={className}>{children}</div>
  </fieldset>
);

interface DropDownProps {
  /** For screen readers; the card shows the same words nearby. */
  label: string;
  rows: readonly OptionTuple[];
  value: string;
  onChoose(value: string): void;
}

/** A stored value that is not on offer stays, and shows itself. */
export function DropDown({ label, rows, value, onChoose }: DropDownProps) {
  const shown = rows.some(([, each]) => each === value) ? rows : [...rows, [value, value]];
  return (
    <select
      className="rc_select"
      aria-label={label}
      value={value}
      onChange={({ target }) => onChoose(target.value)}
    >
      {shown.map(([text, each]) => (
        <option key={each} value={each} dir="auto">
          {text}
        </option>
      ))}
    </select>
  );
}

interface SwitchProps {
  label: string;
  spokenLabel?: string;
  isOn: boolean;
  onToggle(isOn: boolean): void;
}

export const Switch = ({ label, spokenLabel, isOn, onToggle }: SwitchProps) => (
  <Button
    className="rc_switch"
    role="switch"
    aria-checked={isOn}
    aria-label={spokenLabel}
    onClick={() => onToggle(!isOn)}
  >
    <span className="rc_switch_track" />
    {label}
  </Button>
);

interface TextFieldProps {
  label: string;
  value: string;
  check: TextValidationType;
  size: number;
  maxLength?: number;
  ownName?: string;
  /** Every valid text, as it is typed. */
  onType(text: string): void;
}

/** A field with its message. While it is red, Done waits. */
export function TextField({ label, value, check, size, maxLength, ownName, onType }: TextFieldProps) {
  const [error, setError] = useState(TextErrorType.none);
  const fault = complaint(error, check);
  const id = useId();
  useEffect(() => RC_WIZARD_CONTROL.noteField(id, fault), [id, fault]);
  useEffect(() => () => RC_WIZARD_CONTROL.noteField(id, null), [id]);
  return (
    <div className="rc_field">
      <EditableText
        defaultText={value}
        size={size}
        validateFor={check}
        revertToLastValid={false}
        ownName={ownName}
        inputTextProps={{
          'aria-label': label,
          'aria-describedby': id,
          maxLength,
          spellCheck: false,
          enterKeyHint: 'done',
        }}
        onErrorCallback={setError}
        onEscapeCallback={onType}
        onSubmitCallback={onType}
        onChangeCallback={(text, found) => found === TextErrorType.none && onType(text)}
      />
      <div id={id} className="rc_hint">
        <ErrorMessage text={fault} />
      </div>
    </div>
  );
}

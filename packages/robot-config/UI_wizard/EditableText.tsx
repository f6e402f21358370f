import { plainNumber } from '@pelmora/basics';
import {
  type FormEvent,
  type InputHTMLAttributes,
  type KeyboardEvent,
  useEffect,
  useRef,
  useState,
} from 'react';
import { translate } from '../settings';
import { checkText, TextErrorType, TextValidationType } from './textRules';

export interface EditableTextProps {
  /** The text shown at first; a later change of it replaces the shown text. */
  defaultText: string;
  /** Width in characters. */
  size: number;
  disabled?: boolean;
  domClassName?: string;
  /** Attributes of the input itself; its `min` and `max` also limit the number. */
  inputTextProps?: InputHTMLAttributes<HTMLInputElement>;
  validateFor?: TextValidationType;
  /** Every edit; after a submit once more, without an error type. */
  onChangeCallback?: (text: string, error?: TextErrorType) => void;
  /** Enter on a valid, changed text. */
  onSubmitCallback?: (text: string, previous: string) => void;
  onErrorCallback?: (error: TextErrorType) => void;
  onEscapeCallback?: (accepted: string) => void;
  /** The field's own name, which is taken by nobody else. */
  ownName?: string;
  /** Leaving the field submits too. */
  submitOnBlur?: boolean;
  /** A text that is refused gives way to the last accepted one. */
  revertToLastValid?: boolean;
}

/** Digits and letters are narrower than the em that the field's width is given in. */
const emPerCharacter = 0.65;

const numbers = [TextValidationType.float, TextValidationType.posFloat];

/** A one-line text field that says at once whether its text will do. Enter submits, Escape gives the old text back. */
export function EditableText(props: EditableTextProps) {
  const {
    defaultText,
    size,
    disabled = false,
    domClassName = '',
    inputTextProps = {},
    revertToLastValid = true,
  } = props;
  const input = useRef<HTMLInputElement>(null);
  const [shown, show] = useState({ text: defaultText, error: TextErrorType.none });
  // What handlers read within one event, before the next drawing.
  const field = useRef({ ...shown, accepted: defaultText, submitOnLeaving: true }).current;

  /** As it counts. Many people write "0,5" for a half, as they may on a block. */
  const plain = (text: string) =>
    (props.validateFor && numbers.includes(props.validateFor) && plainNumber(text)) || text;

  const update = (text: string, error: TextErrorType) => {
    const changed = error !== field.error;
    Object.assign(field, { text, error });
    show({ text, error });
    if (changed) props.onErrorCallback?.(error);
  };

  // biome-ignore lint/correctness/useExhaustiveDependencies: only another default text replaces what the user sees
  useEffect(() => {
    if (plain(field.text) !== defaultText) update(defaultText, TextErrorType.none);
  }, [defaultText]);

  const leaveWithoutSubmit = () => {
    if (document.activeElement !== input.current) return;
    field.submitOnLeaving = false;
    input.current?.blur();
  };

  const submit = (byLeaving: boolean) => {
    const { error, accepted } = field;
    const text = plain(field.text);
    if (text !== field.text) update(text, error);
    if (error !== TextErrorType.none || text === '' || text === accepted) {
      if (revertToLastValid) update(accepted, TextErrorType.none);
      return;
    }
    field.accepted = text;
    if ((byLeaving && !props.submitOnBlur) || !props.onSubmitCallback) return;
    props.onSubmitCallback(text, accepted);
    leaveWithoutSubmit();
    props.onChangeCallback?.(text);
  };

  const check = (text: string) => {
    const { min, max } = inputTextProps;
    const own = text === props.ownName ? text : field.accepted;
    return checkText(plain(text), { validateFor: props.validateFor, min, max }, own);
  };

  const handlers = {
    onChange: ({ currentTarget: { value } }: FormEvent<HTMLInputElement>) => {
      const error = check(value);
      update(value, error);
      props.onChangeCallback?.(plain(value), error);
    },
    onFocus: () => {
      field.accepted = field.text;
    },
    onBlur: () => {
      if (field.submitOnLeaving) submit(true);
      field.submitOnLeaving = true;
    },
    onKeyDown: ({ key, repeat }: KeyboardEvent) => {
      if (key !== 'Escape' || repeat) return;
      leaveWithoutSubmit();
      update(field.accepted, check(field.accepted));
      props.onEscapeCallback?.(field.accepted);
    },
  };

  const hasError = shown.error !== TextErrorType.none;
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        submit(false);
      }}
    >
      <input
        type="text"
        className={`text_input ${hasError ? 'has_error' : ''} ${domClassName}`}
        value={shown.text}
        size={size}
        style={{ inlineSize: `${size * emPerCharacter}em` }}
        autoComplete="off"
        dir="auto"
        {...inputTextProps}
        {...handlers}
        ref={input}
        aria-invalid={hasError}
        readOnly={disabled}
      />
    </form>
  );
}

/** What is wrong with the text of a field, in the user's words. */
export function ErrorMessage({ text }: { text: string | null }) {
  return text ? (
    <div className="error_message" role="alert">
      {translate(text)}
    </div>
  ) : null;
}

/** The kit's text fields: a form of one input that keeps its own text and tells what is wrong with it. */
import { type ComponentProps, useEffect, useRef, useState } from 'react';
import { classes } from './ButtonBase';

/** The configuration's wizard has a longer list of the same name. */
export enum TextErrorType {
  none = 0,
  isEmpty = 1,
  hasSpace = 2,
  startsWithNumber = 3,
  invalidCharacter = 4,
  duplicateName = 5,
  tooLong = 6,
}

const isValidNumber = (text: string): boolean => /^-?(\d+\.?\d*|\.\d+)$/.test(text);

/** @public */
export const textValidators = {
  isValidVarName: (text: string): boolean => /^[A-Za-z_]\w*$/.test(text),
  isValidNumber,
  isValidPosFloat: (text: string): boolean => isValidNumber(text) && Number(text) > 0,
};

/** The width of an average character, in em. */
const characterWidth = 0.65;

interface BasicEditableTextProps<Fault> {
  /** Another one replaces whatever has been typed. */
  defaultText: string;
  /** The width in characters. Without it the field fills its place. */
  size?: number;
  disabled?: boolean;
  domClassName?: string;
  inputTextProps?: ComponentProps<'input'>;
  /** What is wrong with a text; an empty value when it will do. */
  check: (text: string) => Fault;
  onErrorCallback?: (fault: Fault) => void;
  onChangeCallback?: (text: string) => void;
  /** Enter was pressed on a text that will do. */
  onSubmitCallback?: (text: string) => void;
}

export function BasicEditableText<Fault>(props: BasicEditableTextProps<Fault>) {
  const { defaultText, size, onErrorCallback } = props;
  const [typed, setTyped] = useState({ over: defaultText, text: defaultText });
  if (typed.over !== defaultText) setTyped({ over: defaultText, text: defaultText });
  const fault = props.check(typed.text);
  const reported = useRef(fault);
  useEffect(() => {
    if (reported.current !== fault) onErrorCallback?.(fault);
    reported.current = fault;
  }, [fault, onErrorCallback]);
  return (
    <form
      onSubmit={(event) => {
        event.preventDefault();
        if (!fault) props.onSubmitCallback?.(typed.text);
      }}
    >
      <input
        className={classes('mij text_input', Boolean(fault) && 'has_error', props.domClassName)}
        value={typed.text}
        size={size}
        style={size ? { inlineSize: `${size * characterWidth}em` } : undefined}
        aria-invalid={Boolean(fault)}
        autoComplete="off"
        spellCheck={false}
        dir="auto"
        {...props.inputTextProps}
        onChange={({ target }) => {
          setTyped({ over: defaultText, text: target.value });
          props.onChangeCallback?.(target.value);
        }}
        readOnly={props.disabled}
      />
    </form>
  );
}

interface EditableTextProps extends BasicEditableTextProps<TextErrorType> {
  /** The field has come up to be typed into: it takes the keyboard, with all of its text selected. */
  initialDialogOpen?: boolean;
}

export function EditableText({ initialDialogOpen, inputTextProps, ...rest }: EditableTextProps) {
  const input = useRef<HTMLInputElement>(null);
  useEffect(() => {
    if (!initialDialogOpen) return;
    input.current?.focus();
    input.current?.select();
  }, [initialDialogOpen]);
  return <BasicEditableText {...rest} inputTextProps={{ ...inputTextProps, ref: input }} />;
}

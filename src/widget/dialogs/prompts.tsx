/*
 * Draws the dialog contents that want an answer: a text, a name with its sizes, or yes or no with
 * a tick box. What is typed lives in the state of each prompt, and whether it is acceptable is
 * worked out anew at every render, so the verdict cannot lag behind the text. Answers go through
 * finish, which closes the dialog before the body's callback runs; declining one of the forms
 * calls leave instead, and the callback hears nothing.
 */
import { plainNumber } from '@pelmora/basics';
import { type ReactNode, type SyntheticEvent, useId, useState } from 'react';
import type { SizeEntry } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import { AnswerButtons } from '../AnswerButtons';
import type { BodyProps } from './bodyProps';

interface PromptFormProps {
  canAccept: boolean;
  onAccept: () => void;
  onDecline: () => void;
  children: ReactNode;
}

/** Enter in any field and the OK button do the same; so do Escape and Cancel. */
const PromptForm = ({ canAccept, onAccept, onDecline, children }: PromptFormProps) => (
  <form
    className="dialog_form"
    onSubmit={(event) => {
      // The browser would otherwise submit the form itself and load the page anew.
      event.preventDefault();
      // A script's requestSubmit() arrives here even while the submit button is disabled, so the
      // condition is tested again.
      if (canAccept) onAccept();
    }}
  >
    {children}
    <AnswerButtons label={i18n.t('OK')} isActive={canAccept} onAccept={onAccept} onDecline={onDecline} />
    {/* A form with several fields takes Enter only when it has a submit button. */}
    <button type="submit" hidden disabled={!canAccept} />
  </form>
);

interface FieldProps {
  label: string;
  value: string;
  onChange: (value: string) => void;
  /**
   * Null, undefined and an empty string all mean that there is nothing to complain about.
   */
  complaint?: string | null;
  inputMode?: 'text' | 'numeric';
  /** What becomes of the text while it is typed, such as capitals. */
  shape?: (text: string) => string;
}

function Field({ label, value, onChange, complaint, inputMode, shape = (text) => text }: FieldProps) {
  const id = useId();
  const complaintId = useId();
  // Serves both change and compositionend. While an input method is composing, the raw text is
  // passed on; the event that ends it has no isComposing, so the finished word gets its shape
  // then.
  const take = ({ currentTarget: input, nativeEvent }: SyntheticEvent<HTMLInputElement>) => {
    const shaped = shape(input.value);
    // An input method would lose the word that it is at.
    if (shaped !== input.value && !(nativeEvent as InputEvent).isComposing) {
      // Shaping the part before the cursor tells where the cursor belongs. If the shape makes
      // capitals, "aß" becomes "ASS", and the cursor moves from 2 to 3.
      const cursor = shape(input.value.slice(0, input.selectionEnd ?? undefined)).length;
      // Comes before the cursor is set, as assigning a value moves it to the end. React then finds
      // the value already in place when it renders and leaves the cursor alone.
      input.value = shaped;
      input.setSelectionRange(cursor, cursor);
    }
    onChange(input.value);
  };
  return (
    <div className="dialog_field">
      {label && <label htmlFor={id}>{label}</label>}
      <input
        id={id}
        type="text"
        inputMode={inputMode}
        autoComplete="off"
        spellCheck={false}
        dir="auto"
        value={value}
        aria-invalid={Boolean(complaint)}
        aria-describedby={complaint ? complaintId : undefined}
        onChange={take}
        onCompositionEnd={take}
      />
      {complaint && (
        <p id={complaintId} className="dialog_complaint" role="alert">
          {complaint}
        </p>
      )}
    </div>
  );
}

export function TextPrompt({ body, finish, leave }: BodyProps<'textPrompt'>) {
  const [text, setText] = useState(body.start);
  // A start text that fails the check turns OK off at once, but the complaint waits for the first
  // change.
  const [isTouched, setTouched] = useState(false);
  // Only null lets a text through: an empty string would block OK without showing a reason.
  const complaint = body.check(text);
  return (
    <PromptForm
      canAccept={complaint === null}
      onAccept={() => finish(() => body.onAccept(text))}
      onDecline={leave}
    >
      <Field
        label={body.label}
        value={text}
        complaint={isTouched ? complaint : null}
        shape={body.shape}
        onChange={(typed) => {
          setTouched(true);
          setText(typed);
        }}
      />
    </PromptForm>
  );
}

/** A whole number of at least 1; null while the text is none. */
function readSize(text: string, { most }: SizeEntry): number | null {
  // Number makes 0 of an empty string and NaN of words, and the tests below refuse both. With a
  // most of 20, the number 12 is kept, while 0, 2.5 and 21 give null.
  const size = Number(plainNumber(text));
  return Number.isInteger(size) && size >= 1 && size <= most ? size : null;
}

export function SizePrompt({ body, finish, leave }: BodyProps<'sizePrompt'>) {
  const [name, setName] = useState(body.start);
  // Kept as typed, not as numbers, so that a field may be empty or half finished in between.
  const [texts, setTexts] = useState(() =>
    Object.fromEntries(body.sizes.map(({ key, start }) => [key, String(start)])),
  );
  const sizes = body.sizes.map((entry) => ({ entry, size: readSize(texts[entry.key] ?? '', entry) }));
  // The 1 satisfies the type for a size that is null or a key that is not listed. While a size is
  // null, canAccept is false.
  const sizeOf = (key: SizeEntry['key']) => sizes.find(({ entry }) => entry.key === key)?.size ?? 1;
  return (
    <PromptForm
      canAccept={name.trim() !== '' && sizes.every(({ size }) => size !== null)}
      onAccept={() => finish(() => body.onAccept({ name, length: sizeOf('length'), width: sizeOf('width') }))}
      onDecline={leave}
    >
      <Field label={body.label} value={name} onChange={setName} />
      <div className="dialog_sizes">
        {sizes.map(({ entry, size }) => (
          <Field
            key={entry.key}
            label={entry.label}
            inputMode="numeric"
            value={texts[entry.key] ?? ''}
            complaint={
              size === null ? i18n.t('Size limit message', { least: 1, most: entry.most }) : undefined
            }
            onChange={(text) => setTexts((all) => ({ ...all, [entry.key]: text }))}
          />
        ))}
      </div>
    </PromptForm>
  );
}

export function AskAgain({ body, finish }: BodyProps<'askAgain'>) {
  // Unless people tick it, the question does not come again.
  const [showAgain, setShowAgain] = useState(false);
  // No is an answer as well, so both buttons go through finish, and the state of the tick box goes
  // with either.
  const answer = (yes: boolean) => finish(() => body.onAnswer(yes, showAgain));
  return (
    <>
      <label className="dialog_check">
        <input type="checkbox" checked={showAgain} onChange={(event) => setShowAgain(event.target.checked)} />
        {i18n.t('Ask me again next time')}
      </label>
      <AnswerButtons
        label={i18n.t('Yes')}
        isDefault
        onAccept={() => answer(true)}
        declineLabel={i18n.t('No')}
        onDecline={() => answer(false)}
      />
    </>
  );
}

/*
 * Shows the feedback form and sees its report through to the end. The inputs write into one form
 * state by way of change, and phase decides what is drawn: the form while writing, sending or
 * failed, a closing message once it is sent. The Send button and a submit of the form both lead to
 * send, which builds the report and passes it to a helper along with the callbacks that set the
 * next phase. A failure leaves the form state untouched, so the next try starts from the same
 * words.
 */
import { useEffect, useId, useState } from 'react';
import { asDataUrl } from '../../helpers';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { isOnline } from '../../online';
import type { TextKey } from '../../textKeys';
import { isFeedbackAvailable, sendNoReaction, sendToSlack } from '../../utils/FeedbackHelper';
import { ActionButton, ActionButtonColors } from '../ActionButton';
import { AnswerButtons } from '../AnswerButtons';
import { classes } from '../ButtonBase';
import type { BodyProps } from '../dialogs/bodyProps';
import { takeFocus } from '../dialogs/focus';
import { type FeedbackForm, feedbackLevels, feedbackTypes, makeReport, type Reaction } from './report';
import { SVGIcon } from './SVGIcon';
import { rgba } from './utils';

const log = getLogger('feedback');

/**
 * Each reaction is also handed to SVGIcon as the picture's name, so a new one needs a case there.
 */
const faces: { reaction: Reaction; label: TextKey; colour: string }[] = [
  { reaction: 'smile', label: 'I like it', colour: '#187a3c' },
  { reaction: 'frown', label: 'I do not like it', colour: '#c22b2b' },
];

/** Reports travel as one message; a photo straight from a camera would be too large for it. */
const largestImageBytes = 2_000_000;

/** On a phone the form is longer than the screen. */
const bringIntoSight = (element: HTMLElement | null): void => element?.scrollIntoView({ block: 'center' });

/**
 * Type and level start with the first entry of their lists, so a report has both even if nobody
 * touches them. The reaction starts as null, which is how send knows that no face was chosen.
 */
const emptyForm: FeedbackForm = {
  reaction: null,
  selectedType: feedbackTypes[0],
  level: feedbackLevels[0],
  message: '',
  email: '',
  image: null,
  withDiagnostics: false,
};

interface ChoiceProps<Value extends TextKey> {
  label: string;
  values: readonly Value[];
  chosen: Value;
  onChoose: (value: Value) => void;
}

/**
 * Each value is both the option's value and its translation key: people see their own language,
 * while the form keeps the untranslated text. The cast holds because the options are made from
 * values alone.
 */
function Choice<Value extends TextKey>({ label, values, chosen, onChoose }: ChoiceProps<Value>) {
  const id = useId();
  return (
    <div className="dialog_field">
      <label htmlFor={id}>{label}</label>
      <select id={id} value={chosen} onChange={(event) => onChoose(event.target.value as Value)}>
        {values.map((value) => (
          <option key={value} value={value}>
            {i18n.t<TextKey>(value)}
          </option>
        ))}
      </select>
    </div>
  );
}

/**
 * Takes the place of the form, and with it of the field or button that had the keyboard, so the
 * Close button takes the focus as it appears. The status role has the message read out.
 */
const Closing = ({ message, leave }: { message: string; leave: () => void }) => (
  <>
    <p className="dialog_message" role="status">
      {message}
    </p>
    <div className="dialog_buttons">
      <ActionButton
        ref={takeFocus}
        label={i18n.t('Close')}
        color={ActionButtonColors.blue}
        onClickCallback={leave}
      />
    </div>
  </>
);

/** Sends the maker a report: a face, a few words and, if the person agrees, facts that help to find the fault. */
export default function SlackFeedback({ leave }: BodyProps<'feedback'>) {
  const [form, setForm] = useState(emptyForm);
  // Goes from writing to sending, then to sent or failed. From failed, another try leads back to
  // sending; nothing leads out of sent.
  const [phase, setPhase] = useState<'writing' | 'sending' | 'sent' | 'failed'>('writing');
  // Assumed until the check has answered, so that no warning flashes up when the dialog opens.
  const [hasInternet, setHasInternet] = useState(true);
  const [imageError, setImageError] = useState(false);
  const messageId = useId();
  const emailId = useId();
  // Merges into the current state, not into the one of the render that made the handler: a picture
  // that takes a while to read must not undo words typed meanwhile.
  const change = (part: Partial<FeedbackForm>) => setForm((current) => ({ ...current, ...part }));

  // Asked once, when the dialog opens. The answer only shows or hides a notice; sending is not
  // held back by it.
  useEffect(() => {
    let isOpen = true;
    void isOnline().then((online) => {
      // The dialog may have gone before the answer comes, which is then dropped.
      if (!isOpen) return;
      if (online) log.info('passed internet check');
      else log.error('unable to access internet');
      setHasInternet(online);
    });
    return () => {
      isOpen = false;
    };
  }, []);

  // The early returns stand below all the hooks, since React needs the same hooks in the same
  // order at every render.
  if (!isFeedbackAvailable()) return <Closing message={i18n.t('No feedback service')} leave={leave} />;
  if (phase === 'sent')
    return <Closing message={i18n.t('Thank you! Your message is on its way.')} leave={leave} />;

  // A face alone is enough, and so are words, but not blanks. A picture, an address or a changed
  // type does not count by itself.
  const hasSomethingToSay = form.reaction !== null || form.message.trim() !== '';
  const canSend = hasSomethingToSay && phase !== 'sending';
  const send = async () => {
    // Enter in a field asks too.
    if (!canSend) return;
    // Set before the report is built, as collecting the diagnostics can take time: the button is
    // off and a second Enter is ignored from the next render on.
    setPhase('sending');
    // The report is made from the form as it was when send was called, so whatever is typed during
    // the sending is not in it. Without a face, sendNoReaction takes the report in place of
    // sendToSlack.
    await (form.reaction ? sendToSlack : sendNoReaction)(
      await makeReport(form),
      () => setPhase('sent'),
      () => setPhase('failed'),
    );
  };
  const takeImage = async (file: File | undefined) => {
    // No file, as after a cancelled choice, counts as fitting: it clears both the complaint and
    // the picture. The type is tested because accept is only a hint to the file chooser. A picture
    // of exactly 2,000,000 bytes still passes.
    const fits = !file || (file.type.startsWith('image/') && file.size <= largestImageBytes);
    setImageError(!fits);
    // A file that does not fit also removes the picture chosen before it, so the report never
    // carries one that the complaint seems to be about.
    change({ image: file && fits ? await asDataUrl(file) : null });
  };

  return (
    <form
      className="dialog_form feedback"
      onSubmit={(event) => {
        // Keeps the browser from leaving the page with a submit of its own, which would end the
        // dialog and lose the words.
        event.preventDefault();
        void send();
      }}
    >
      <div className="feedback_faces">
        {faces.map(({ reaction, label, colour }) => (
          <button
            key={reaction}
            type="button"
            className={classes('feedback_face', form.reaction === reaction && 'is_chosen')}
            style={form.reaction === reaction ? { background: rgba(colour, 0.12) } : undefined}
            aria-pressed={form.reaction === reaction}
            aria-label={i18n.t(label)}
            onClick={() => change({ reaction })}
          >
            <SVGIcon
              name={reaction}
              fill={colour}
              selectedName={form.reaction ?? ''}
              width="56"
              height="56"
            />
          </button>
        ))}
      </div>
      <div className="dialog_field">
        <label htmlFor={messageId}>{i18n.t('What happened?')}</label>
        <textarea
          id={messageId}
          rows={3}
          dir="auto"
          value={form.message}
          onChange={(event) => change({ message: event.target.value })}
        />
      </div>
      <div className="dialog_sizes">
        <Choice
          label={i18n.t('What is it about?')}
          values={feedbackTypes}
          chosen={form.selectedType}
          onChoose={(selectedType) => change({ selectedType })}
        />
        <Choice
          label={i18n.t('How much does it bother you?')}
          values={feedbackLevels}
          chosen={form.level}
          onChoose={(level) => change({ level })}
        />
      </div>
      <div className="dialog_field">
        <label htmlFor={emailId}>{i18n.t("A grown-up's e-mail address, for an answer")}</label>
        <input
          id={emailId}
          type="email"
          value={form.email}
          onChange={(event) => change({ email: event.target.value })}
        />
      </div>
      <label className="dialog_field">
        {i18n.t('A picture')}
        <input type="file" accept="image/*" onChange={(event) => void takeImage(event.target.files?.[0])} />
        {imageError && <span className="dialog_complaint">{i18n.t('Please choose a smaller picture.')}</span>}
      </label>
      <label className="dialog_check">
        <input
          type="checkbox"
          checked={form.withDiagnostics}
          onChange={(event) => change({ withDiagnostics: event.target.checked })}
        />
        {i18n.t('Send facts about this computer and the robot, to find the fault')}
      </label>
      {phase === 'failed' && (
        <p ref={bringIntoSight} className="dialog_complaint" role="alert">
          {i18n.t('The message could not be sent. Your words are still here: try again in a moment.')}
        </p>
      )}
      {!hasInternet && phase !== 'failed' && (
        <p className="dialog_complaint">{i18n.t('There is no internet right now.')}</p>
      )}
      <AnswerButtons
        label={i18n.t(phase === 'sending' ? 'Sending ...' : 'Send')}
        isActive={canSend}
        onAccept={() => void send()}
        onDecline={leave}
      />
    </form>
  );
}

import { type ReactNode, useEffect, useState } from 'react';
import { isNewerVersion } from '../appVersionInfo';
import { createDialogHost } from '../controls/dialogs';
import { notice } from '../controls/dialogs/buttons';
import { inTurn } from '../controls/dialogs/inTurn';
import { i18n } from '../i18n';
import { currentLine } from '../lines';
import { getLocalStorageVersion, setLocalStorageVersion } from '../StorageInterface';
import { settings } from '../settings';
import { tourController } from '../Tour/TourController';
import { currentTargetName } from '../targetPlatform';
import type { Blurb } from '../WhatsNewData/records';
import {
  getWhatsNewData,
  startWhatsNew,
  VERSION_KEY,
  type WhatsNewEntry,
} from '../WhatsNewData/WhatsNewData';
import { ActionButton, ActionButtonColors } from './ActionButton';
import { ANNOUNCEMENTPORTAL } from './Announcement';
import { DialogLayer } from './dialogs/DialogLayer';
import { OutsideLink } from './smallButtons';

const host = createDialogHost();

/** What the browser's storage answers for a version that it has never kept. */
const neverShown = '0.0.0.0';

/** The part of each line up to its last colon stands out: it says what the line is about. */
export const interceptStyling = ({ content }: Blurb): ReactNode =>
  content.split('\n').map((line, index) => {
    const end = line.lastIndexOf(':') + 1;
    return (
      // biome-ignore lint/suspicious/noArrayIndexKey: the lines of a text never move
      <p key={index}>
        {end > 0 && <strong>{line.slice(0, end)}</strong>}
        {line.slice(end)}
      </p>
    );
  });

const isEmailAddress = (text: string): boolean => /^[^\s@]+@[^\s@]+\.[^\s@]+$/.test(text);

/** In milliseconds. */
const answerLimit = 15_000;

function NewsletterSignUp() {
  const [email, setEmail] = useState('');
  const [hasFailed, setHasFailed] = useState(false);
  const signUp = async () => {
    const form = new FormData();
    form.set('EMAIL', email);
    form.set('subscribe', 'Subscribe');
    try {
      const signal = AbortSignal.timeout(answerLimit);
      await fetch(settings.mailingList, { method: 'POST', body: form, mode: 'no-cors', signal });
      setEmail('');
      setHasFailed(false);
    } catch {
      setHasFailed(true);
    }
  };
  return (
    <form
      className="whats_new_sign_up"
      onSubmit={(event) => {
        event.preventDefault();
        if (isEmailAddress(email)) void signUp();
      }}
    >
      <label className="dialog_field">
        {i18n.t('News by e-mail, for teachers and parents')}
        <input
          type="email"
          placeholder="name@school.org"
          value={email}
          onChange={(event) => setEmail(event.target.value)}
        />
      </label>
      <ActionButton
        label={i18n.t('Sign up')}
        color={ActionButtonColors.blue}
        isActive={isEmailAddress(email)}
        onClickCallback={() => void signUp()}
      />
      {hasFailed && (
        <p className="dialog_complaint" role="alert">
          {i18n.t('There is no internet right now.')}
        </p>
      )}
    </form>
  );
}

/** The built-in news are written in English; their translations are among the program's texts. */
const inReadersLanguage = (blurb: Blurb): Blurb =>
  i18n.exists(blurb.content) ? { ...blurb, content: i18n.t(blurb.content) } : blurb;

const BlurbView = ({ blurb }: { blurb: Blurb }) => (
  <article className="whats_new_blurb">
    {blurb.img && <img src={blurb.img} alt="" draggable={false} />}
    <div>
      {interceptStyling(inReadersLanguage(blurb))}
      <OutsideLink label={i18n.t('Learn More')} address={blurb.url} />
    </div>
  </article>
);

const WhatsNewPrompt = ({ entry, isWelcome }: { entry: WhatsNewEntry; isWelcome?: boolean }) => (
  <div className="whats_new">
    {isWelcome && (
      <>
        <p>{i18n.t('Here you tell your robot what to do.')}</p>
        <h3>{i18n.t("What's new")}</h3>
      </>
    )}
    {entry.blurbs.map((blurb) => (
      <BlurbView key={`${blurb.img}${blurb.content}`} blurb={blurb} />
    ))}
    {settings.mailingList && <NewsletterSignUp />}
  </div>
);

/** Shown instead of the news when the program is opened for the first time. */
const welcome = (news: WhatsNewEntry): Promise<void> =>
  notice(host, {
    title: i18n.t('Welcome to {{line}}!', { line: currentTargetName }),
    message: <WhatsNewPrompt entry={news} isWelcome />,
  });

export const WHATSNEWPORTAL = {
  renderPrompt: host.renderPrompt,
  close: (): void => host.close(),
  getCurrentLanguage: (): string => i18n.language,

  /** Shows the given news, or the newest there are. */
  async showWhatsNew(entry?: WhatsNewEntry): Promise<void> {
    const news = entry ?? (await getWhatsNewData(i18n.languages));
    if (!news) return;
    const title = i18n.t("What's new in {{line}}", { line: currentTargetName });
    await notice(host, { title, message: <WhatsNewPrompt entry={news} /> });
  },

  /** Once at start: each version's news are shown by themselves a single time, read or not. */
  async showWhatsNewIfNewVersion(): Promise<void> {
    const news = await getWhatsNewData(i18n.languages);
    if (!news) return;
    const lastShown = await getLocalStorageVersion(VERSION_KEY);
    if (!isNewerVersion(news.forVersion, lastShown)) return;
    await setLocalStorageVersion(VERSION_KEY, news.forVersion);
    await inTurn(() => {
      if (currentLine.virtualOnly) return ANNOUNCEMENTPORTAL.showAnnouncement();
      return lastShown === neverShown ? welcome(news) : WHATSNEWPORTAL.showWhatsNew(news);
    });
  },
};

/** What greets people at start: the news of a new version, then, on the first visit, the way round the window. */
let hasGreeted = false;
async function greet(): Promise<void> {
  void startWhatsNew();
  await WHATSNEWPORTAL.showWhatsNewIfNewVersion();
  await inTurn(async () => {
    await tourController.startIntroTourIfNotSeen();
    await tourController.whenOver();
  });
}

export function WhatsNew() {
  useEffect(() => {
    if (hasGreeted) return;
    hasGreeted = true;
    void greet();
  }, []);
  return <DialogLayer host={host} />;
}

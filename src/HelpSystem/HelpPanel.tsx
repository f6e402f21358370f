import { useEffect, useRef } from 'react';
import { appState } from '../AppInfo';
import { speak } from '../controls/aside';
import { helpStore } from '../controls/help';
import { RIGHT_PANEL_CONTROL } from '../controls/panels';
import { i18n } from '../i18n';
import { tourController } from '../Tour/TourController';
import { useLate } from '../useLate';
import { useStore } from '../useStore';
import { ActionButton, ActionButtonColors } from '../widget/ActionButton';
import { Icon } from '../widget/Icon';
import { late } from '../widget/late';
import { BlockPicture } from './BlockPicture';
import { blockFence, exampleFence } from './helpTexts';
import { Markdown, markdownRenderer } from './Markdown';
import { usesHelpSite } from './sitePages';

const drawings = {
  [blockFence]: (type: string) => <BlockPicture type={type.trim()} />,
  [exampleFence]: (type: string) => <BlockPicture type={type.trim()} isExample />,
};

const HelpSite = late(async () => (await import('./HelpSite')).HelpSite);

const Candidates = late(
  async () => (await import('../texteditor/components/help/HelpSystemCommandCandidates')).default,
);

/** The tour points at what the side panel may cover. */
function showRound(): void {
  RIGHT_PANEL_CONTROL.close();
  void tourController.startIntroTourIfPossible();
}

function Hint() {
  const isText = appState.getAppState().mode === 'Text';
  return (
    <div className="help_hint">
      <Icon name="help" sizeStyle="48px" />
      <p>{i18n.t(isText ? 'PickCommand' : 'PickBlock')}</p>
      {!isText && (
        <ActionButton
          label={i18n.t('Show me round')}
          color={ActionButtonColors.blue}
          onClickCallback={showRound}
        />
      )}
    </div>
  );
}

/** A text, whose first sentence a screen reader says for each block that the keyboard passes. Whoever wants more goes there. */
function Page({ text }: { text: string }) {
  const place = useRef<HTMLDivElement>(null);
  // The first text is drawn only once its renderer is there.
  const render = useLate(markdownRenderer);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is read from what is drawn
  useEffect(() => {
    const words = place.current?.querySelector('p')?.textContent ?? '';
    const [sentence] = /^.+?([.!?؟](?=\s|$)|[。！？]|$)/.exec(words) ?? [];
    if (sentence) speak(sentence);
  }, [text, render]);
  return (
    <div ref={place}>
      <Markdown text={text} fences={drawings} />
    </div>
  );
}

/** The side panel's Help display. It stays in the window while the panel is closed and keeps what it shows. */
export function HelpPanel({ isShowing }: { isShowing: boolean }) {
  const { markdown, commandCandidates, pinned } = useStore(helpStore);
  const root = useRef<HTMLElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text is read from its beginning
  useEffect(() => {
    root.current?.scrollTo({ top: 0 });
  }, [markdown]);
  // The site's form follows the network and the language also while something else is on show.
  const isOnSite = usesHelpSite();
  // The cursor may pass a word with several meanings while a page is kept.
  const hasCandidates = commandCandidates.length > 0 && !(isOnSite && pinned);
  return (
    <>
      {isOnSite && <HelpSite isShowing={isShowing && !hasCandidates} />}
      {isShowing && (!isOnSite || hasCandidates) && (
        <section
          ref={root}
          id="helper_tab"
          className="help_panel"
          data-each-press
          aria-label={i18n.t('Help')}
        >
          {markdown && <Page text={markdown} />}
          {!markdown && !hasCandidates && <Hint />}
          {hasCandidates && <Candidates candidates={commandCandidates} />}
        </section>
      )}
    </>
  );
}

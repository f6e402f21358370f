import { lazy, Suspense, useEffect, useRef } from 'react';
import { appState } from '../AppInfo';
import { helpStore } from '../controls/help';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { Icon } from '../widget/Icon';
import { BlockPicture } from './BlockPicture';
import { startHelp } from './HelpSystemManager';
import { blockFence, exampleFence } from './helpTexts';
import { Markdown } from './Markdown';
import { usesHelpSite } from './sitePages';

const drawings = {
  [blockFence]: (type: string) => <BlockPicture type={type.trim()} />,
  [exampleFence]: (type: string) => <BlockPicture type={type.trim()} isExample />,
};

const HelpSite = lazy(async () => ({ default: (await import('./HelpSite')).HelpSite }));

const Hint = () => (
  <div className="help_hint">
    <Icon name="help" sizeStyle="48px" />
    <p>{i18n.t(appState.getAppState().mode === 'Text' ? 'PickCommand' : 'PickBlock')}</p>
  </div>
);

/** The side panel's Help display. It stays in the window while the panel is closed and keeps what it shows. */
export function HelpPanel({ isShowing }: { isShowing: boolean }) {
  const { markdown } = useStore(helpStore);
  const root = useRef<HTMLElement>(null);
  useEffect(startHelp, []);
  // biome-ignore lint/correctness/useExhaustiveDependencies: a new text is read from its beginning
  useEffect(() => {
    root.current?.scrollTo({ top: 0 });
  }, [markdown]);
  if (!isShowing) return null;
  if (usesHelpSite()) {
    return (
      <Suspense>
        <HelpSite />
      </Suspense>
    );
  }
  return (
    <section ref={root} id="helper_tab" className="help_panel" aria-live="polite" aria-label={i18n.t('Help')}>
      {markdown ? <Markdown text={markdown} fences={drawings} /> : <Hint />}
    </section>
  );
}

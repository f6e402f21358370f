/*
 * Draws a strip whose button opens and closes the console below it. Whether it is open stands in
 * consoleDockStore, so other code can open it too. The newest line is told to show while the dock
 * is closed, the full console while it is open.
 */
import { useRef } from 'react';
import { flushSync } from 'react-dom';
import { consoleDockStore } from '../controls/console';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { ButtonBase, classes } from '../widget/ButtonBase';
import { Icon } from '../widget/Icon';
import { NewestLine, PrintConsole, SpokenText } from './console/PrintConsole';

/** The strip below the program that opens into the console. */
export function ConsoleDock() {
  const { isOpen } = useStore(consoleDockStore);
  const dock = useRef<HTMLElement>(null);
  const toggle = () => {
    // Rendered at once: the body stays hidden until React has drawn the change, and scrolling
    // before that would go by the height of the closed strip.
    flushSync(() => consoleDockStore.set({ isOpen: !isOpen }));
    // In an enlarged page it opens below the edge of the window.
    dock.current?.scrollIntoView({ block: 'nearest' });
  };
  return (
    <section
      ref={dock}
      className={classes('console_dock', isOpen && 'is_open')}
      aria-label={i18n.t('Console')}
    >
      <ButtonBase
        domClassName="console_dock_toggle"
        icon="console"
        label={i18n.t('Console')}
        isExpanded={isOpen}
        onClickCallback={toggle}
      >
        <NewestLine isShowing={!isOpen} />
        <Icon name={isOpen ? 'chevronDown' : 'chevronUp'} sizeStyle="18px" />
      </ButtonBase>
      <div className="console_dock_body" hidden={!isOpen}>
        <PrintConsole isShowing={isOpen} />
      </div>
      <SpokenText />
    </section>
  );
}

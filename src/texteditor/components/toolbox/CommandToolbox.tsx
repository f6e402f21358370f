/** The robot's commands beside the editor: a strip of categories, and their sections. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { useEffect, useLayoutEffect, useRef, useState } from 'react';
import { appState } from '../../../AppInfo';
import { getHighlighter } from '../../../HighlighterInterface';
import { i18n } from '../../../i18n';
import { currentLine, devicesPanelFor } from '../../../lines';
import { getLogger } from '../../../logger';
import { useStore } from '../../../useStore';
import { ButtonBase, classes } from '../../../widget/ButtonBase';
import { customEnumStore } from '../../autocomplete/IntellisenseDB';
import { currentLanguage, robotTextStore } from '../../robotText';
import { getFilteredHelpCommandList } from '../help/helpSystemData';
import { CommandList } from './CommandList';
import { getCategoryIcon, groupCommands, groupName } from './helpers/categoryUtils';
import { createSections } from './helpers/sections';
import './toolbox.css';

const log = getLogger('CommandToolbox');

/** In an editor area narrower than this, in pixels, the commands lie over the program and give way to it. */
const narrowWidth = 1100;

/**
 * Worked out anew at each call, so a double click on a heading opens the groups there are by then,
 * not those of the first render.
 */
const currentGroups = () => groupCommands(getFilteredHelpCommandList());

function CategoryItem({ id, selected, change }: { id: string; selected: boolean; change(): void }) {
  const { sign, colour } = getCategoryIcon(id);
  const item = useRef<HTMLButtonElement>(null);
  // A section that is opened by its heading may have its picture out of sight.
  useEffect(() => {
    // Scrolls by the least amount, and not at all if the picture is already in full view.
    if (selected) item.current?.scrollIntoView({ block: 'nearest' });
  }, [selected]);
  return (
    <button
      ref={item}
      type="button"
      className={classes('categoryItem', selected && 'active')}
      aria-pressed={selected}
      aria-label={i18n.t('text.category', { name: groupName(id) })}
      onClick={change}
    >
      <span className="categoryItem_disc" style={{ backgroundColor: colour }}>
        <svg viewBox="0 0 24 24" aria-hidden="true">
          <path d={sign} />
        </svg>
      </span>
      {groupName(id)}
    </button>
  );
}

const lacksDevices = () =>
  !!devicesPanelFor(appState.getAppState()) && RerozIonfigManager.currentConfiguration.length === 0;

export function CommandToolbox() {
  // The returned values are not used. Subscribing renders the toolbox again when either store
  // changes, and the groups and the language are then read afresh.
  useStore(robotTextStore);
  useStore(customEnumStore);
  const groups = currentGroups();
  // Created once, so the open sections survive later changes of the groups. The first group of the
  // first render starts open; with no groups, none does.
  const [sections] = useState(() =>
    createSections(groups[0]?.key, () => currentGroups().map(({ key }) => key)),
  );
  const { marked } = useStore(sections.store);
  const [isOpen, setOpen] = useState(true);
  const [isNarrow, setNarrow] = useState(false);
  const [, setColoured] = useState(false);
  const root = useRef<HTMLElement>(null);

  // Only the new render matters: it makes the commands run `highlightCode` again once the
  // highlighter is there. A failure is logged and the list stays as it was.
  useEffect(() => {
    getHighlighter().then(
      () => setColoured(true),
      (error: unknown) => log.warn('the commands stay without colours:', error),
    );
  }, []);
  // The first measurement comes before the browser paints, so a narrow area does not flash an open
  // list. A width of 1099 counts as narrow, 1100 does not.
  useLayoutEffect(() => {
    const area = root.current?.parentElement;
    if (!area) return;
    const measure = () => setNarrow(area.clientWidth < narrowWidth);
    const observer = new ResizeObserver(measure);
    observer.observe(area);
    measure();
    return () => observer.disconnect();
  }, []);
  // Runs on mount and when the width crosses the limit: going narrow closes the list and going
  // wide opens it, whatever was chosen by hand. Resizing on one side of the limit leaves that
  // choice alone.
  useLayoutEffect(() => setOpen(!isNarrow), [isNarrow]);
  useEffect(() => {
    const area = root.current?.parentElement;
    if (!area || !isNarrow || !isOpen) return;
    // What is typed would be hidden behind the commands.
    const giveWay = ({ target }: KeyboardEvent) => {
      if (!root.current?.contains(target as Node)) setOpen(false);
    };
    // Capturing lets this hear a key before the editor inside the area, which stops some keys from
    // going further.
    area.addEventListener('keydown', giveWay, true);
    return () => area.removeEventListener('keydown', giveWay, true);
  }, [isNarrow, isOpen]);

  // A hidden list needs `showAlone`, because `select` takes a second press on the same picture as
  // a wish to close. With 'motion' chosen and open, hiding the list and pressing 'motion' again
  // would bring back a list with `activeKeys` empty.
  function choose(key: string): void {
    if (isOpen) sections.select(key);
    else sections.showAlone(key);
    setOpen(true);
  }

  return (
    <nav
      ref={root}
      className={classes(
        'command_toolbox',
        isNarrow && 'is_narrow',
        currentLine.robots.brain.hasLongCommands && 'is_wide',
      )}
      aria-label={i18n.t('text.commands')}
    >
      <div className="emptyLeftPanel">
        <ButtonBase
          icon={isOpen ? 'chevronStart' : 'chevronEnd'}
          spokenLabel={i18n.t(isOpen ? 'text.hideCommands' : 'text.showCommands')}
          isExpanded={isOpen}
          onClickCallback={() => setOpen(!isOpen)}
        />
        {groups.map(({ key }) => (
          <CategoryItem key={key} id={key} selected={isOpen && key === marked} change={() => choose(key)} />
        ))}
      </div>
      {isOpen && (
        <CommandList
          groups={groups}
          sections={sections}
          language={currentLanguage()}
          hint={lacksDevices() ? i18n.t('text.addDevices') : undefined}
          onTryToolboxHide={() => setOpen(!isNarrow)}
        />
      )}
    </nav>
  );
}

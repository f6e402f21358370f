/*
 * Draws the command groups as an accordion whose state lives outside it, in the store of
 * `sections`. A press on a heading changes that store, and `activeKeys` then decides which
 * sections show their commands. Where the change also sets `scrollTo`, an effect brings that
 * heading to the top of the list. A mouse click on a heading takes effect after a short wait, so
 * that a double click can cancel it and open all groups instead.
 */
import { useEffect, useRef } from 'react';
import { i18n } from '../../../i18n';
import type { TextLanguage } from '../../../lines/types';
import { useStore } from '../../../useStore';
import { Icon } from '../../../widget/Icon';
import type { CommandRecord } from '../help/catalogue';
import { Command } from './DraggableCommands';
import { type CategoryGroup, getCategoryIcon, groupName } from './helpers/categoryUtils';
import type { Sections } from './helpers/sections';

interface CommandListProps {
  groups: CategoryGroup[];
  sections: Sections;
  language: TextLanguage;
  hint?: string;
  onTryToolboxHide(): void;
}

/** One section for each category. */
export function CommandList({ groups, sections, hint, ...forCommands }: CommandListProps) {
  const { activeKeys, scrollTo } = useStore(sections.store);
  const list = useRef<HTMLDivElement>(null);
  // Nothing runs on mount: the function itself is the cleanup. The sections outlive this list, so
  // a click still waiting when the list is hidden would otherwise toggle a section afterwards.
  useEffect(() => sections.cancelClicks, [sections]);
  // The record is compared by identity, so a new one with the same key scrolls again, while
  // closing a section keeps the old record and moves nothing.
  useEffect(() => {
    const section =
      scrollTo && document.getElementById(`accordion-header-${scrollTo.key}`)?.closest('section');
    if (section) list.current?.scrollTo({ top: section.offsetTop });
  }, [scrollTo]);

  // Gives false for no commands, which React draws as nothing, so a group with only subcategories
  // gets no empty list.
  const listOf = (commands: CommandRecord[]) =>
    commands.length > 0 && (
      <ul>
        {commands.map((command) => (
          <Command key={command.key} command={command} {...forCommands} />
        ))}
      </ul>
    );
  return (
    <div ref={list} className="toolbox_sections">
      {hint && <p className="toolbox_hint">{hint}</p>}
      {groups.map(({ key, directCommands, subCategories }) => {
        const isOpen = activeKeys.includes(key);
        return (
          <section key={key}>
            <button
              type="button"
              id={`accordion-header-${key}`}
              className="toolbox_heading"
              style={{ borderInlineStartColor: getCategoryIcon(key).colour }}
              aria-expanded={isOpen}
              aria-label={i18n.t('text.section', { name: groupName(key) })}
              // A key makes no double click, so it need not wait for one.
              onClick={({ detail }) =>
                detail === 0 ? sections.toggle(key) : sections.handleHeaderClick(key)
              }
              onDoubleClick={() => sections.handleHeaderDoubleClick(key)}
            >
              {groupName(key)}
              <Icon name={isOpen ? 'chevronUp' : 'chevronDown'} sizeStyle="20px" />
            </button>
            {isOpen && listOf(directCommands)}
            {isOpen &&
              subCategories.map(({ key, commandList }) => (
                <div key={key}>
                  <p className="toolbox_kind">{groupName(key)}</p>
                  {listOf(commandList)}
                </div>
              ))}
          </section>
        );
      })}
    </div>
  );
}

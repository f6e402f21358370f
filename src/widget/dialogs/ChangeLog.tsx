/*
 * Draws what a reader learns about versions: a scrollable list of past changes, and the present
 * version set beside the next. The text of an entry is picked by changeText for the current
 * language and then drawn as Markdown. Neither component keeps state; they show what their caller
 * passes.
 */
import type { ChangeLogEntry } from '../../controls/dialogs';
import { Markdown } from '../../HelpSystem/Markdown';
import { i18n } from '../../i18n';
import { changeText } from './changeLogs';

interface ChangeLogProps {
  /**
   * An empty list counts as still loading. The versions are React keys, so no two entries may
   * share one.
   */
  entries: ChangeLogEntry[];
  /** Stands before each version's number. */
  prefix?: string;
}

/** What changed in each version. */
export const ChangeLog = ({ entries, prefix = '' }: ChangeLogProps) => (
  <section className="change_log">
    <h3>{i18n.t('Changelog')}</h3>
    {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long list must be scrollable from the keyboard */}
    <div className="change_log_list" tabIndex={0}>
      {entries.map((entry) => (
        <div key={entry.version}>
          <strong>
            {prefix}
            {entry.version}
          </strong>
          <Markdown text={changeText(entry, i18n.language)} />
        </div>
      ))}
      {entries.length === 0 && i18n.t('Loading')}
    </div>
  </section>
);

export const Versions = ({ current, next }: { current: string; next: string }) => (
  <dl className="versions">
    <dt>{i18n.t('You have')}</dt>
    <dd>{current}</dd>
    <dt>{i18n.t('New version')}</dt>
    <dd>{next}</dd>
  </dl>
);

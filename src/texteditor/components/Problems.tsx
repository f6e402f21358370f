/** The panel below an editor: what was found wrong, to click on and to copy. */
import { type ReactNode, useEffect, useState } from 'react';
import { consoleDockStore } from '../../controls/console';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ButtonBase, classes } from '../../widget/ButtonBase';
import { Icon } from '../../widget/Icon';
import { countProblems, isWorkedOn, type Problem, problemsStore } from '../problems';

/**
 * `title` is also the React key of its button, so two tabs of one panel need different titles.
 */
interface Tab {
  title: string;
  badges?: ReactNode;
  content: ReactNode;
}

/**
 * Reads the store at the moment of the call, so callbacks that are registered only once still see
 * the present state.
 */
const isConsoleOpen = () => consoleDockStore.get().isOpen;

/**
 * Holds which tab is chosen and whether the panel is unfolded. Besides its own buttons, two things
 * from outside change the latter: the console folds it, and the event "ErrorPanel.Expand" unfolds
 * it. `startsOpen` counts only at the first render.
 */
function Tabs({ tabs, startsOpen, isEmpty }: { tabs: Tab[]; startsOpen: boolean; isEmpty: boolean }) {
  // Folding the panel leaves this index alone, so unfolding shows the tab that was chosen last.
  const [activeIndex, switchTab] = useState(0);
  // The console says the same, and who closes it has read that.
  const [isTabOpen, setOpen] = useState(startsOpen && !isConsoleOpen());
  // Only an open console has an effect here; when it closes, the list does not come back by
  // itself. What `subscribe` returns is the effect's cleanup.
  useEffect(() => consoleDockStore.subscribe(() => isConsoleOpen() && setOpen(false)), []);
  // The updater form is needed because the effect runs once and would otherwise keep the
  // `isTabOpen` of the first render. A list that is open stays so; a folded one opens only if the
  // console is closed.
  useEffect(
    () =>
      GlobalEventSystem.subscribe('ErrorPanel.Expand', () => setOpen((isOpen) => isOpen || !isConsoleOpen())),
    [],
  );
  return (
    <section className={classes('UITabs', isEmpty && 'is_empty')} aria-label={i18n.t('text.problems')}>
      <div className="UITabs_titles">
        {tabs.map(({ title, badges }, index) => (
          <ButtonBase
            key={title}
            label={title}
            isPressed={isTabOpen && index === activeIndex}
            onClickCallback={() => {
              // Choosing a tab also unfolds the panel, and unlike the event it does not ask
              // whether the console is open.
              switchTab(index);
              setOpen(true);
            }}
          >
            {badges}
          </ButtonBase>
        ))}
        <ButtonBase
          domClassName="UITabs_toggle"
          icon={isTabOpen ? 'chevronDown' : 'chevronUp'}
          spokenLabel={i18n.t(isTabOpen ? 'text.hideProblems' : 'text.showProblems')}
          isExpanded={isTabOpen}
          onClickCallback={() => setOpen(!isTabOpen)}
        />
      </div>
      {isTabOpen && (
        <div className="UIContent" aria-live="polite">
          {tabs[activeIndex]?.content}
        </div>
      )}
    </section>
  );
}

interface ProblemsProps {
  fileName: string;
  /** In a program of blocks the lines of a finding are not those that people see. */
  isOfBlocks?: boolean;
  /**
   * Gets the whole problem; the panel itself moves no cursor.
   */
  onChoose(problem: Problem): void;
}

/** The message, and where it belongs. */
const described = ({ message, place, column }: Problem): string =>
  place < 1 ? message : `${message} (${place}, ${Math.max(1, column)})`;

/**
 * Reads the problems from the store and prepares two views of them, a list to click on and a plain
 * report to copy. Both are built at each render, and `Tabs` shows the chosen one.
 */
export function Problems({ fileName, isOfBlocks = false, onChoose }: ProblemsProps) {
  const { problems } = useStore(problemsStore);
  const count = countProblems(problems);
  // A count of 0 gives `false`, which React leaves out, so no badge with a zero appears.
  const badges = (['error', 'warning'] as const).map(
    (type) =>
      count[type] > 0 && (
        <span
          key={type}
          className={`problem_badge is_${type}`}
          role="img"
          aria-label={i18n.t(`text.count.${type}`, { number: count[type] })}
        >
          {count[type]}
        </span>
      ),
  );
  const list = (
    <ul className="problem_list">
      {problems.map((problem) => (
        <li key={problem.key}>
          <button
            type="button"
            className={isWorkedOn(problem) ? undefined : `is_${problem.type}`}
            onClick={() => onChoose(problem)}
          >
            <Icon name={isWorkedOn(problem) ? 'pencil' : problem.type} sizeStyle="20px" />
            <span dir="auto">
              {isOfBlocks ? problem.blockMessage || problem.message : described(problem)}
            </span>
          </button>
        </li>
      ))}
    </ul>
  );
  // A finding at place 3, column 5 becomes "main.py:3:5: error: no colon". With a place below 1
  // the position is left out: "main.py: error: no colon". Line breaks in a message turn into
  // spaces, so each problem keeps to one line.
  const lines = problems.map(
    ({ place, column, type, message }) =>
      `${fileName}${place < 1 ? '' : `:${place}:${column}`}: ${type}: ${message.replaceAll('\n', ' ')}`,
  );
  const report = (
    <textarea readOnly dir="ltr" rows={6} aria-label={i18n.t('text.report')} value={lines.join('\n')} />
  );
  // This is `false` as soon as there is a problem, and `none || list` below then falls through to
  // the real content.
  const none = problems.length === 0 && <p>{i18n.t('text.noProblems')}</p>;
  const tabs = [
    { title: i18n.t('text.problems'), badges, content: none || list },
    { title: i18n.t('text.report'), content: none || report },
  ];
  return <Tabs tabs={tabs} startsOpen={!isOfBlocks} isEmpty={problems.length === 0} />;
}

/*
 * Shows a button for each command that a searched word may mean, and a click opens the help of the
 * chosen one by its key. The names may look alike; the key is what tells the commands apart.
 */
import type { CommandCandidate } from '../../../controls/help';
import { i18n } from '../../../i18n';
import { setCurrentCommandSelected } from './commandHelp';

/** The commands that one word may mean. */
export default function HelpSystemCommandCandidates({
  candidates,
}: {
  candidates: readonly CommandCandidate[];
}) {
  return (
    <div className="command_candidates">
      <p>{i18n.t('text.whichCommand')}</p>
      {candidates.map(({ key, name }) => (
        <button
          key={key}
          type="button"
          dir="ltr"
          className="commandCandidateList"
          onClick={() => setCurrentCommandSelected(key)}
        >
          {name}
        </button>
      ))}
    </div>
  );
}

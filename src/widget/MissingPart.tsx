import { type Obstacle, whyMissing } from '@pelmora/basics';
import { useEffect, useState } from 'react';
import { loadPageAgain } from '../controls/missingFiles';
import { i18n } from '../i18n';
import { atNextChance, needsNewPage, obstacleWords } from '../lateFiles';
import type { TextKey } from '../textKeys';
import { ActionButton, ActionButtonColors } from './ActionButton';

interface MissingPartProps {
  /** Says what is missing, for when the server does not answer. */
  words?: TextKey;
  tryAgain(): void;
}

/** Stands in the place of a part that could not be fetched. It tries again by itself, too. */
export function MissingPart({ words = 'panel.missing', tryAgain }: MissingPartProps) {
  const [reason, setReason] = useState<Obstacle>('noAnswer');
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is gone with the next try
  useEffect(() => {
    void whyMissing().then(setReason);
    return atNextChance(tryAgain);
  }, []);
  const [label, act] = needsNewPage(reason)
    ? (['panel.loadAgain', loadPageAgain] as const)
    : (['Try again', tryAgain] as const);
  return (
    <>
      <p>{i18n.t(obstacleWords[reason] ?? words)}</p>
      <ActionButton label={i18n.t(label)} color={ActionButtonColors.blue} onClickCallback={act} />
    </>
  );
}

import { whyMissing } from '@pelmora/basics';
import { useEffect, useState } from 'react';
import { loadPageAgain } from '../controls/missingFiles';
import { i18n } from '../i18n';
import { atNextChance } from '../lateFiles';
import type { TextKey } from '../textKeys';
import { ActionButton, ActionButtonColors } from './ActionButton';

const blue = ActionButtonColors.blue;

interface MissingPartProps {
  /** Says what is missing, for when the server does not answer. */
  words?: TextKey;
  tryAgain(): void;
}

/** Stands in the place of a part that could not be fetched. It tries again by itself, too. */
export function MissingPart({ words = 'panel.missing', tryAgain }: MissingPartProps) {
  const [reason, setReason] = useState<Awaited<ReturnType<typeof whyMissing>>>('noAnswer');
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is gone with the next try
  useEffect(() => {
    void whyMissing().then(setReason);
    return atNextChance(tryAgain);
  }, []);
  if (reason === 'newVersion') {
    return (
      <>
        <p>{i18n.t('panel.newVersion')}</p>
        <ActionButton label={i18n.t('panel.loadAgain')} color={blue} onClickCallback={loadPageAgain} />
      </>
    );
  }
  return (
    <>
      <p>{i18n.t(reason === 'otherPage' ? 'panel.otherPage' : words)}</p>
      <ActionButton label={i18n.t('Try again')} color={blue} onClickCallback={tryAgain} />
    </>
  );
}

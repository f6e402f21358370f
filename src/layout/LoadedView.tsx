import { type ComponentType, useEffect, useState } from 'react';
import { i18n } from '../i18n';
import type { View } from '../lines/types';
import { getLogger } from '../logger';
import { ActionButton, ActionButtonColors } from '../widget/ActionButton';
import { PanelGuard } from '../widget/PanelGuard';

const log = getLogger('LoadedView');

type Outcome = { of: View; Part?: ComponentType<{ isShowing: boolean }> };

interface LoadedViewProps {
  view: View | undefined;
  isShowing?: boolean;
  /** Its place is large, and would look broken while it stays empty. */
  tellsOfLoading?: boolean;
}

/** A view that is fetched when it is first shown, and then stays. If it does not arrive, it says so and can be tried again. */
export function LoadedView({ view, isShowing = true, tellsOfLoading }: LoadedViewProps) {
  const [outcome, setOutcome] = useState<Outcome>();
  const isKnown = outcome !== undefined && outcome.of === view;
  useEffect(() => {
    if (!view || !isShowing || isKnown) return;
    let isWanted = true;
    view().then(
      (Part) => isWanted && setOutcome({ of: view, Part }),
      (error: unknown) => {
        log.warn('a part of the window could not be loaded:', error);
        if (isWanted) setOutcome({ of: view });
      },
    );
    return () => {
      isWanted = false;
    };
  }, [view, isShowing, isKnown]);
  if (!isKnown) return tellsOfLoading && <p className="empty_place is_loading">{i18n.t('Loading')}</p>;
  return outcome.Part ? (
    <PanelGuard>
      <outcome.Part isShowing={isShowing} />
    </PanelGuard>
  ) : (
    <div className="empty_place" role="alert">
      <p>{i18n.t('panel.failed')}</p>
      <ActionButton
        label={i18n.t('Try again')}
        color={ActionButtonColors.blue}
        onClickCallback={() => setOutcome(undefined)}
      />
    </div>
  );
}

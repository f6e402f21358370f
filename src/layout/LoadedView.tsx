import { type ComponentType, Suspense, useState } from 'react';
import { i18n } from '../i18n';
import type { View } from '../lines/types';
import { late } from '../widget/late';
import { PanelGuard } from '../widget/PanelGuard';

interface LoadedViewProps {
  view: View | undefined;
  isShowing?: boolean;
  /** Its place is large, and would look broken while it stays empty. */
  tellsOfLoading?: boolean;
  isOverlay?: boolean;
}

interface LoadedPart {
  Part: ComponentType<{ isShowing: boolean }>;
  key: number;
}

const parts = new Map<View, LoadedPart>();

function partOf(view: View): LoadedPart {
  const part = parts.get(view) ?? { Part: late(view), key: parts.size };
  parts.set(view, part);
  return part;
}

/** A view that is fetched when it is first shown, and then stays. */
export function LoadedView({ view, isShowing = true, tellsOfLoading, isOverlay }: LoadedViewProps) {
  const [shown, setShown] = useState<View>();
  if (view && isShowing && shown !== view) setShown(() => view);
  const waiting = tellsOfLoading && <p className="empty_place is_loading">{i18n.t('Loading')}</p>;
  if (!view || shown !== view) return waiting;
  const { Part, key } = partOf(view);
  return (
    // The failure of one view is not the next one's.
    <PanelGuard key={key} isOverlay={isOverlay}>
      <Suspense fallback={waiting}>
        <Part isShowing={isShowing} />
      </Suspense>
    </PanelGuard>
  );
}

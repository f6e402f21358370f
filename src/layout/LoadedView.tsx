import { type ReactNode, useState } from 'react';
import { i18n } from '../i18n';
import type { View } from '../lines/types';
import { useLate } from '../useLate';
import { PanelGuard } from '../widget/PanelGuard';

interface LoadedViewProps {
  view: View | undefined;
  isShowing?: boolean;
  /** Its place is large, and would look broken while it stays empty. */
  tellsOfLoading?: boolean;
  /** It will have the keyboard. Until then a key that comes too early presses nothing else. */
  takesKeyboard?: boolean;
  isOverlay?: boolean;
}

const keys = new Map<View, number>();

function keyOf(view: View): number {
  const key = keys.get(view) ?? keys.size;
  keys.set(view, key);
  return key;
}

interface PartProps {
  view: View;
  isShowing: boolean;
  waiting: ReactNode;
}

function Part({ view, isShowing, waiting }: PartProps) {
  const Loaded = useLate(view);
  return Loaded ? <Loaded isShowing={isShowing} /> : waiting;
}

const takeKeyboard = (place: HTMLElement | null) => place?.focus({ preventScroll: true });

/** A view that is fetched when it is first shown, and then stays. */
export function LoadedView({
  view,
  isShowing = true,
  tellsOfLoading,
  takesKeyboard,
  isOverlay,
}: LoadedViewProps) {
  const [shown, setShown] = useState<View>();
  if (view && isShowing && shown !== view) setShown(() => view);
  const waiting = tellsOfLoading && (
    <p className="empty_place is_loading" tabIndex={-1} ref={takesKeyboard ? takeKeyboard : undefined}>
      {i18n.t('Loading')}
    </p>
  );
  if (!view || shown !== view) return waiting;
  return (
    // The failure of one view is not the next one's.
    <PanelGuard key={keyOf(view)} isOverlay={isOverlay}>
      <Part view={view} isShowing={isShowing} waiting={waiting} />
    </PanelGuard>
  );
}

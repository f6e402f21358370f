import type { ReactNode } from 'react';
import { sceneWindowStore } from '../controls/scenes';
import { useStore } from '../useStore';

/**
 * What a list of examples covers. Neither the keyboard nor a screen reader gets there until the list is closed. The outer element
 * belongs to the menus: each hides it while it is open, and shows it again when it closes, whoever else has hidden it.
 */
export function Coverable({ children }: { children: ReactNode }) {
  const isCovered = useStore(sceneWindowStore).scene !== null;
  return (
    <div className="coverable">
      <div className="coverable" inert={isCovered}>
        {children}
      </div>
    </div>
  );
}

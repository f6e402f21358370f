import { useEffect } from 'react';
import { KeyboardShortcutManager } from '../Accessibility/KeyboardShortcutManager';
import { currentLine } from '../lines';
import { AIVisionModal } from '../widget/AIVisionModal';
import { Announcement } from '../widget/Announcement';
import { BlockEditorModals } from '../widget/BlockEditorModals';
import { Modal } from '../widget/Modal';
import { WhatsNew } from '../widget/WhatsNew';
import { LoadedView } from './LoadedView';
import { TutorialVideoPortal } from './portals/TutorialVideoPortal';
import { ScenePortal } from './scenes/ScenePortal';

/** What lies over the window, and the keys that work in all of it. */
export function Overlays({ isCovered }: { isCovered: boolean }) {
  useEffect(() => {
    const shortcuts = KeyboardShortcutManager.getInstance();
    return () => shortcuts.destroy();
  }, []);
  return (
    <>
      <ScenePortal />
      {currentLine.overlays?.map((view, place) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: a line's list never changes
        <LoadedView key={place} view={view} isShowing={!isCovered} isOverlay />
      ))}
      {!isCovered && <TutorialVideoPortal />}
      <AIVisionModal />
      <Modal />
      <BlockEditorModals />
      <WhatsNew />
      <Announcement />
    </>
  );
}

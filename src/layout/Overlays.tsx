import { useEffect } from 'react';
import { KeyboardShortcutManager } from '../Accessibility/KeyboardShortcutManager';
import { AIVisionModal } from '../widget/AIVisionModal';
import { Announcement } from '../widget/Announcement';
import { BlockEditorModals } from '../widget/BlockEditorModals';
import { Modal } from '../widget/Modal';
import { WhatsNew } from '../widget/WhatsNew';
import { ScenePortal } from './scenes/ScenePortal';

/** What lies over the window, and the keys that work in all of it. */
export function Overlays() {
  useEffect(() => {
    const shortcuts = KeyboardShortcutManager.getInstance();
    return () => shortcuts.destroy();
  }, []);
  return (
    <>
      <ScenePortal />
      <AIVisionModal />
      <Modal />
      <BlockEditorModals />
      <WhatsNew />
      <Announcement />
    </>
  );
}

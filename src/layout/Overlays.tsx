import { useEffect } from 'react';
import { KeyboardShortcutManager } from '../Accessibility/KeyboardShortcutManager';
import { spokenStore } from '../controls/aside';
import { useStore } from '../useStore';
import { AIVisionModal } from '../widget/AIVisionModal';
import { Announcement } from '../widget/Announcement';
import { BlockEditorModals } from '../widget/BlockEditorModals';
import { followFocus } from '../widget/dialogs/focus';
import { Modal } from '../widget/Modal';
import { WhatsNew } from '../widget/WhatsNew';
import { ScenePortal } from './scenes/ScenePortal';

/** Menus and dialogs leave what is marked so to screen readers. */
const Spoken = () => (
  <p className="only_spoken" role="status" data-live-announcer="true">
    {useStore(spokenStore).words}
  </p>
);

/** What lies over the window, and the keys that work in all of it. */
export function Overlays() {
  useEffect(followFocus, []);
  useEffect(() => {
    const shortcuts = KeyboardShortcutManager.getInstance();
    return () => shortcuts.destroy();
  }, []);
  return (
    <>
      <Spoken />
      <ScenePortal />
      <AIVisionModal />
      <Modal />
      <BlockEditorModals />
      <WhatsNew />
      <Announcement />
    </>
  );
}

import { useEffect, useSyncExternalStore } from 'react';
import { I18nProvider } from 'react-aria-components/I18nProvider';
import { KeyboardShortcutManager } from '../Accessibility/KeyboardShortcutManager';
import { sceneWindowStore } from '../controls/scenes';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { AIVisionModal } from '../widget/AIVisionModal';
import { Announcement } from '../widget/Announcement';
import { BlockEditorModals } from '../widget/BlockEditorModals';
import { Modal } from '../widget/Modal';
import { WhatsNew } from '../widget/WhatsNew';
import { AppBody } from './AppBody';
import { ScenePortal } from './scenes/ScenePortal';
import { TutorialPortal } from './scenes/TutorialPortal';
import { TopMenu } from './TopMenu';

const subscribe = (onChange: () => void) => {
  i18n.on('languageChanged', onChange);
  return () => i18n.off('languageChanged', onChange);
};

/** The whole main window. A change of language draws all of it again, open menus included. */
export function MasterWrapper() {
  const language = useSyncExternalStore(subscribe, () => i18n.language);
  const isCovered = useStore(sceneWindowStore).scene !== null;
  useEffect(() => {
    const shortcuts = KeyboardShortcutManager.getInstance();
    return () => shortcuts.destroy();
  }, []);
  return (
    <I18nProvider locale={language}>
      <div id="master_wrapper" className="flex_column noselect">
        <TopMenu isCovered={isCovered} />
        <AppBody isCovered={isCovered} />
        <ScenePortal />
        {!isCovered && <TutorialPortal />}
        <AIVisionModal />
        <Modal />
        <BlockEditorModals />
        <WhatsNew />
        <Announcement />
      </div>
    </I18nProvider>
  );
}

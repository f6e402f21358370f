/*
 * Draws the slot menu and the button that downloads or builds. The menu's options are made anew on
 * each render from the getters in `program`, which are plain calls, so the store subscriptions
 * keep the ticks and the slot number current. `downloadStore` turns the button off while a
 * download is busy.
 */
import { menuStore, topMenuStore } from '../../controls/topMenu';
import { projectManager } from '../../FileSys/ProjectManager';
import { i18n } from '../../i18n';
import { useAppState } from '../../useAppState';
import { useStore } from '../../useStore';
import { DropdownMenu, type MenuOption } from '../../widget/DropdownMenu';
import { ToolBarButton, ToolBarDivider } from '../../widget/ToolBarButton';
import { controllerStore } from './controllerLink';
import { downloadOrBuild, downloadStore, offersBuild } from './download';
import { blockLanguages, chooseSlot, currentLanguage, currentSlot, slotCount } from './program';
import './controller.css';

const languageNames = { python: 'Python', cpp: 'C++' };

/**
 * Slots count from 0 in the code and from 1 for people: with 4 slots, the ids run from `slot_0` to
 * `slot_3` and the labels from 1 to 4. Only the last one has `rule` set.
 */
function slotOptions(isBlocks: boolean): MenuOption[] {
  const slots = Array.from({ length: slotCount() }, (_, slot) => ({
    id: `slot_${slot}`,
    label: i18n.t('slot.number', { slot: slot + 1 }),
    isSelected: slot === currentSlot(),
    rule: slot === slotCount() - 1,
    callback: () => chooseSlot(slot),
  }));
  const submenu = blockLanguages().map((language) => ({
    id: `send_as_${language}`,
    label: languageNames[language],
    isSelected: language === currentLanguage(),
    rule: false,
    // Without an open project, the choice does nothing.
    callback: () => projectManager.currentProject?.setDownloadLangauge(language),
  }));
  // The language is offered only for block programs, and only when there are at least two to
  // choose from.
  return isBlocks && submenu.length > 1
    ? [...slots, { id: 'send_as', label: i18n.t('slot.sendAs'), submenu }]
    : slots;
}

/** Where on the controller the program goes, and the button that sends it there. */
export function DownloadButtons() {
  const { mode, targetMode } = useAppState();
  const { platform } = useStore(controllerStore);
  const { isBusy } = useStore(downloadStore);
  useStore(topMenuStore);
  // An opened menu shows how things are now.
  useStore(menuStore);
  if (!platform || targetMode === 'Virtual') return null;
  // Changes only the button's look and words; the press calls `downloadOrBuild` either way.
  const showBuild = offersBuild();
  return (
    <>
      <DropdownMenu
        id="slot_menu"
        domClassName="toolbar_btn tool_slot"
        label={i18n.t('Slot')}
        options={slotOptions(mode === 'Blocks')}
      >
        <span className="tool_slot_number">{currentSlot() + 1}</span>
      </DropdownMenu>
      <ToolBarButton
        id="toolbar_download_button"
        domClassName={showBuild ? 'tool_build' : 'tool_download'}
        icon={showBuild ? 'build' : 'download'}
        label={i18n.t(showBuild ? 'Build' : 'Download')}
        isActive={!isBusy}
        onClickCallback={downloadOrBuild}
      />
      <ToolBarDivider />
    </>
  );
}

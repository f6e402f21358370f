/** The Tools menu: how the program looks, sounds and reads, and what there is to know about it. */
import { appState } from '../../AppInfo';
import { blockEditorPort } from '../../controls/blockEditor';
import { MODALCONTROL } from '../../controls/dialogs';
import { topMenuStore } from '../../controls/topMenu';
import { sendGAEvent } from '../../GA';
import { sendResearchMenuEvent } from '../../GA/ResearchEvents';
import { i18n } from '../../i18n';
import { allLocales } from '../../languages';
import { currentLine } from '../../lines';
import { getLogger } from '../../logger';
import { showsKeys } from '../../platformInfo';
import { storageInterface } from '../../StorageInterface';
import { settings } from '../../settings';
import type { TextKey } from '../../textKeys';
import type { MenuOption } from '../../widget/DropdownMenu';
import { cachedList } from './cachedList';
import { lineToolsStore } from './lineTools';

const log = getLogger('toolsMenu');

/** The stored text that gives each group of logic blocks a category of its own. Any other text means one category. */
const logicExpanded = 'enabled';
/**
 * Shared with the code that stores the choice, so that the menu reads back the same entry that was
 * written.
 */
export const logicLayoutKey = 'expandLogicCategory';
const storedLogicLayout = () => storageInterface.readKey(logicLayoutKey);

/** Blocks click when they are moved. */
const muteKey = 'blockeditor_mute';
/**
 * Only the exact text "true" silences the blocks; with anything else stored they click.
 */
const areBlocksMute = () => storageInterface.readKey(muteKey) === 'true';

/**
 * Whether the blocks were mute before is also whether they sound afterwards. If "true" is stored,
 * "false" is written and the sounds are enabled. Without a connected block editor only the stored
 * value changes.
 */
function switchBlockSounds(): void {
  const isOn = areBlocksMute();
  storageInterface.writeKey(muteKey, String(!isOn));
  blockEditorPort.current?.setSoundsEnabled(isOn);
}

/**
 * A line with an article gets the knowledge base's address, a slash and that article. A line that
 * sets nothing gets the knowledge base itself, and "curriculum" leads to another site altogether.
 */
function learnAddress(): string {
  const { learn } = currentLine;
  if (learn === 'curriculum') return settings.curriculumSite;
  return learn ? `${settings.knowledgeBase}/${learn.article}` : settings.knowledgeBase;
}

const noteLearning = () => sendGAEvent('Open Learn', 'Learn Actions', 1, 'Toolbar');

export interface ToolsActions {
  themes: readonly { key: string; labelKey: TextKey }[];
  currentTheme(): string;
  setBlockEditorTheme(theme: string): void;
  /**
   * The selected row follows the stored text and not the app state, so this has to write the value
   * under logicLayoutKey for the mark to move.
   */
  setLogicLayout(value: string): void;
  /** The languages that have texts. */
  languages(): string[];
  /**
   * Asked for each time the key is made, that is, at each call of getToolsMenuOptions, and again
   * when the rows are built.
   */
  shortcutOptions(): MenuOption[];
  showBlockKeys(): void;
  stopSpeech(): void;
  showWhatsNew(): void;
}

const logicLayouts: [string, TextKey][] = [
  ['disabled', 'One group'],
  [logicExpanded, 'A group for each kind'],
];

export function createToolsMenu(actions: ToolsActions) {
  const choice = (id: string, label: string, isSelected: boolean, callback: () => void): MenuOption => ({
    id,
    label,
    isSelected,
    rule: false,
    callback,
  });

  // Rows that depend on a condition are either an option or false, which keeps the order of the
  // menu readable in one list. The speech row has its rule only when no shortcuts row comes after
  // it.
  function buildToolsMenuOptions(): MenuOption[] {
    const { t } = i18n;
    const theme = actions.currentTheme();
    // Compared as a yes or no, so that one layout is selected whatever is stored. With an unknown
    // text this is false: "disabled" gives false === false and is marked, "enabled" gives true ===
    // false and is not.
    const isExpanded = storedLogicLayout() === logicExpanded;
    const languages = actions.languages();
    const shortcuts = actions.shortcutOptions();
    const hasBlocks = appState.getAppState().mode === 'Blocks';
    const rows: (MenuOption | false)[] = [
      ...lineToolsStore.get().groups.flatMap((group) => group.options()),
      {
        id: 'tools_theme',
        label: t('Colours'),
        icon: 'theme',
        rule: false,
        submenu: actions.themes.map(({ key, labelKey }) =>
          choice(`theme_${key}`, t(labelKey), key === theme, () => actions.setBlockEditorTheme(key)),
        ),
      },
      hasBlocks && {
        id: 'tools_logic',
        label: t('Logic blocks'),
        icon: 'logic',
        rule: false,
        submenu: logicLayouts.map(([value, label]) =>
          choice(`logic_${value}`, t(label), (value === logicExpanded) === isExpanded, () =>
            actions.setLogicLayout(value),
          ),
        ),
      },
      hasBlocks && {
        id: 'tools_block_sounds',
        label: t(areBlocksMute() ? 'Let blocks click' : 'Silence the blocks'),
        icon: 'sounds',
        rule: false,
        callback: switchBlockSounds,
      },
      languages.length > 1 && {
        id: 'tools_language',
        label: t('Language'),
        icon: 'language',
        rule: false,
        submenu: languages.map((code) =>
          choice(`language_${code}`, allLocales[code]?.name ?? code, code === i18n.language, () => {
            // The promise is not handed back to the menu, so a failure has to be dealt with here:
            // the log keeps the cause, and people get a message.
            i18n.changeLanguage(code).catch((error: unknown) => {
              log.warn('the texts could not be loaded', error);
              MODALCONTROL.alert(t('There is no internet right now.'));
            });
          }),
        ),
      },
      {
        id: 'tools_speech',
        label: t('Speech settings'),
        icon: 'speech',
        rule: !showsKeys(),
        callback: () => {
          MODALCONTROL.showSpeechSettings();
          actions.stopSpeech();
          sendResearchMenuEvent('menuSelect', 'tools', 'speech settings');
        },
      },
      showsKeys() && {
        id: 'tools_shortcuts',
        label: t('Keyboard shortcuts'),
        icon: 'keyboard',
        submenu: [
          ...(hasBlocks
            ? [{ id: 'block_keys', label: t('Blocks with the keyboard'), callback: actions.showBlockKeys }]
            : []),
          ...shortcuts,
        ],
      },
      {
        id: 'tools_whats_new',
        label: t("What's new"),
        icon: 'gift',
        rule: false,
        callback: actions.showWhatsNew,
      },
      settings.feedbackService !== '' && {
        id: 'tools_feedback',
        label: t('Feedback'),
        icon: 'message',
        rule: false,
        callback: MODALCONTROL.showFeedback,
      },
      {
        id: 'tools_learn',
        label: t('Learn'),
        icon: 'book',
        rule: false,
        address: learnAddress(),
        callback: noteLearning,
      },
      currentLine.virtualOnly === true && {
        id: 'tools_product_page',
        label: t('Product page'),
        icon: 'info',
        rule: false,
        address: settings.productPage,
      },
      { id: 'tools_credits', label: t('Credits'), icon: 'people', callback: MODALCONTROL.showCredits },
    ];
    // Takes out the rows whose condition did not hold, so callers get options only.
    return rows.filter((row) => row !== false);
  }

  // Holds what the rows are made from, because the kept list is built anew only when this text
  // differs. After the blocks are silenced, one part turns from "false" to "true", and the next
  // call builds the row that lets them click again. A new row that depends on further state needs
  // that state in here, too. Rows from a product line are covered by the key of their group.
  const key = () => {
    const { mode, targetGen } = appState.getAppState();
    const { appMode } = topMenuStore.get();
    const shown = [
      storedLogicLayout(),
      areBlocksMute(),
      actions.currentTheme(),
      ...actions.shortcutOptions().map(({ label }) => label),
      ...lineToolsStore.get().groups.map((group) => group.key()),
    ];
    return [i18n.language, appMode, mode, targetGen, ...shown].join('-');
  };
  // As with the File menu, the first answers the kept list while the key stays the same, and the
  // second builds at each call.
  return { getToolsMenuOptions: cachedList(key, buildToolsMenuOptions), buildToolsMenuOptions };
}

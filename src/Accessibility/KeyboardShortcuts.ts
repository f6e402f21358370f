/** The actions that have a key combination, and which of them each product line has. */
import type { DesktopZoom } from '../../applications/desktop/DesktopAPI';
import { appState } from '../AppInfo';
import { focusPalette } from '../BlockEditor/Core/focusPalette';
import { MAIN_PANEL_CONTROL } from '../controls/panels';
import { downloadPort } from '../controls/toolbar';
import { sendResearchMenuEvent } from '../GA/ResearchEvents';
import { i18n } from '../i18n';
import { describeKeys, stopKeys } from '../keyCombinations';
import { projectActions } from '../layout/projectActions';
import { playLabel } from '../layout/toolbar/playLabel';
import { pressStop, runControl } from '../layout/toolbar/runs';
import { redo, undo } from '../layout/topMenu/history';
import { currentLine, robotFor } from '../lines';
import { getLogger } from '../logger';
import { OSisMac, PlatformIsDesktop } from '../platformInfo';
import type { TextKey } from '../textKeys';
import type { MenuOption } from '../widget/DropdownMenu';
import type { ShortcutReach } from './reach';

const log = getLogger('KeyboardShortcuts');

export interface KeyboardShortcut {
  /** Translation key of its name. */
  title: TextKey;
  callback: () => void;
  showInTopMenu: boolean;
  /** The keys as people read them on this system. */
  readonly keybindings: string;
  /** The keys as the program matches them. */
  keys: string;
  reach: ShortcutReach;
  /** Without it the keys keep the meaning that the browser gives them, and the menu does not list them. */
  isAvailable: () => boolean;
}

const always = () => true;

const shortcut = (
  title: TextKey | (() => TextKey),
  keys: string,
  callback: () => void,
  rest: Partial<KeyboardShortcut> = {},
): KeyboardShortcut => ({
  keys,
  callback,
  showInTopMenu: true,
  reach: 'window',
  isAvailable: always,
  ...rest,
  get title() {
    return typeof title === 'string' ? title : title();
  },
  get keybindings() {
    return describeKeys(keys);
  },
});

/** Only the desktop shell zooms the whole window. */
const desktopZoom = () => globalThis.desktopAPI?.zoom;
const zoomStep = 0.1;

const zoomShortcut = (title: TextKey, keys: string, operation: keyof DesktopZoom) =>
  shortcut(
    title,
    keys,
    () => {
      try {
        desktopZoom()?.[operation]?.(zoomStep);
      } catch (error) {
        log.debug('the window could not be zoomed', error);
      }
    },
    { showInTopMenu: PlatformIsDesktop, isAvailable: () => Boolean(desktopZoom()?.[operation]) },
  );

function openRunner() {
  const state = appState.getAppState();
  return robotFor(state).runner?.(state);
}

const downloadTitle = () => (downloadPort.current?.offersBuild() ? 'Build' : 'Download');

/** Browsers keep some combinations for themselves, such as Ctrl+N and Ctrl+T: those are not here. */
export const KeyboardShortcuts = {
  startProject: shortcut(playLabel, 'Mod+Shift+Enter', () => void runControl.play()),
  stepProject: shortcut('Step', 'Alt+Enter', () => void runControl.step(), {
    isAvailable: () => openRunner()?.steps === true,
  }),
  stopProject: shortcut('Stop', stopKeys, pressStop, { reach: 'always' }),
  download: shortcut(downloadTitle, 'Mod+Shift+D', () => downloadPort.current?.downloadOrBuild(), {
    isAvailable: () => openRunner()?.downloads !== undefined,
  }),
  takeBlock: shortcut('Take a block', 'Mod+B', focusPalette, {
    isAvailable: () => appState.getAppState().mode === 'Blocks',
  }),
  help: shortcut('Help', 'F1', MAIN_PANEL_CONTROL.openHelp),
  undo: shortcut('Undo', 'Mod+Z', undo, { reach: 'outsideEditors' }),
  redo: shortcut('Redo', 'Mod+Shift+Z', redo, { reach: 'outsideEditors' }),
  /** As on Windows, and as the editors have it. On a Mac it opens the browser's history. */
  redoByY: shortcut('Redo', 'Mod+Y', redo, {
    reach: 'outsideEditors',
    showInTopMenu: false,
    isAvailable: () => !OSisMac,
  }),
  openProject: shortcut('Open ...', 'Mod+O', projectActions.open),
  saveProject: shortcut('Save', 'Mod+S', projectActions.save),
  saveProjectAs: shortcut('Save as ...', 'Mod+Shift+S', projectActions.saveAs),
  zoomIn: zoomShortcut('Zoom in', 'Mod+Plus', 'zoomIn'),
  zoomOut: zoomShortcut('Zoom out', 'Mod+Minus', 'zoomOut'),
  resetZoom: zoomShortcut('Normal size', 'Mod+0', 'resetZoom'),
};

/** The shortcuts for the open project. Python that runs in the page cannot be stepped. */
export function buildShortcuts(): KeyboardShortcut[] {
  const { mode, lang } = appState.getAppState();
  const isLivePython = mode === 'Text' && lang === 'python' && !currentLine.keepsPrograms;
  return Object.values(KeyboardShortcuts).filter(
    (each) => !isLivePython || each !== KeyboardShortcuts.stepProject,
  );
}

export const buildTopMenuShortcutOptions = (): MenuOption[] =>
  buildShortcuts().flatMap(({ title, callback, showInTopMenu, keybindings, isAvailable }, value) =>
    showInTopMenu && isAvailable()
      ? [
          {
            id: `shortcut_${value}`,
            label: i18n.t(title),
            value,
            rule: false,
            keybindings,
            callback() {
              callback();
              sendResearchMenuEvent('menuSelect', 'keyboard', title);
            },
          },
        ]
      : [],
  );

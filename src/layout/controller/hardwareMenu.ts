/** The Tools menu's rows for the controller's own software. */
import { appState } from '../../AppInfo';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { createStore } from '../../store';
import type { TextKey } from '../../textKeys';
import type { MenuOption } from '../../widget/DropdownMenu';
import type { LineTools } from '../topMenu/lineTools';
import { isInApp } from './connect';
import { controllerStore } from './controllerLink';
import { updateBrain, updateBrainToBeta, updateControllerFirmware, updatePythonFiles } from './firmware';

/**
 * The menu asks both predicates again each time it builds its rows, so they read the stores when
 * called and keep no answer of their own.
 */
export interface HardwareAction {
  /**
   * Serves as the row's id as well as its text, so two rows offered together need different keys.
   */
  key: TextKey;
  /** Left out of the menu where this answers false. */
  isOffered(): boolean;
  /**
   * False leaves the row visible but disabled.
   */
  isPossible(): boolean;
  /**
   * The menu drops the result, so a promise returned here is not awaited.
   */
  start(): unknown;
}

const isForBrain = () => appState.getAppState().hardwareTarget === 'brain';
/**
 * Without brain data the comparison gives false, so the update rows stay disabled until a
 * controller has reported.
 */
const takesUpdate = () => controllerStore.get().brainData?.canUpdate === true;

/** A line with further devices adds their rows. */
export const hardwareActions = createStore<{ actions: HardwareAction[] }>({
  actions: [
    {
      key: currentLine.cableGoesTo ? 'Update' : 'hardware.updateBrain',
      isOffered: isForBrain,
      isPossible: takesUpdate,
      start: updateBrain,
    },
    {
      key: 'hardware.betaFirmware',
      isOffered: isForBrain,
      isPossible: takesUpdate,
      start: updateBrainToBeta,
    },
    {
      key: 'hardware.pythonFiles',
      isOffered: () => isForBrain() && controllerStore.get().platform?.kind.lintPython !== undefined,
      isPossible: () => controllerStore.get().brainConnected,
      start: updatePythonFiles,
    },
    {
      key: 'hardware.updateHandheld',
      // Depends on a reported version alone and not on the chosen hardware target, unlike the rows
      // above.
      isOffered: () => controllerStore.get().brainData?.controllerFirmwareVersion !== undefined,
      isPossible: () => true,
      start: () => updateControllerFirmware(true),
    },
  ],
});

const getHardwareSubmenuOptions = (): MenuOption[] =>
  hardwareActions
    .get()
    .actions.filter(({ isOffered }) => isOffered())
    .map(({ key, isPossible, start }) => ({
      id: key,
      label: i18n.t(key),
      rule: false,
      disabled: !isPossible(),
      callback: () => void start(),
    }));

export const hardwareTools: LineTools = {
  // Changes when a row comes, goes or is enabled. Two disabled update rows give
  // "hardware.updateBrain:true,hardware.betaFirmware:true", where true means disabled.
  key: () =>
    getHardwareSubmenuOptions()
      .map(({ id, disabled }) => `${id}:${disabled}`)
      .join(),
  options() {
    // The tablet apps update nothing.
    const submenu = isInApp ? [] : getHardwareSubmenuOptions();
    // With no row on offer the Hardware entry itself is left out, so no empty submenu opens.
    return submenu.length > 0
      ? [{ id: 'tools_hardware', label: i18n.t('Hardware'), icon: 'robot', submenu }]
      : [];
  },
};

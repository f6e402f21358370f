import { appState } from '../AppInfo';
import { settings } from '../settings';

export const compilerSettings = {
  /** C++ goes to the compile service, not to the desktop shell's own compiler. */
  get useCloud(): boolean {
    return appState.getAppState().compMode === 'cloud';
  },
  set useCloud(useCloud: boolean) {
    void appState.setAppState({ compMode: useCloud ? 'cloud' : 'integrated' });
  },
  /** The chosen compiler exists; whether it answers shows only when it is asked. */
  get hasCompiler(): boolean {
    return this.useCloud ? settings.compilerService !== '' : globalThis.desktopAPI?.compiler !== undefined;
  },
};

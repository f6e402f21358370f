/** Starts the page and draws the root view. Also the place where the shared services are offered to the outside. */
import { StrictMode } from 'react';
import { createRoot } from 'react-dom/client';
import { MasterWrapper } from './layout/MasterWrapper';

export { appState } from './AppInfo';
export { MODALCONTROL } from './controls/dialogs';
export { ON_NAME_CHANGE } from './controls/projectName';
export { GlobalEventSystem as GES } from './GlobalEventSystem';
export { openLink } from './helpers';
export { i18n } from './i18n';
export * as PlatformInfo from './platformInfo';

const page = document.getElementById('app');
if (page) {
  createRoot(page).render(
    <StrictMode>
      <MasterWrapper />
    </StrictMode>,
  );
}

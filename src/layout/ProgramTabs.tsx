/** For a robot that can also be driven by hand: the tabs Code and Drive. */
import { type KeyboardEvent, useEffect } from 'react';
import { type AppStateRecord, appState } from '../AppInfo';
import { mainPanelStore } from '../controls/panels';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import { refreshToolboxDebounced } from '../toolboxController';
import { useAppState } from '../useAppState';
import './programTabs.css';

type Tab = AppStateRecord['tabMode'];
const tabs: Tab[] = ['Code', 'Drive'];

/**
 * Asking for the tab that is already shown changes nothing, so a project that loads while Code is
 * open causes no update of the app state.
 */
function show(tabMode: Tab): void {
  if (appState.getAppState().tabMode !== tabMode) void appState.setAppState({ tabMode });
}

/**
 * With two tabs both arrows lead to the same place: the next sibling or, from the last tab, the
 * previous one. Only the focus moves; the tab changes when the focused button is pressed.
 */
function moveOn({ key, currentTarget }: KeyboardEvent<HTMLButtonElement>): void {
  if (key !== 'ArrowLeft' && key !== 'ArrowRight') return;
  const other = currentTarget.nextElementSibling ?? currentTarget.previousElementSibling;
  if (other instanceof HTMLElement) other.focus();
}

export function ProgramTabs() {
  const { tabMode } = useAppState();
  useEffect(() => GlobalEventSystem.subscribe('ProjectManager.ProjectLoad', () => show('Code')), []);
  // Hangs on the app state and not on the click, so a tab changed from elsewhere, as by the
  // project load above, reaches the panel store too. It also runs once on mounting.
  useEffect(() => {
    mainPanelStore.set({ isController: tabMode === 'Drive' });
    if (tabMode === 'Code') refreshToolboxDebounced();
  }, [tabMode]);
  return (
    <div className="program_tabs" role="tablist" aria-label={i18n.t('Program')}>
      {tabs.map((tab) => (
        <button
          key={tab}
          type="button"
          role="tab"
          aria-selected={tab === tabMode}
          tabIndex={tab === tabMode ? 0 : -1}
          onClick={() => show(tab)}
          onKeyDown={moveOn}
        >
          {i18n.t(`pello.tab.${tab}`)}
        </button>
      ))}
    </div>
  );
}

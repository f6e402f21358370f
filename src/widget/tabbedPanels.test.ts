/*
 * Turns panels by name, through the family's shared handle and directly, then compares their state
 * and what they report. Each test makes its own family, because the registry and the first panel
 * belong to the family.
 */
import { expect, test, vi } from 'vitest';
import { createTabFamily } from './tabbedPanels';

test('a panel is turned by its name, and by nobody who took that name later', () => {
  const { TabbedPanelBase, tabControlllerDispatcher, TABCONTROL_UNSAFE } = createTabFamily('currTab', 'info');
  const onTabChange = vi.fn();
  const first = new TabbedPanelBase({ initialTab: 2, tabName: 'code', canCollapse: true, onTabChange });
  const second = new TabbedPanelBase({ tabName: 'code' });
  const state = (panel: typeof first) => [panel.store.get().tab.currTab, panel.store.get().drawerOpened];
  expect([state(first), state(second)]).toEqual([
    [1, true],
    [-1, false],
  ]);
  tabControlllerDispatcher.controllers.get('code')?.changeTab(0);
  TABCONTROL_UNSAFE.changeTab(0);
  // The first call goes from tab 1 to tab 0. The second asks for tab 0 again on a panel that can
  // collapse, so it reports 0 + 1.
  expect(onTabChange.mock.calls).toEqual([
    [{ activeTab: undefined, currTab: 0 }],
    [{ activeTab: 1, currTab: 0 }],
  ]);
  expect(state(second)).toEqual([-1, false]);
  // Turning to no tab still opens the drawer; the end of the transition closes it.
  second.changeTab(-1);
  second.TransitionEnded();
  expect(state(second)).toEqual([-1, false]);
});

test.each([
  ['img/tab.svg', 'img/tab_active.svg'],
  ['tab', '_activetab'],
  [undefined, undefined],
])('the picture of %s while its tab is shown is %s', (path, active) => {
  const { TabbedPanelBase } = createTabFamily('currTab', 'info');
  expect(new TabbedPanelBase().getIconPathForActiveTab(path)).toBe(active);
});

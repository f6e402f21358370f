/*
 * Plays presses on the side panel through the controls, then checks the events they fire and the
 * two stores, which outlive a test and so are reset before each one.
 */
import { afterEach, beforeEach, expect, test } from 'vitest';
import { GlobalEventSystem } from '../GlobalEventSystem';
import {
  MAIN_PANEL_CONTROL,
  mainPanelStore,
  RIGHT_PANEL_CONTROL,
  rightPanelStore,
  SideDisplays,
} from './panels';

const { None, Collapse, Help, Monitor } = SideDisplays;
let heard: SideDisplays[] = [];
const listener = (display: SideDisplays) => heard.push(display);

beforeEach(() => {
  RIGHT_PANEL_CONTROL.close();
  heard = [];
  // Subscribed after the reset, because `close` fires None itself.
  GlobalEventSystem.on('RightPanel.ChangePanel', listener);
});
afterEach(() => GlobalEventSystem.off('RightPanel.ChangePanel', listener));

const isOpen = () => rightPanelStore.get().isOpened;

// Pressing Help twice gives 5, 5, 0: `choose` fires the pressed display, then `close` adds None.
test.each([
  ['the display on show closes the panel', [Help, Help], [Help, Help, None], false],
  ['the close button closes it', [Help, Collapse], [Help, Collapse, None], false],
  ['another display takes its place', [Help, Monitor], [Help, Monitor], true],
])('%s', (_what, pressed, expected, opened) => {
  for (const display of pressed) RIGHT_PANEL_CONTROL.choose(display);
  expect(heard).toEqual(expected);
  expect(isOpen()).toBe(opened);
  // The program's own buttons are there exactly while the panel's are not.
  expect(mainPanelStore.get().sidePanelActive).toBe(opened);
});

// `openHelp` goes through `open`, which does not compare with the display on show as `choose`
// does.
test('asking for help again and again leaves the panel open on Help', () => {
  for (let presses = 0; presses < 3; presses++) MAIN_PANEL_CONTROL.openHelp();
  expect(RIGHT_PANEL_CONTROL.isHelpTabOpened()).toBe(true);
  expect(mainPanelStore.get().sidePanelActive).toBe(true);
});

/*
 * Decides which displays the side panel offers for a project, and how each gets its view.
 * `offeredDisplays` asks every row in turn, passing the robot and the state; a row that answers
 * with nothing is left out. The views are functions that import their modules when called, so
 * offering a display does not load it yet.
 */
import type { AppStateRecord } from '../AppInfo';
import { SideDisplays } from '../controls/panels';
import { devicesPanelFor, robotFor } from '../lines';
import type { Robot, View } from '../lines/types';
import { afterEditorWords } from '../texteditor/afterEditorWords';
import type { TextKey } from '../textKeys';
import type { IconName } from '../widget/Icon';

interface DisplayRow {
  display: SideDisplays;
  labelKey: TextKey;
  icon: IconName;
  /** What it shows; nothing where it is not offered. */
  find(robot: Robot, state: AppStateRecord): View | undefined;
}

/**
 * The import is handed over as a function, so that `afterEditorWords` decides when it starts.
 */
const codeViewer: View = async () =>
  (await afterEditorWords(() => import('../texteditor/CodeViewer'))).loadCodeViewer();
export const help: View = async () => (await import('../HelpSystem/HelpPanel')).HelpPanel;
export const monitor: View = async () => (await import('./monitor/VariableMonitor')).VariableMonitor;

const { TextViewer, RCWizard, TeachPendant, Control, Help, Monitor } = SideDisplays;

/** In the order of their buttons. */
const rows: DisplayRow[] = [
  {
    display: TextViewer,
    labelKey: 'Code',
    icon: 'code',
    // Only a project in blocks gets the code display, and only if its robot has `text`.
    find: ({ text }, { mode }) => (text && mode === 'Blocks' ? codeViewer : undefined),
  },
  { display: RCWizard, labelKey: 'Devices', icon: 'link', find: (_, state) => devicesPanelFor(state) },
  { display: TeachPendant, labelKey: 'Teach', icon: 'controller', find: ({ panels }) => panels.teachPendant },
  { display: Control, labelKey: 'Control', icon: 'robot', find: ({ panels }) => panels.control },
  { display: Help, labelKey: 'Help', icon: 'help', find: () => help },
  {
    display: Monitor,
    labelKey: 'Monitor',
    icon: 'monitor',
    // A robot without `hasLiveValues` gives `undefined` here and keeps its monitor; only a plain
    // `false` takes it away.
    find: (robot, state) => (robot.monitor && robot.hasLiveValues?.(state) !== false ? monitor : undefined),
  },
];

/** The displays of the side panel for the open project. */
export const offeredDisplays = (state: AppStateRecord) =>
  rows.flatMap(({ find, ...row }) => {
    // `find` is taken out of its row and called by itself, so it must not rely on `this`. The
    // result carries the found `view` in its place, and the empty list makes `flatMap` skip the
    // row.
    const view = find(robotFor(state), state);
    return view ? [{ ...row, view }] : [];
  });

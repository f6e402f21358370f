/** The monitor of this build: joined to the robot, the running program, the open project and the palette's check boxes. */

import { type AppStateRecord, appState } from '../AppInfo';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { getMainWorkspace } from '../BlockEditor/Core/registry';
import { blockEditorPort } from '../controls/blockEditor';
import {
  monitorProjectLink,
  monitorStore,
  VariableMonitorController,
  type WatchableValue,
  watchedValuesPort,
} from '../controls/monitor';
import { runControlPort } from '../controls/toolbar';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { robotFor } from '../lines';
import type { Load } from '../lines/types';
import { getLogger } from '../logger';
import { MonitorData } from './MonitorData';
import type { MonitorLine } from './rows';

const log = getLogger('MonitorSystem');

/** The rows of the robot that the open project is for, once they are loaded. Not every robot reports values to this page. */
let robotRows: MonitorLine | undefined;

export const monitorLine: MonitorLine = {
  getSensorValues: () => robotRows?.getSensorValues() ?? {},
  getKey: (blockType, fields) => robotRows?.getKey(blockType, fields),
  refresh: async () => robotRows?.refresh?.(),
  get hasCheckBoxes() {
    return appState.getAppState().mode === 'Blocks' && robotRows?.hasCheckBoxes !== false;
  },
  get whyUnknown() {
    return robotRows?.whyUnknown;
  },
};

export const monitorDataManager = new MonitorData({
  getSensorValues: monitorLine.getSensorValues,
  getDefaultKeys: () => robotRows?.defaultKeys,
  getVariableName: (id) => getMainWorkspace()?.getVariableById(id)?.getName(),
  isTruth: (id) => getMainWorkspace()?.getVariableById(id)?.getType() === BlockEditor.BOOL_VARIABLE_TYPE,
});

const loadedRows = new Map<Load<MonitorLine>, Promise<MonitorLine>>();

async function followRobot(state: AppStateRecord): Promise<void> {
  const load = robotFor(state).monitor;
  if (load && !loadedRows.has(load)) loadedRows.set(load, load());
  try {
    const rows = load && (await loadedRows.get(load));
    if (load === robotFor(appState.getAppState()).monitor) robotRows = rows;
    VariableMonitorController.updateData();
  } catch (error) {
    log.warn('the values of the robot cannot be shown; the next project tries again', error);
    if (load) loadedRows.delete(load);
  }
}

function followProgram(): void {
  const setRunning = (isRunning: boolean) => () => {
    monitorDataManager.virtualIsRunning = isRunning;
  };
  GlobalEventSystem.on('LumoraWindow.InterpreterRunning', setRunning(true));
  GlobalEventSystem.on('LumoraWindow.InterpreterStopped', setRunning(false));
  GlobalEventSystem.on('LumoraWindow.VariableValueUpdates', (records) =>
    monitorDataManager.updateVariables(records),
  );
  GlobalEventSystem.on('LumoraWindow.TimerValueUpdate', (seconds) => {
    monitorDataManager.brainTime = seconds;
  });
}

/** Its variables may be renamed or deleted while they are watched. */
function followProject(): void {
  monitorProjectLink.showMonitorList = ({ sensorList, variableList, complexVarList }) => {
    monitorDataManager.updateVariables([]);
    monitorDataManager.onReset();
    monitorDataManager.loadVariableMonitorSettings(sensorList, variableList, complexVarList);
  };
  blockEditorPort.current?.onProgramChange(VariableMonitorController.updateData);
}

/** The variables or the lists of the open program that can be watched. */
export function programVariables(kind: 'variable' | 'list'): { id: string; name: string }[] {
  const { SCALAR_VARIABLE_TYPE, BOOL_VARIABLE_TYPE, LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE } = BlockEditor;
  const types =
    kind === 'list'
      ? [LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE]
      : [SCALAR_VARIABLE_TYPE, BOOL_VARIABLE_TYPE];
  if (robotRows?.hasVariables === false) return [];
  const all = getMainWorkspace()?.getAllVariables() ?? [];
  return all
    .filter((variable) => types.includes(variable.getType()))
    .map((variable) => ({ id: variable.getId(), name: variable.getName() }));
}

// The check boxes.
function setWatched(value: WatchableValue, watched: boolean): void {
  const manager = monitorDataManager;
  if (value.kind === 'sensor') {
    const key = monitorLine.getKey(value.blockType, value.fields);
    if (key && watched) manager.addAnItemToSensor(key);
    else if (key) manager.removeAnItemFromSensor(key);
  } else if (value.kind === 'list') {
    if (watched) manager.addAnItemToComplexVariables(value.variableId);
    else manager.removeAnItemFromComplexVariables(value.variableId);
  } else if (watched) manager.addAnItemToVariables(value.variableId);
  else manager.removeAnItemFromVariables(value.variableId);
}

function isWatched(value: WatchableValue): boolean {
  const { sensorList, variableList, complexVarList } = monitorDataManager;
  if (value.kind === 'sensor')
    return sensorList.includes(monitorLine.getKey(value.blockType, value.fields) ?? '');
  return (value.kind === 'list' ? complexVarList : variableList).includes(value.variableId);
}

/** The lists are replaced whole with each change, so another list means another choice. */
const choice = () => {
  const { sensorList, variableList, complexVarList } = monitorDataManager;
  return [robotRows, sensorList, variableList, complexVarList];
};

function subscribe(listener: () => void): () => void {
  let known = choice();
  return monitorStore.subscribe(() => {
    const now = choice();
    if (now.every((list, index) => list === known[index])) return;
    known = now;
    listener();
  });
}

/** Called once. Loads the rows of the project's robot, now and whenever it is another. */
export function followRobotValues(): void {
  appState.registerEventListener((state) => void followRobot(state));
  void followRobot(appState.getAppState());
}

/** Called once, after the block editor has started and before the first project. */
export function startMonitor(): void {
  void runControlPort.ready().then(({ store }) => store.subscribe(VariableMonitorController.updateData));
  followProgram();
  followProject();
  watchedValuesPort.connect({ isWatched, setWatched, subscribe });
}

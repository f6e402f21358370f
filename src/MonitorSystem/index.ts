/** The monitor of this build: joined to the robot, the running program, the open project and the palette's check boxes. */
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
import { robotToolbarStore } from '../controls/toolbar';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { OrvaneDibbitPelloSensors } from '../HardwareInterface/controllers/OrvaneDibbitPelloSensors';
import type { SmallRobotStatus } from '../HardwareInterface/PelloDibbit/status';
import { targetIsDibbit } from '../targetPlatform';
import { createDibbitMonitor } from './dibbit';
import { MonitorData, type VariableValueRecord } from './MonitorData';
import type { MonitorLine } from './rows';

/** A bump is over in an instant. It stays on the screen so long, in milliseconds, that people can see it. */
const crashShown = 2000;
let lastCrash = Number.NEGATIVE_INFINITY;

/** The record of the robot's controller, once that is loaded. */
let robot = new OrvaneDibbitPelloSensors();

const dibbitMonitor = createDibbitMonitor(() => ({
  robot,
  isConnected: robotToolbarStore.get().brainConnected,
  isCrashed: performance.now() - lastCrash < crashShown,
  timer: monitorDataManager.brainTime,
}));

/** Robots of the other lines report no values to this page. */
const noSensors: MonitorLine = { getSensorValues: () => ({}), getKey: () => undefined };

export const monitorLine = targetIsDibbit ? dibbitMonitor : noSensors;

export const monitorDataManager = new MonitorData({
  getSensorValues: monitorLine.getSensorValues,
  getVariableName: (id) => getMainWorkspace()?.getVariableById(id)?.getName(),
});

if (targetIsDibbit) {
  void import('../HardwareInterface/controllers/OrvaneDibbitController').then(
    ({ orvaneDibbitController }) => {
      robot = orvaneDibbitController.sensorValues;
    },
  );
}

// The running program.
const setRunning = (isRunning: boolean) => () => {
  monitorDataManager.virtualIsRunning = isRunning;
};
GlobalEventSystem.on('LumoraWindow.InterpreterRunning', setRunning(true));
GlobalEventSystem.on('LumoraWindow.InterpreterStopped', setRunning(false));
GlobalEventSystem.on('LumoraWindow.VariableValueUpdates', (records: VariableValueRecord[]) =>
  monitorDataManager.updateVariables(records),
);
GlobalEventSystem.on('LumoraWindow.TimerValueUpdate', (seconds: number) => {
  monitorDataManager.brainTime = seconds;
});

// The robot.
GlobalEventSystem.on('HWInterface.PelloStatusUpdate', ({ crashed }: SmallRobotStatus) => {
  if (crashed) lastCrash = performance.now();
  monitorDataManager.updatePelloAndDibbitSensors();
});
robotToolbarStore.subscribe(VariableMonitorController.updateData);

// The project. Its variables may be renamed or deleted while they are watched.
monitorProjectLink.showMonitorList = ({ sensorList, variableList, complexVarList }) => {
  monitorDataManager.updateVariables([]);
  monitorDataManager.onReset();
  monitorDataManager.loadVariableMonitorSettings(sensorList, variableList, complexVarList);
};
void blockEditorPort.ready().then((editor) => editor.onProgramChange(VariableMonitorController.updateData));

/** The variables or the lists of the open program. */
export function programVariables(kind: 'variable' | 'list'): { id: string; name: string }[] {
  const { SCALAR_VARIABLE_TYPE, BOOL_VARIABLE_TYPE, LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE } = BlockEditor;
  const types =
    kind === 'list'
      ? [LIST_VARIABLE_TYPE, ARRAY2D_VARIABLE_TYPE]
      : [SCALAR_VARIABLE_TYPE, BOOL_VARIABLE_TYPE];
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
  return [sensorList, variableList, complexVarList];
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

watchedValuesPort.connect({ isWatched, setWatched, subscribe });

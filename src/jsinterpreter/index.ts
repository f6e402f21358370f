/** The step-wise runner with a line's robot behind it. A line's description loads it when it is first asked for. */
import { appState } from '../AppInfo';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { getMainWorkspace } from '../BlockEditor/BlockEditorController';
import { dibbitLive } from '../BlockVM/dibbitLive';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { JSInterpreter, type JSInterpreterObject, type VariableReport } from './JSInterpreter';
import type { RobotInterface } from './robotInterface';

/** The monitor knows variables by what the blocks call them, which the program may have to spell otherwise. */
function withBlockNames(report: VariableReport[]): VariableReport[] {
  const workspace = getMainWorkspace();
  if (!workspace) return report;
  // The two lists have to run in the same order, because a name's place in `inProgram` picks the
  // variable from `variables`.
  const inProgram = BlockEditor.JavaScript.namesOfVariables(workspace);
  const variables = workspace.getAllVariables();
  return report.map((record) => {
    // For a name that belongs to no block variable, `indexOf` gives -1, the lookup is undefined,
    // and the program's own spelling stays.
    const name = variables[inProgram.indexOf(record.name)]?.getName() ?? record.name;
    return { ...record, name, label: name };
  });
}

function tellMonitor(report: VariableReport[]): void {
  GlobalEventSystem.fireEvent('LumoraWindow.VariableValueUpdates', withBlockNames(report));
  // The timer counts milliseconds and the monitor is told seconds, so 1500 goes out as 1.5.
  GlobalEventSystem.fireEvent('LumoraWindow.TimerValueUpdate', JSInterpreter.brainTimer.getTime() / 1000);
}

/**
 * Both loaders hand out the one `JSInterpreter`, so this flag keeps a second load from registering
 * the monitor's listeners again.
 */
let isJoinedToMonitor = false;

function runnerWith(robot: RobotInterface): JSInterpreterObject {
  // Set on each load, even when the listeners are already there, so the robot of the latest load
  // is the one in force.
  JSInterpreter.robot = robot;
  if (!isJoinedToMonitor) {
    isJoinedToMonitor = true;
    JSInterpreter.on('onVarValuesUpdate', tellMonitor);
    GlobalEventSystem.on('Monitor.TimerReset', () => JSInterpreter.brainTimer.reset());
  }
  return JSInterpreter;
}

export async function loadDibbitRunner(): Promise<JSInterpreterObject> {
  const [{ addOrvaneDibbitApis, dibbitBlocks }, { stop }] = await Promise.all([
    import('./orvanedibbitapis'),
    dibbitLive.load(),
  ]);
  const begin = () => {
    dibbitBlocks().setExtensionDefaults();
    // Nothing has to be undone when the run ends, hence the empty list.
    return [];
  };
  return runnerWith({ addApis: addOrvaneDibbitApis, begin, stop });
}

export async function loadPelloRunner(): Promise<JSInterpreterObject> {
  const [{ addOrvanePelloApis }, { pelloController }] = await Promise.all([
    import('./orvanepelloapis'),
    import('../HardwareInterface/controllers/OrvanePelloController'),
  ]);
  return runnerWith({
    addApis: addOrvanePelloApis,
    // Another project or mode is another program.
    begin(runner) {
      // Presses kept from an earlier run would otherwise be told to this program by `pressed`.
      pelloController.untoldPresses.clear();
      const stop = () => void runner.stop();
      appState.registerEventListener(stop);
      // Unregistering takes the same function object that was registered. Without this step, each
      // run would leave its listener behind.
      return [() => appState.unregisterEventListener(stop)];
    },
    stop: () => pelloController.stopPello(),
  });
}

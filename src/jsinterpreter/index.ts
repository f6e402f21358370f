/** The step-wise runner with a line's robot behind it. A line's description loads it when it is first asked for. */
import { appState } from '../AppInfo';
import { dibbitLive } from '../BlockVM/dibbitLive';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { JSInterpreter, type JSInterpreterObject, type VariableReport } from './JSInterpreter';
import type { RobotInterface } from './robotInterface';

function tellMonitor(report: VariableReport[]): void {
  GlobalEventSystem.fireEvent('LumoraWindow.VariableValueUpdates', report);
  GlobalEventSystem.fireEvent('LumoraWindow.TimerValueUpdate', JSInterpreter.brainTimer.getTime() / 1000);
}

function runnerWith(robot: RobotInterface): JSInterpreterObject {
  JSInterpreter.robot = robot;
  JSInterpreter.off('onVarValuesUpdate', tellMonitor);
  JSInterpreter.on('onVarValuesUpdate', tellMonitor);
  return JSInterpreter;
}

export async function loadDibbitRunner(): Promise<JSInterpreterObject> {
  const [{ addOrvaneDibbitApis, dibbitBlocks }, { stop }] = await Promise.all([
    import('./orvanedibbitapis'),
    dibbitLive.load(),
  ]);
  const begin = () => {
    dibbitBlocks().setExtensionDefaults();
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
      const stop = () => void runner.stop();
      appState.registerEventListener(stop);
      return [() => appState.unregisterEventListener(stop)];
    },
    stop: () => pelloController.stopPello(),
  });
}

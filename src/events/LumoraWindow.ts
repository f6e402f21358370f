import type { InterpreterState } from '@pelmora/python-runtime';
import type { MazeData, PlaygroundConfig } from '../FileSys/ProjectData/ProjectRecord';
import type { VariableValueRecord } from '../MonitorSystem/MonitorData';

/** Running programs, wherever they run, and the simulator's playground. */
export interface LumoraWindowEvents {
  'LumoraWindow.InterpreterInit': [];
  'LumoraWindow.InterpreterLoading': [];
  'LumoraWindow.InterpreterRunning': [];
  'LumoraWindow.InterpreterPause': [];
  'LumoraWindow.InterpreterStopped': [];
  'LumoraWindow.VariableValueUpdates': [records: VariableValueRecord[]];
  'LumoraWindow.TimerValueUpdate': [seconds: number];
  'LumoraWindow.InterpreterWaiting': [];
  'PyWorkerVM.InterpreterStatus': [status: InterpreterState];
  'PyWorkerVM.WatchdogEvent': [];
  'JSInterpreterEvents.RunStart': [];

  'LumoraWindow.WorldReady': [isReady: boolean];
  'LumoraWindow.WorldLoaded': [];
  'LumoraWindow.RequestReset': [];
  'LumoraWindow.WorldImageClear': [];
  'LumoraWindow.WorldSetProjectData': [data: MazeData];
  'Playground.Image': [image: string];
  'Playground.Maze': [data: MazeData];
  'Playground.Config': [config: PlaygroundConfig];
}

import type { SensorSnapshot } from '@pelmora/playground-engine';
import type { InterpreterState } from '@pelmora/python-runtime';
import type { PlaygroundConfig } from '../FileSys/ProjectData/ProjectRecord';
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
  /** The monitor shows the timer at 0 again. */
  'Monitor.TimerReset': [];

  'LumoraWindow.WorldReady': [isReady: boolean];
  'LumoraWindow.WorldLoaded': [];
  'LumoraWindow.RequestReset': [];
  'LumoraWindow.WorldImageClear': [];
  'LumoraWindow.WorldSetProjectData': [maze: string];
  'LumoraWindow.WorldSensors': [data: SensorSnapshot];
  'LumoraWindow.WorldCertificate': [address: string];
  'LumoraWindow.WorldImageDownload': [category: string, image: string];
  'LumoraWindow.WorldImageRequest': [];
  'LumoraWindow.WorldMazeDownload': [maze: string];
  'LumoraWindow.WorldMazeRequestUpload': [];
  'Playground.Image': [image: string];
  'Playground.Maze': [maze: string];
  'Playground.Config': [config: PlaygroundConfig];
}

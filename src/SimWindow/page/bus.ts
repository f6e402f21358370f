/** The simulator window's own bus and log. */
import type { CommandId, Feedback, SensorSnapshot } from '@pelmora/playground-engine';
import type { HighlightUpdate, HostRunEnd, PrintAction } from '@pelmora/python-runtime';
import { EventBus } from '../../GlobalEventSystem';
import { getLogger, type Logger } from '../../logger';
import type { SimInterpreterStateEnum, SimPrintColorEnum, WorldNotice } from '../messages';

/**
 * Gives the window's modules one typed event bus and a shared way to get a logger. This interface
 * pairs each event name with the tuple of arguments that goes with it, and `EventBus` takes it as
 * its type parameter, so a new event has to be entered here before it is fired. `SimWorld` turns
 * engine messages into `WorldEvents`, while `requestCertificate` fires the analytics and
 * certificate ones.
 */
export interface SimEvents {
  'Window.resize': [];
  'Window.beforeUnload': [];

  'AppEvents.SetGeneratedCode': [code: string, language: string];
  'AppEvents.StopInterpreter': [];

  'SimInterpreter.InterpreterStatus': [status: SimInterpreterStateEnum];
  'SimInterpreter.RerozIommand': [
    device: string,
    instruction: string,
    param: Record<string, unknown>,
    port: number | undefined,
    id: CommandId,
  ];
  'SimInterpreter.SetPrintConsoleColor': [color: SimPrintColorEnum];
  'SimInterpreter.Print': [actions: PrintAction[]];
  'SimInterpreter.Highlights': [updates: HighlightUpdate[]];
  'SimInterpreter.Variables': [values: Record<string, unknown>];
  'SimInterpreter.RunEnded': [end: HostRunEnd];
  'SimInterpreter.PythonReady': [isReady: boolean];
  /** A stepped program does nothing before its next step. */
  'SimInterpreter.Standstill': [isOn: boolean];
  'SimInterpreter.MomentOver': [id: number, rest: number];
  'SimInterpreter.WatchdogEvent': [];

  'WorldEvents.RerozIommandStatus': [
    device: string,
    instruction: string,
    port: number | undefined,
    id: CommandId,
  ];
  'WorldEvents.RobotSensors': [data: SensorSnapshot];
  'WorldEvents.WorldFeedback': [data: Feedback];
  'WorldEvents.Moment': [id: number, seconds: number];
  'WorldEvents.RequestStop': [];
  'WorldEvents.WorldGAEvent': [action: string, category: string, value: string, label: string];
  'WorldEvents.WorldCertificate': [address: string];
  'WorldEvents.Notice': [notice: WorldNotice];
  /** The engine cannot be loaded, or has broken down. */
  'WorldEvents.Failed': [];
}

/**
 * One instance for as long as the module is loaded: importers share its handlers, and the tests
 * reset the modules to get a fresh one.
 */
export const GlobalSimEventSystem = new EventBus<SimEvents>();

export const historyName = 'SimWindowHistory';

/** Its lines go into the history that the main window can ask for. */
export function getSimLogger(name: string): Logger {
  const log = getLogger(name);
  // Set before the logger is handed out, so that its first line already goes into the history.
  log.setHistoryLogger(historyName);
  return log;
}

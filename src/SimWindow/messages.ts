/** What the main window and the simulator window say to each other. */
import type { EngineMessage, SensorSnapshot } from '@pelmora/playground-engine';
import type { HighlightUpdate, HostRunEnd, InterpreterState, PrintAction } from '@pelmora/python-runtime';

export {
  InterpreterState as SimInterpreterStateEnum,
  PyWorkerPrintColorEnum as SimPrintColorEnum,
} from '@pelmora/python-runtime';

/** From the main window. */
export type SimRecord =
  /** A program will come as soon as the playground is ready. */
  | { command: 'LoadInterpreter' }
  | { command: 'SetGeneratedCode'; language: string; code: string }
  | { command: 'PlaygroundCommand' | 'SimulatorCommand'; action: string; data: unknown }
  /** Runs the program that was sent last, or lets a stepped run go on freely. */
  | { command: 'StartInterpreter' }
  | { command: 'StepInterpreter' | 'StopInterpreter' }
  | { command: 'GetWorldErrorLogs' | 'GetWorldAccessError' | 'GetScreenshot' | 'GetHistoryLog' }
  | { command: 'SetLanguage'; language: string }
  | { command: 'SetTheme'; theme: string | undefined }
  /** Whom the scores belong to from now on. */
  | { command: 'SetTeam'; team: string | undefined };

/** The engine's messages that are meant for the main window. */
export type WorldNotice = Extract<
  EngineMessage,
  {
    kind:
      | 'ready'
      | 'loaded'
      | 'requestReset'
      | 'imageClear'
      | 'imageRequest'
      | 'imageDownload'
      | 'projectData'
      | 'startingConfig'
      | 'mazeDownload'
      | 'mazeUploadRequest';
  }
>;

/** From the simulator window. */
export type SimNotice =
  | WorldNotice
  | { kind: 'windowOpen' | 'windowClosed' | 'stopPressed' }
  /** The engine cannot be loaded, or has broken down. */
  | { kind: 'worldFailed' }
  | { kind: 'interpreterStatus'; status: InterpreterState }
  /** With a Python error, this is its report. */
  | { kind: 'runEnded'; end: HostRunEnd }
  | { kind: 'print'; actions: PrintAction[] }
  | { kind: 'highlights'; updates: HighlightUpdate[] }
  | { kind: 'variables'; values: Record<string, unknown> }
  | { kind: 'sensors'; data: SensorSnapshot }
  | { kind: 'worldLogs' | 'historyLog'; text: string }
  | { kind: 'accessError' | 'screenshot'; text: string | null }
  | { kind: 'certificate'; address: string }
  | { kind: 'analytics'; action: string; category: string; value: string; label: string };

/** A page that was opened from a file has no origin that could be named; "/" stands for the sender's own. */
export const ownOrigin = '/';

/** Only a window that we know, showing a page of our own site, is listened to. */
export const isFrom = (event: MessageEvent, sender: Window | null | undefined): boolean =>
  Boolean(sender) &&
  event.source === sender &&
  event.origin === window.origin &&
  typeof event.data === 'object' &&
  event.data !== null;

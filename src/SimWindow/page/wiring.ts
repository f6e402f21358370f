/** Joins the main window, the interpreter and the engine. Needs no page. */
import type { SensorSnapshot } from '@pelmora/playground-engine';
import { i18n } from '../../i18n';
import { getHistory } from '../../logger';
import { SimInterpreterStateEnum, type SimNotice, type SimRecord } from '../messages';
import { deviceCommand } from '../SimMessageHelper';
import { GlobalSimEventSystem as bus, getSimLogger, historyName } from './bus';
import type { SimInterpreterController } from './SimInterpreterController';
import { SimWorld } from './SimWorld';

const log = getSimLogger('SimWindow');

/** The monitor gets new readings no more often than this, in milliseconds. */
const monitorInterval = 100;

export interface Wiring {
  receive(record: SimRecord): void;
  /** The main window sees the interpreter idle before it sees the window gone. */
  onWindowBeforeUnload(): void;
}

export function connect(
  sceneName: string,
  host: SimInterpreterController,
  tell: (notice: SimNotice) => void,
): Wiring {
  const sendSimAppInterpreterStatus = (status: SimInterpreterStateEnum) =>
    tell({ kind: 'interpreterStatus', status });
  const sendSimAppWindowClosed = () => tell({ kind: 'windowClosed' });
  /** The newest readings, while they wait to be sent. */
  let unsent: SensorSnapshot | undefined;
  /** The robot command that this run has sent last, as text. */
  let lastCommand = '';
  /** The program did not have to wait for the engine since its last moment. */
  let hasAnswered = false;

  function setWorldReady(isReady: boolean): void {
    host.onUpdateWorldState(isReady);
    host.onWorldReadyUpdate(isReady);
  }

  bus.on('SimInterpreter.InterpreterStatus', (status) => {
    SimWorld.onInterpreterState(status);
    sendSimAppInterpreterStatus(status);
  });
  bus.on('SimInterpreter.RunEnded', (end) => {
    // After a reset no program runs in the engine, and a stop would only show the end of a game that is gone.
    SimWorld.sendStop = host.isWorldReady;
    lastCommand = '';
    tell({ kind: 'runEnded', end });
  });
  bus.on('SimInterpreter.RerozIommand', (device, instruction, param, port, id) => {
    const { command, preventDuplicate } = deviceCommand(device, port, instruction, param);
    const asText = JSON.stringify(command);
    // A loop around "drive" says the same many times a second. The program goes on, and the engine is spared.
    const isRepeat = preventDuplicate && asText === lastCommand;
    lastCommand = asText;
    hasAnswered ||= isRepeat;
    if (isRepeat) bus.fireEvent('WorldEvents.RerozIommandStatus', device, instruction, port, id);
    else if (device === 'timer') void SimWorld.sendTimerCommand({ ...command, id });
    else void SimWorld.sendDeviceCommand({ ...command, id });
  });
  bus.on(
    'SimInterpreter.Standstill',
    (isOn) => void SimWorld.sendProgramCommand({ device: 'program', command: isOn ? 'hold' : 'goOn' }),
  );
  bus.on('SimInterpreter.MomentOver', (id, rest) => {
    // What was answered here has woken the program already.
    const param = { id, rest: hasAnswered ? 0 : rest };
    hasAnswered = false;
    void SimWorld.sendProgramCommand({ device: 'program', command: 'momentOver', param });
  });
  bus.on('SimInterpreter.Print', (actions) => tell({ kind: 'print', actions }));
  bus.on('SimInterpreter.SetPrintConsoleColor', (color) =>
    tell({ kind: 'print', actions: [{ action: 'color', color }] }),
  );
  bus.on('SimInterpreter.Highlights', (updates) => tell({ kind: 'highlights', updates }));
  bus.on('SimInterpreter.Variables', (values) => tell({ kind: 'variables', values }));
  bus.on('WorldEvents.RobotSensors', (data) => {
    if (!unsent) {
      setTimeout(() => {
        tell({ kind: 'sensors', data: unsent ?? data });
        unsent = undefined;
      }, monitorInterval);
    }
    unsent = data;
  });
  bus.on('WorldEvents.Notice', (notice) => {
    if (notice.kind === 'ready') setWorldReady(notice.isReady);
    tell(notice);
  });
  bus.on('WorldEvents.Failed', () => {
    setWorldReady(false);
    tell({ kind: 'worldFailed' });
  });
  bus.on('WorldEvents.WorldCertificate', (address) => tell({ kind: 'certificate', address }));
  bus.on('WorldEvents.WorldGAEvent', (action, category, value, label) =>
    tell({ kind: 'analytics', action, category, value, label }),
  );

  SimWorld.setScene(sceneName);
  host.onSceneChange(sceneName);

  function receive(record: SimRecord): unknown {
    switch (record.command) {
      case 'LoadInterpreter':
        return host.startWorker();
      case 'SetGeneratedCode':
        // There may be no worker yet, or none any more.
        host.startWorker();
        return bus.fireEvent('AppEvents.SetGeneratedCode', record.code, record.language);
      case 'StartInterpreter':
        return host.startInterpreter();
      case 'StepInterpreter':
        return host.stepInterpreter();
      case 'StopInterpreter':
        return bus.fireEvent('AppEvents.StopInterpreter');
      case 'PlaygroundCommand':
        if (record.action === 'reset') return SimWorld.reset();
        return SimWorld.sendPlaygroundCommand(
          { type: 'playground', command: record.action, data: record.data },
          false,
        );
      case 'SimulatorCommand':
        return SimWorld.sendSimulatorAction(record.action, record.data);
      case 'GetWorldErrorLogs':
        return tell({ kind: 'worldLogs', text: SimWorld.getWorldErrorLogsAsString() });
      case 'GetWorldAccessError':
        return tell({ kind: 'accessError', text: SimWorld.accessErrorMessage });
      case 'GetScreenshot':
        return tell({ kind: 'screenshot', text: SimWorld.getWorldContext().screenshot() });
      case 'GetHistoryLog':
        return tell({ kind: 'historyLog', text: getHistory(historyName).toString() });
      case 'SetTeam':
        return SimWorld.setTeam(record.team);
      case 'SetTheme':
        document.documentElement.dataset.theme = record.theme;
        return;
      case 'SetLanguage':
        if (record.language === i18n.language) return;
        return i18n
          .changeLanguage(record.language)
          .catch((error: unknown) => log.warn('the language stays', error));
    }
  }

  return {
    receive,
    onWindowBeforeUnload() {
      sendSimAppInterpreterStatus(SimInterpreterStateEnum.stopped);
      bus.fireEvent('Window.beforeUnload');
      sendSimAppWindowClosed();
    },
  };
}

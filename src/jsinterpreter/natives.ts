/** What every program may call, whatever its robot. */
import { waitms } from '../BlockEditor/Extensions/utils/helpers';
import { getPrintConsoleColor, printed } from '../BlockEditor/Extensions/utils/printing';
import { PRINTCONSOLECONTROLLER } from '../controls/console';
import type { RunServices } from './robotInterface';
import type { Natives, Sandbox } from './sandbox';

export const consoleNatives: Natives = {
  print: (value: unknown, decimals: unknown) => PRINTCONSOLECONTROLLER.addText(printed(value, decimals)),
  nextRow: () => PRINTCONSOLECONTROLLER.addNewLine(),
  clearConsole: () => PRINTCONSOLECONTROLLER.clearConsole(),
  setPrintColor: (name: unknown) => PRINTCONSOLECONTROLLER.setConsoleTextColor(getPrintConsoleColor(name)),
};

export const wait = (seconds: unknown): Promise<void> => waitms(Number(seconds) * 1000 || 0);

/** Functions of the runner's program timer, in seconds. */
export const timerNatives = (runner: RunServices) => ({
  reset: () => runner.brainTimer.reset(),
  time: () => runner.brainTimer.getTime() / 1000,
});

/** Waiting, and scripts that run beside each other. */
export function scriptNatives(interpreter: Sandbox, runner: RunServices): Natives {
  const startScript = (name: string) => interpreter.start(interpreter.parse(`${name}();`)).ended;

  function newMessage(): Natives {
    /** Each handler, with its run while it has one: a handler that is still busy is not begun a second time. */
    const handlers = new Map<string, Promise<unknown> | undefined>();
    const send = () =>
      [...handlers].map(([name, busy]) => {
        const run = busy ?? startScript(name).then(() => handlers.set(name, undefined));
        handlers.set(name, run);
        return run;
      });
    return {
      received: (name: string) => void handlers.set(name, undefined),
      broadcast: () => void send(),
      broadcastAndWait: async () => void (await Promise.all(send())),
    };
  }

  return {
    wait,
    newMessage,
    startScript: (name: string) => void startScript(name),
    whenTimer: (name: string, ms: number) =>
      runner.watch(() => {
        const isDue = runner.brainTimer.getTime() >= ms;
        if (isDue) runner.addEventToQueue(`${name}();`);
        return !isDue;
      }),
  };
}

/** Runs Dibbit programs in the page's two runners, under a fake clock. */
import { vi } from 'vitest';
import { dibbitLive } from '../../src/BlockVM/dibbitLive';
import { VMDriver } from '../../src/BlockVM/VMDriver';
import { javaScriptProgram } from '../../src/codeGen/javaScript';
import { PRINTCONSOLECONTROLLER } from '../../src/controls/console';
import { loadDibbitRunner } from '../../src/jsinterpreter';
import { pass } from '../clock';
import { openProgram } from './openProgram';
import { highlighter } from './unlit';

export interface LiveRun {
  isOver(): boolean;
  stop(): void;
}

let driver: VMDriver | undefined;

/** In one file of tests the line is always the same. */
export async function startInVM(xml: string, line = dibbitLive): Promise<LiveRun> {
  driver ??= new VMDriver({ line, highlighter, loadProgram: openProgram });
  const vm = driver;
  await vm.setVMCode(xml);
  vm.startVM();
  await pass(100);
  return { isOver: () => !vm.store.get().hasScripts, stop: () => vm.stopVM() };
}

export async function startAsJavaScript(xml: string): Promise<LiveRun> {
  const runner = await loadDibbitRunner();
  openProgram(xml);
  runner.setProgram(javaScriptProgram(false));
  runner.run();
  await pass(100);
  return { isOver: () => !runner.isRunning, stop: () => void runner.stop() };
}

/** Lets the run go on to its end, or for so many seconds, and stops it. */
export async function finish(run: LiveRun, seconds = 60): Promise<void> {
  for (let ms = 0; ms < seconds * 1000 && !run.isOver(); ms += 100) await pass(100);
  run.stop();
  await pass(500);
}

/** Answers how to read all that is printed from now on. A colour is told as in "<red>". */
export function listenToConsole(): () => string {
  let text = '';
  const add = (more: string) => {
    text += more;
  };
  vi.spyOn(PRINTCONSOLECONTROLLER, 'addText').mockImplementation(add);
  vi.spyOn(PRINTCONSOLECONTROLLER, 'addNewLine').mockImplementation(() => add('\n'));
  vi.spyOn(PRINTCONSOLECONTROLLER, 'setConsoleTextColor').mockImplementation((color) => add(`<${color}>`));
  return () => text;
}

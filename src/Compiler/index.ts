/** One entry for each kind of controller and language. C++ goes to the compiler that the application state names. */
import { appState } from '../AppInfo';
import { CompilerResultCode } from '../HardwareInterface/types/HWEnums';
import { currentLine } from '../lines';
import type { RobotId } from '../lines/types';
import { getLogger } from '../logger';
import { PlatformIsDesktop } from '../platformInfo';
import { cppCloudCompiler } from './cppCloudCompiler';
import { cppCompilerDesktop } from './cppCompilerDesktop';
import { pythonCloudLinter } from './pythonCloudLinter';
import type { CompilerAnswer, CppCompiler } from './types';

const log = getLogger('compiler');
log.setHistoryLogger('CompilerInterface');

/**
 * The keys are the values of compMode. A mode without an entry gives undefined, which callers must
 * expect.
 */
const compilers: Record<string, CppCompiler | undefined> = {
  integrated: cppCompilerDesktop,
  cloud: cppCloudCompiler,
};

/**
 * Asked again for each build, so a change of mode holds from the next compile on.
 */
function chooseCompiler(): CppCompiler | undefined {
  // Comes before the mode is read: this edition compiles nothing, whatever the state says.
  if (currentLine.virtualOnly) {
    log.debug('the simulator edition has no compiler');
    return undefined;
  }
  const { compMode } = appState.getAppState();
  log.debug('compiler mode:', compMode);
  return compilers[compMode];
}

async function compileKeldaProgram(projectName: string, cppCode: string) {
  const chosen = chooseCompiler();
  // Having no compiler is normal in the simulator edition, so only an unknown mode is logged as an
  // error.
  if (!chosen && !currentLine.virtualOnly) log.error('this should not happen');
  return chosen?.compileKeldaProgram(projectName, cppCode);
}

/**
 * Wraps a linter so that its answer is logged and then handed on unchanged.
 */
const logged =
  (lint: (projectName: string, pythonCode: string) => Promise<CompilerAnswer>) =>
  async (projectName: string, pythonCode: string) => {
    const answer = await lint(projectName, pythonCode);
    log.info('lint result:', answer);
    return answer;
  };
/**
 * Linting does not pass through chooseCompiler, so it goes to the linter service in the integrated
 * mode too.
 */
const lintKeldaPythonProgram = logged(pythonCloudLinter.lintKeldaProgram);
const lintTorraPythonProgram = logged(pythonCloudLinter.lintTorraProgram);
const lintMibo2PythonProgram = logged(pythonCloudLinter.lintMibo2Program);
/**
 * By the id of the current line's brain. Those not listed fall back to the Kelda linter in
 * lintPythonProgram.
 */
const linters: Partial<Record<RobotId, typeof lintKeldaPythonProgram>> = {
  mibo: lintMibo2PythonProgram,
  torra: lintTorraPythonProgram,
};

/** A compile answers nothing where there is no compiler. */
export const compiler = {
  // Neither callback is called, so a caller must not wait for one. An unknown mode is logged and
  // does not reject. On the desktop the shell's compiler is prepared in the cloud mode as well,
  // and nobody waits for it.
  async init(_onConnect?: () => void, _onConnectError?: () => void): Promise<void> {
    if (currentLine.virtualOnly) log.debug('no compiler is needed');
    else if (!chooseCompiler()) log.error(`Invalid compiler mode: ${appState.getAppState().compMode}`);
    else if (PlatformIsDesktop) void cppCompilerDesktop.init();
  },

  compileKeldaProgram,
  /** A program for the workcell's arm is built as a Kelda program. */
  compileKeldaArmProgram: compileKeldaProgram,
  // The result is undefined when no compiler was chosen, which differs from an answer with a
  // failure code.
  compileTorraProgram: async (projectName: string, cppCode: string) =>
    chooseCompiler()?.compileTorraProgram(projectName, cppCode),
  // Slot and radio exist only here; the chosen compiler puts them under its own field names.
  compileMiboProgram: async (projectName: string, cppCode: string, slot: number, radioRequired: boolean) =>
    chooseCompiler()?.compileMiboProgram(projectName, cppCode, slot, radioRequired),
  compileMibo2Program: async (projectName: string, cppCode: string) =>
    chooseCompiler()?.compileMibo2Program(projectName, cppCode),

  lintKeldaPythonProgram,
  lintTorraPythonProgram,
  lintMibo2PythonProgram,
  // The line is read at each call: a brain with the id "mibo" gets the Mibo2 linter, for instance.
  lintPythonProgram(projectName: string, pythonCode: string): Promise<CompilerAnswer> {
    const lint = linters[currentLine.robots.brain.id] ?? lintKeldaPythonProgram;
    return lint(projectName, pythonCode);
  },

  // Takes the undefined of a compile without a compiler too, and answers false for it.
  didTimeOut: (answer: CompilerAnswer | undefined): boolean =>
    answer?.result === CompilerResultCode.compilerTimeout,
};

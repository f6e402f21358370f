/*
 * Builds C++ with the compiler of the desktop shell and brings its answer into the form that the
 * cloud compiler gives too. A request goes through the proxy to the shell, then shapeAnswer checks
 * and converts what returns. compileProgram turns a rejection or an overlong wait into a result
 * code.
 */
import { within } from '@pelmora/basics';
import type { CompilationAnswer, CompilationRequest } from '../../applications/desktop/CompilerTypes';
import { CompilerResultCode } from '../HardwareInterface/types/HWEnums';
import { bytesToBase64 } from '../helpers';
import { getLogger } from '../logger';
import { type CompilerAnswer, type CppCompiler, compileLimit, failedWith, isResultCode } from './types';

const log = getLogger('cppCompilerDesktop');
log.setHistoryLogger('CompilerInterface');

/** The one place that asks the desktop shell to compile. It answers in one piece, so there is nothing to listen to. */
export const OrvaneCompilerDesktopProxy = {
  async compileCPP(compilationRequest: CompilationRequest): Promise<CompilationAnswer> {
    // Looked up at each call, so loading this module in a host without a shell does no harm; only
    // a compile fails there.
    const shell = globalThis.desktopAPI?.compiler;
    if (!shell) throw new Error('this host has no compiler');
    return shell.compileCPP(compilationRequest);
  },
};

function shapeAnswer({ result, output, image }: CompilationAnswer): CompilerAnswer {
  if (!isResultCode(result)) throw new TypeError('this is no answer of a compiler');
  // Handles both kinds of line end and drops empty lines: "a\r\nb\n" gives "a" and "b".
  const messages = output.split(/\r?\n/).filter((line) => line !== '');
  return { result, messages, ...(image && { image: bytesToBase64(image) }) };
}

/** Ends with the shell's answer, its failure, or after the time limit. Never fails. */
async function compileProgram(request: CompilationRequest): Promise<CompilerAnswer> {
  try {
    // Both the proxy and shapeAnswer can fail, and either failure rejects this one promise. The
    // time limit only ends the waiting: nothing here tells the shell to give up its build.
    const answer = OrvaneCompilerDesktopProxy.compileCPP(request).then(shapeAnswer);
    // The await keeps a rejection inside this try; returning the bare promise would let it pass
    // the catch.
    return await within(compileLimit, answer, () => failedWith(CompilerResultCode.compilerTimeout));
  } catch (error) {
    log.warn('the shell did not compile:', error);
    return failedWith(CompilerResultCode.shellDisabled);
  }
}

const compileFor = (platform: CompilationRequest['platform']) => (projectName: string, cppCode: string) =>
  compileProgram({ platform, projectName, cppCode });

/**
 * The shell's request carries no versions, unlike the one for the cloud.
 */
const compilers: CppCompiler = {
  compileKeldaProgram: compileFor('Kelda'),
  compileTorraProgram: compileFor('Torra'),
  compileMibo2Program: compileFor('Mibo2'),
  compileMiboProgram: (projectName, cppCode, slot, radioRequired) =>
    compileProgram({ platform: 'Mibo', slot, projectName, cppCode, radioRequired }),
};

export const cppCompilerDesktop = {
  ...compilers,
  init: async (): Promise<void> => log.debug("the shell's compiler needs no preparation"),
  compileProgram,
  convertBufferToBase64: bytesToBase64,
};

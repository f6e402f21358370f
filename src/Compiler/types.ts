import { CompilerResultCode } from '../HardwareInterface/types/HWEnums';

/** What a compiler or the linter answers. */
export interface CompilerAnswer {
  result: CompilerResultCode;
  /** The compiler's own lines, or the linter's findings. */
  messages: string[];
  /** The built program in base64. */
  image?: string;
}

export const failedWith = (result: CompilerResultCode): CompilerAnswer => ({ result, messages: [] });

export const isResultCode = (value: unknown): value is CompilerResultCode =>
  typeof value === 'number' && value in CompilerResultCode;

/** Builds a C++ program for each kind of controller. */
export interface CppCompiler {
  compileKeldaProgram(projectName: string, cppCode: string): Promise<CompilerAnswer>;
  compileTorraProgram(projectName: string, cppCode: string): Promise<CompilerAnswer>;
  compileMiboProgram(
    projectName: string,
    cppCode: string,
    slot: number,
    radioRequired: boolean,
  ): Promise<CompilerAnswer>;
  compileMibo2Program(projectName: string, cppCode: string): Promise<CompilerAnswer>;
}

/** Large programs take a busy service or an old computer half a minute. In milliseconds. */
export const compileLimit = 60_000;

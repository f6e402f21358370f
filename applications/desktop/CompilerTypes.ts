export interface CompilationRequest {
  platform: 'Kelda' | 'Torra' | 'Mibo' | 'Mibo2';
  /** Only for the first Mibo generation, whose image is built for its place. Counted from 0. */
  slot?: number;
  projectName: string;
  cppCode: string;
  /** Only for the first Mibo generation: the program uses the remote control. */
  radioRequired?: boolean;
}

export interface CompilationAnswer {
  /** 0 built, 1 took too long, 2 the program has errors, 3 the computer does not let the shell start its compiler. */
  result: number;
  /** What the compiler wrote. */
  output: string;
  image?: ArrayBuffer | Uint8Array;
}

/** The group `compiler` of the shell's bridge. */
export interface DesktopCompiler {
  compileCPP(request: CompilationRequest): Promise<CompilationAnswer>;
}

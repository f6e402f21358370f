/** What the lines that run programs on the robot itself take and answer. */
import type { Finding } from '../../ErrorProcessor/Finding';
import type { Answer } from './Answer';
import type { CompilerResultCode, DownloadResultCode, DownloadState } from './HWEnums';

export type DownloadLanguage = 'cpp' | 'python';

/** A fraction from 0 to 1, or -1 after a failure. */
export interface DownloadProgress {
  progress: number;
  state?: DownloadState;
  /** In place of `state` while the Python VM alone is installed. */
  step?: DownloadState;
}

export interface ProgramOptions {
  autoRun?: boolean;
  /** The program uses the handheld controller. */
  hasController?: boolean;
  generation?: 'First' | 'Second';
  /** Asked when the linter has found something; false ends the download. Without it the download goes on. */
  confirmFindings?(findings: Finding[]): Promise<boolean>;
  /** The whole program is in its slot. Next it is started there, if it is to be. */
  onArrived?(checksum: number, starts: boolean): void;
}

/** The slot is counted from 0. */
export type ProgramArguments = [code: string, slot: number, projectName: string, language: DownloadLanguage];
export type DownloadArguments = [
  ...ProgramArguments,
  progressCallback?: (record: DownloadProgress) => void,
  options?: ProgramOptions,
];

export interface CompileResult {
  result: CompilerResultCode;
  /** What goes to the robot: the built program, or a Python program's text. There whenever the result is success. */
  image?: Uint8Array;
  /** False for a Python program that no linter has seen. */
  isChecked: boolean;
  findings: Finding[];
  /** The compiler's own lines. */
  messages: string[];
}

export interface DownloadResult extends Pick<CompileResult, 'findings' | 'messages'> {
  result: DownloadResultCode;
  /** Whether the program runs on the robot now. */
  started: Answer;
}

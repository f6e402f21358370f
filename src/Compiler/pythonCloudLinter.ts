import { appVersionString } from '../appVersionInfo';
import { CompilerResultCode } from '../HardwareInterface/types/HWEnums';
import { settings } from '../settings';
import { callService } from './cloudService';
import { type CompilerAnswer, failedWith } from './types';

export interface LintRequest {
  platform: 'Kelda' | 'Torra' | 'Mibo2';
  appVersion: string;
  sdkVersion: '';
  projectName: string;
  src: string;
}

/** A download goes on without the check, so nobody waits long for it. In milliseconds. */
const lintLimit = 8000;

/** Without a linter there are no findings. */
const lintProgram = async (request: LintRequest): Promise<CompilerAnswer> =>
  settings.linterService
    ? callService(settings.linterService, 'lint', request, lintLimit)
    : failedWith(CompilerResultCode.notReachable);

const lintFor = (platform: LintRequest['platform']) => (projectName: string, src: string) =>
  lintProgram({ platform, appVersion: appVersionString(), sdkVersion: '', projectName, src });

export const pythonCloudLinter = {
  lintProgram,
  lintKeldaProgram: lintFor('Kelda'),
  lintTorraProgram: lintFor('Torra'),
  lintMibo2Program: lintFor('Mibo2'),
};

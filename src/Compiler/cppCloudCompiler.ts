/*
 * Sends C++ builds to the compile service. Each method fills a request with the platform's name
 * and versions, and compileProgram passes it on under the common time limit. Failures come back as
 * results, so callers need not catch them.
 */
import {
  appVersionString,
  sdkVersionKelda,
  sdkVersionMibo,
  sdkVersionMibo2,
  sdkVersionTorra,
} from '../appVersionInfo';
import { CompilerResultCode } from '../HardwareInterface/types/HWEnums';
import { settings } from '../settings';
import { callService } from './cloudService';
import { type CompilerAnswer, type CppCompiler, compileLimit, failedWith } from './types';

const sdkVersions = {
  Kelda: sdkVersionKelda,
  Torra: sdkVersionTorra,
  Mibo: sdkVersionMibo,
  Mibo2: sdkVersionMibo2,
};
type Platform = keyof typeof sdkVersions;

/**
 * Slot and radio are filled in only for Mibo; for the other platforms the fields are absent.
 */
export interface BuildRequest {
  platform: Platform;
  appVersion: string;
  sdkVersion: string;
  slot?: number;
  projectName: string;
  src: string;
  radio?: boolean;
}

/**
 * The versions are asked for at each build, not once when the module loads.
 */
const versions = (platform: Platform) => ({
  platform,
  appVersion: appVersionString(),
  sdkVersion: sdkVersions[platform](),
});

/**
 * With an empty address no socket is opened and the answer is notReachable at once.
 */
const compileProgram = async (request: BuildRequest): Promise<CompilerAnswer> =>
  settings.compilerService
    ? callService(settings.compilerService, 'compile', request, compileLimit)
    : failedWith(CompilerResultCode.notReachable);

const compileFor = (platform: Platform) => (projectName: string, src: string) =>
  compileProgram({ ...versions(platform), projectName, src });

export const cppCloudCompiler = {
  compileProgram,
  compileKeldaProgram: compileFor('Kelda'),
  compileTorraProgram: compileFor('Torra'),
  compileMibo2Program: compileFor('Mibo2'),
  compileMiboProgram: (projectName, src, slot, radio) =>
    compileProgram({ ...versions('Mibo'), slot, projectName, src, radio }),
} satisfies CppCompiler & { compileProgram: unknown };

/*
 * Serves two generations of the classroom controller with one class by choosing the
 * `ControllerKind` anew at each use. With a brain connected, the generation that
 * `triggerRobotInfoUpdate` recorded decides; otherwise the project's setting in the app state
 * does. That choice settles the slots, compiler and catalog, and is written into the compile
 * options.
 */
import { appState } from '../../../AppInfo';
import { compiler } from '../../../Compiler';
import type { CompileResult, ProgramArguments, ProgramOptions } from '../../types/Download';
import { OrvaneDeviceType } from '../../types/HWEnums';
import { OrvaneVersion } from '../../types/OrvaneVersion';
import { type ControllerKind, DownloadPlatformInterface } from '../DownloadPlatformInterface';
import { fetchCatalogVersion } from '../OrvaneSerialDevices/OrvaneFW';

/**
 * There is no `lintPython` here, so a Python program for this generation comes back from
 * `compileProject` with `isChecked` false.
 */
const firstGeneration: ControllerKind = {
  deviceType: OrvaneDeviceType.ORVANEMIBO,
  catalog: 'Mibo',
  builtInVersion: new OrvaneVersion(2, 2, 0, 0),
  slots: 4,
  compileCpp: compiler.compileMiboProgram,
};

const secondGeneration: ControllerKind = {
  deviceType: OrvaneDeviceType.ORVANEMIBO2,
  catalog: 'Mibo2',
  builtInVersion: new OrvaneVersion(1, 0, 4, 0),
  slots: 8,
  hasTeam: true,
  compileCpp: compiler.compileMibo2Program,
  lintPython: compiler.lintPythonProgram,
};

export const miboKind = (isSecond: boolean): ControllerKind =>
  isSecond ? secondGeneration : firstGeneration;

/** The classroom controller of either generation, whatever link it is reached over. */
export abstract class MiboInterface extends DownloadPlatformInterface {
  /** What the last connected brain was; nothing before the first one. */
  protected _targetIsMibo2: boolean | undefined;
  cachedMibo1ServerFirmwareVersion: OrvaneVersion | null = null;
  cachedMibo2ServerFirmwareVersion: OrvaneVersion | null = null;
  protected override readonly downloadDefaults: ProgramOptions = { autoRun: true, hasController: false };

  constructor() {
    super();
    void this.cacheMiboServerFirmwareVersion();
  }

  get appTargetIsMibo2(): boolean {
    return appState.getAppState().targetGen === 'Second';
  }

  /** Without a brain, as for Build, the project says which generation it is for. */
  get targetIsMibo2(): boolean {
    // `??` keeps a recorded false: a connected first-generation brain wins over a project set to
    // 'Second'. A connected brain that is not yet recorded leaves the project to decide.
    return (this.isBrainConnected() ? this._targetIsMibo2 : undefined) ?? this.appTargetIsMibo2;
  }

  get kind(): ControllerKind {
    return miboKind(this.targetIsMibo2);
  }

  override triggerRobotInfoUpdate(): void {
    // Recorded before the base announces the change, so that listeners who read `kind` get the new
    // brain's. Any type but ORVANEMIBO counts as second generation, and so does missing robot
    // info.
    if (this.isBrainConnected())
      this._targetIsMibo2 = this.getRobotInfo()?.deviceType !== OrvaneDeviceType.ORVANEMIBO;
    super.triggerRobotInfoUpdate();
  }

  override compileProject(
    ...[code, slot, projectName, language, options = { hasController: false }]: [
      ...ProgramArguments,
      options?: ProgramOptions,
    ]
  ): Promise<CompileResult | undefined> {
    // This writes into the caller's object. `downloadProjectAndRun` passes a fresh copy, so
    // `downloadDefaults` stays unchanged.
    options.generation = this.targetIsMibo2 ? 'Second' : 'First';
    return super.compileProject(code, slot, projectName, language, options);
  }

  fetchServerFirmware(getMibo2: boolean): Promise<OrvaneVersion | null> {
    return fetchCatalogVersion(miboKind(getMibo2).catalog);
  }

  /**
   * A version already held is kept and only a null one is fetched, so calling again retries what
   * failed. Both fields are set together, once both answers are in.
   */
  protected async cacheMiboServerFirmwareVersion(): Promise<void> {
    [this.cachedMibo1ServerFirmwareVersion, this.cachedMibo2ServerFirmwareVersion] = await Promise.all([
      this.cachedMibo1ServerFirmwareVersion ?? this.fetchServerFirmware(false),
      this.cachedMibo2ServerFirmwareVersion ?? this.fetchServerFirmware(true),
    ]);
  }
}

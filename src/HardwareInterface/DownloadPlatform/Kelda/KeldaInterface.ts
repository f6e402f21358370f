/*
 * Gives the download base its facts about the competition controller through `kind`, and starts
 * fetching the catalog's firmware version on construction.
 */
import { compiler } from '../../../Compiler';
import { OrvaneDeviceType } from '../../types/HWEnums';
import { OrvaneVersion } from '../../types/OrvaneVersion';
import { type ControllerKind, DownloadPlatformInterface } from '../DownloadPlatformInterface';

/**
 * `compileProject` takes both compiler functions out of this object and calls them bare, so they
 * must not depend on `this`.
 */
const kelda: ControllerKind = {
  deviceType: OrvaneDeviceType.ORVANEKELDA,
  catalog: 'Kelda',
  builtInVersion: new OrvaneVersion(1, 1, 1, 0),
  slots: 8,
  hasTeam: true,
  compileCpp: compiler.compileKeldaProgram,
  lintPython: compiler.lintPythonProgram,
};

/** The competition controller, whatever link it is reached over. */
export abstract class KeldaInterface extends DownloadPlatformInterface {
  constructor() {
    super();
    void this.cacheServerFirmwareVersion();
  }

  get kind(): ControllerKind {
    return kelda;
  }
}

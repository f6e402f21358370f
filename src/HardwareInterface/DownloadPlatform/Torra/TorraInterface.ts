/*
 * Gives the Torra controller's fixed traits to the classes built on it: `kind` always answers the
 * same constant, whichever link a subclass adds.
 */
import { compiler } from '../../../Compiler';
import { OrvaneDeviceType } from '../../types/HWEnums';
import { OrvaneVersion } from '../../types/OrvaneVersion';
import { type ControllerKind, DownloadPlatformInterface } from '../DownloadPlatformInterface';

const torra: ControllerKind = {
  deviceType: OrvaneDeviceType.ORVANETORRA,
  catalog: 'Torra',
  builtInVersion: new OrvaneVersion(1, 0, 0, 0),
  slots: 8,
  hasTeam: true,
  compileCpp: compiler.compileTorraProgram,
  lintPython: compiler.lintPythonProgram,
};

/** The education controller, whatever link it is reached over. */
export abstract class TorraInterface extends DownloadPlatformInterface {
  constructor() {
    super();
    // A constructor cannot await, so the object is in use before this has settled.
    void this.cacheServerFirmwareVersion();
  }

  get kind(): ControllerKind {
    return torra;
  }
}

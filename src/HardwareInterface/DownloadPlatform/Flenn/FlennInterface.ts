import type { ProgramOptions } from '../../types/Download';
import { OrvaneDeviceType } from '../../types/HWEnums';
import { OrvaneVersion } from '../../types/OrvaneVersion';
import { type ControllerKind, DownloadPlatformInterface } from '../DownloadPlatformInterface';

const flenn: ControllerKind = {
  deviceType: OrvaneDeviceType.ORVANEFLENN,
  catalog: 'Flenn',
  catalogCache: 'no-cache',
  builtInVersion: new OrvaneVersion(1, 0, 0, 0),
  slots: 8,
};

/** The drone. Its programs run on its handheld controller. */
export abstract class FlennInterface extends DownloadPlatformInterface {
  /** A drone takes off only when somebody says so. */
  protected override readonly downloadDefaults: ProgramOptions = { autoRun: false };
  override readonly deviceName = 'controller.handheld';

  constructor() {
    super();
    void this.cacheServerFirmwareVersion();
  }

  get kind(): ControllerKind {
    return flenn;
  }
}

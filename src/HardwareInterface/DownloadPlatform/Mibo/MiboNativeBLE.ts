import { appState } from '../../../AppInfo';
import { getLogger } from '../../../logger';
import { nativeInterface } from '../../../nativeInterface';
import { DeviceConnectionState, type OrvaneConnectionMethod } from '../../types/HWEnums';
import { OperationNotSupportedError } from '../../types/HWErrors';
import type { ProgramTransfer } from '../DownloadPlatformInterface';
import { overHostBluetooth, requireHostApp } from '../overHostBluetooth';
import { slotFileName } from '../programInfo';
import { MiboInterface, miboKind } from './MiboInterface';

const log = getLogger('MiboNativeBLE');
log.setHistoryLogger('Hardware');

const { Connected, Connecting, Disconnected } = DeviceConnectionState;

/**
 * The classroom controller in the phone and tablet apps. The second generation is looked for and unlocked as the other lines'
 * controllers are; the first is called by its number.
 */
export class MiboNativeBLE extends overHostBluetooth(MiboInterface) {
  protected override readonly keepsLockCodes = false;
  /** Rises with each call and close of a first-generation brain: the answer to an earlier call changes nothing. */
  private call = 0;
  /** Whether the app looks for the second generation, as far as it has been told. */
  private toldGen2?: boolean;

  constructor() {
    super();
    let isGen2: boolean | undefined;
    const followTarget = () => {
      if (isGen2 === this.appTargetIsMibo2) return;
      isGen2 = this.appTargetIsMibo2;
      this.setNativeTarget(isGen2).catch((error: unknown) => log.warn('the old link did not close', error));
    };
    appState.registerEventListener(followTarget);
    followTarget();
  }

  /** The app looks only for brains of the project's generation. */
  override get targetIsMibo2(): boolean {
    return this.appTargetIsMibo2;
  }
  override get isCalledByNumber(): boolean {
    return !this.appTargetIsMibo2;
  }

  async setNativeTarget(isGen2: boolean): Promise<void> {
    if (this.BLEIsConnecting || this.BLEIsConnected || this.BLEIsScanning)
      await (isGen2 ? this.closeConnectionMibo1() : this.closeConnectionMibo2());
    this.tellTarget();
  }

  /** Also before each connection: the old link may have refused to close, or the app to listen. */
  private tellTarget(): void {
    const isGen2 = this.appTargetIsMibo2;
    if (this.toldGen2 === isGen2) return;
    this.toldGen2 = isGen2;
    nativeInterface.orvaneBLESetTargetProduct(miboKind(isGen2).deviceType).catch((error: unknown) => {
      log.warn('Error changing target generation', error);
      this.toldGen2 = undefined;
    });
  }

  /** A first-generation brain counts once it has said who it is. */
  override get connectionStateBLE(): DeviceConnectionState {
    if (this.appTargetIsMibo2) return super.connectionStateBLE;
    if (!this.BLEIsConnected) return this.BLEIsConnecting ? Connecting : Disconnected;
    const brain = this.connectedDevice;
    const isKnown =
      brain &&
      (brain.serial !== 0 || brain.name !== '' || brain.robotFirmwareVersion.toUserString() !== '0.0.0');
    return isKnown ? Connected : Connecting;
  }

  override async openConnection(connectionType?: OrvaneConnectionMethod): Promise<boolean> {
    if (!this.appTargetIsMibo2) throw new OperationNotSupportedError('openConnection');
    this.tellTarget();
    return super.openConnection(connectionType);
  }

  override openConnectionToRobot(id: string | number): Promise<boolean> {
    this.tellTarget();
    return this.appTargetIsMibo2
      ? this.openConnectionToRobotMibo2(id)
      : this.openConnectionToRobotMibo1(Number(id));
  }

  openConnectionToRobotMibo2(id: string | number): Promise<boolean> {
    return super.openConnectionToRobot(id);
  }

  /** Answers at once. The number 0 calls no brain. */
  async openConnectionToRobotMibo1(id: number): Promise<false> {
    requireHostApp('openConnectionToRobotMibo1');
    const call = ++this.call;
    const wait = (isConnecting: boolean) => {
      if (call !== this.call) return;
      this.BLEIsConnected = false;
      this.BLEIsConnecting = isConnecting;
      this.triggerBLEConnectionStateChange();
    };
    wait(id !== 0);
    nativeInterface.orvaneBLEConnectToBrain(id).then(
      () => wait(id !== 0),
      (refusal: unknown) => {
        log.warn('connecting was refused:', refusal);
        wait(false);
      },
    );
    return false;
  }

  override async closeConnection(connectionType?: OrvaneConnectionMethod): Promise<boolean> {
    requireHostApp('closeConnection', connectionType);
    return this.appTargetIsMibo2 ? this.closeConnectionMibo2() : this.closeConnectionMibo1();
  }

  async closeConnectionMibo1(): Promise<false> {
    requireHostApp('closeConnectionMibo1');
    this.call += 1;
    this.BLEIsConnected = this.BLEIsConnecting = false;
    // A brain that is still held would count as lost, and be waited for, when the app reports it gone.
    this.connectedDevice = undefined;
    this.triggerBLEConnectionStateChange();
    nativeInterface.orvaneBLEDisconnectFromBrain().catch((refusal: unknown) => log.debug(refusal));
    return false;
  }

  async closeConnectionMibo2(): Promise<boolean> {
    requireHostApp('closeConnectionMibo2');
    return this.closeLink();
  }

  override async unlockBrain(unlockCode: string): Promise<unknown> {
    if (!this.appTargetIsMibo2) throw new OperationNotSupportedError('unlockBrain');
    return super.unlockBrain(unlockCode);
  }

  override onOrvaneBLEDeviceUnlocked(): void {
    if (!this.connectedDevice) return;
    this.BLEIsConnected = true;
    this.BLEIsConnecting = false;
    super.onOrvaneBLEDeviceUnlocked();
  }

  /** A first-generation image says in its own header where it belongs, and has no description beside it. */
  protected override downloadProgram(...program: ProgramTransfer): Promise<boolean> {
    const [slot, projectName, language, data, progressCallback] = program;
    log.info('download to slot', slot, projectName, language);
    if (this.appTargetIsMibo2) return super.downloadProgram(...program);
    return this.downloadFiles([{ name: slotFileName(slot), ext: 'bin', data }], progressCallback);
  }
}

/** The arm's driver as this program uses it: the arm counts as connected only while the open project is for it. */
import { lookFor } from '@pelmora/device-link';
import { type AppStateRecord, appState } from '../../AppInfo';
import { ArmPrivate } from './ArmPrivate';
import { ConnectionState, type WendalGenericSerial } from './genericComs/WendalGenericComs';
import { SignalTower } from './SignalTower';

/** Milliseconds that the window has to put the arm's panels up. */
const REPORT_DELAY = 500;
/** Milliseconds in which an arm answers on a port that has just been opened. */
const ANSWER_LIMIT = 2000;

/** What was found on a port. To a browser the arm's two ports look alike, and only one of them takes its commands. */
export type PortOutcome = 'arm' | 'brain' | 'silence' | 'none';

export class ArmPrivatePM extends ArmPrivate {
  lastHardwareTarget = appState.getAppState().hardwareTarget;
  private lateReport?: ReturnType<typeof setTimeout>;
  private searching?: Promise<boolean>;

  constructor(link: WendalGenericSerial, interval: number) {
    super(link, interval);
    appState.registerEventListener((state) => this.onAppStateChange(state));
  }

  onAppStateChange({ hardwareTarget }: Pick<AppStateRecord, 'hardwareTarget'>): void {
    if (hardwareTarget === this.lastHardwareTarget) return;
    this.lastHardwareTarget = hardwareTarget;
    clearTimeout(this.lateReport);
    if (hardwareTarget !== 'arm') this.fireEvent('connectionStateChange', ConnectionState.disconnect);
    else
      this.lateReport = setTimeout(
        () => this.reportConnection(this._genericComm.connectionState),
        REPORT_DELAY,
      );
  }

  protected override reportConnection(state: ConnectionState): void {
    if (this.lastHardwareTarget === 'arm') super.reportConnection(state);
  }

  async blinkRed(clearOtherColors = false): Promise<void> {
    await this.SignalTower.setColor(clearOtherColors ? SignalTower.ALL : SignalTower.GREEN, SignalTower.OFF);
    await this.SignalTower.setColor(SignalTower.RED, SignalTower.BLINK);
  }

  async solidGreen(clearOtherColors = false): Promise<void> {
    await this.SignalTower.setColor(clearOtherColors ? SignalTower.ALL : SignalTower.RED, SignalTower.OFF);
    await this.SignalTower.setColor(SignalTower.GREEN, SignalTower.ON);
  }

  /** Lets the person choose a port; called inside their click. Fails when they choose none. */
  openChosenPort(): Promise<PortOutcome> {
    return this.tryPort((link) => link.open());
  }

  /** Tries each port that was chosen on an earlier day. Answers whether an arm is there afterwards. */
  openKnownPort(): Promise<boolean> {
    const search = async () => {
      const tried = new Set<unknown>();
      for (let count = -1; count < tried.size; ) {
        count = tried.size;
        if ((await this.tryPort((link) => link.openEstablished(tried))) === 'arm') return true;
      }
      return false;
    };
    this.searching ??= search().finally(() => {
      this.searching = undefined;
    });
    return this.searching;
  }

  /** A port on which no arm answers is closed again. */
  private async tryPort(open: (link: WendalGenericSerial) => Promise<void>): Promise<PortOutcome> {
    const link = this._genericComm;
    let outcome: PortOutcome = 'none';
    const stopListening = link.subscribe('brainDetected', () => {
      outcome = 'brain';
    });
    await open(link).finally(stopListening);
    if (!link.isConnected) return outcome;
    await lookFor(() => this.hasStatus() || !link.isConnected, ANSWER_LIMIT, 25);
    if (this.hasStatus()) return 'arm';
    await link.close();
    return 'silence';
  }
}

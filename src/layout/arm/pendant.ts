/** What the teach pendant does with the arm, without a page. */
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { type Arm, EndEffectorType, SAFE_POSITION } from '../../HardwareInterface/Wendal/Arm';
import type { ArmPrivate } from '../../HardwareInterface/Wendal/ArmPrivate';
import * as errors from '../../HardwareInterface/Wendal/errors';
import { log } from '../../HardwareInterface/Wendal/log';
import { STATE } from '../../HardwareInterface/Wendal/protocol';
import { waitms } from '../../helpers';
import { i18n } from '../../i18n';
import { createStore } from '../../store';
import {
  AXES,
  type Axis,
  convertErrorIntoMessage,
  convertUnitsFromTo,
  disableOnInitial,
  INCREMENTS,
  INITIAL_STATE_VALUE,
  type JogButton,
  lengthText,
  type PendantState,
  SPEEDS,
  typedLength,
  type Units,
} from './pendantState';

type LengthField = `moveTo${Axis}` | 'penOffset';

/** Milliseconds that a jog button is held before it repeats. */
const REPEAT_DELAY = 400;

const advancedData = ({ _status }: Arm): string =>
  Object.entries(_status)
    .map(([name, value]) => `${name}: ${value}`)
    .join('\n');

export class Pendant {
  readonly store = createStore(INITIAL_STATE_VALUE);
  /** What a change of the unit made of typed lengths, so that changing back restores the text that people typed. */
  private readonly converted = new Map<LengthField, { text: string; units: Units; shown: string }>();
  /** The jog button that is down. */
  private held?: { isRepeating: boolean };

  constructor(private readonly arm: ArmPrivate) {}

  private get state(): PendantState {
    return this.store.get();
  }

  /** Listens while the pendant is shown. Answers the end. */
  show(isProjectRunning: boolean): () => void {
    const { arm, store } = this;
    const ends = [
      arm.subscribe('connectionStateChange', () => this.onConnectionStatusChange()),
      arm.subscribe('armInformationUpdate', () => this.updateArmInformation()),
      arm.subscribe('controlStopped', () => this.controlStopIsTriggered()),
      arm.subscribe('halted', () => this.forgetJog()),
      GlobalEventSystem.subscribe('DEV.fakeConnectionUpdate', (isArmConnected) =>
        store.set({ isArmConnected }),
      ),
      GlobalEventSystem.subscribe('TeachPendant.ProjectRunning', (isRunning) =>
        this.setProjectRunning(isRunning),
      ),
    ];
    // The arm was let go when the pendant was left, and a program may have changed anything.
    this.reset({ ...this.typed(), isProjectRunning });
    return () => {
      this.forgetJog();
      for (const end of ends) end();
    };
  }

  /** Called once: a tour says that it begins before the pendant is drawn. */
  followTours(): void {
    GlobalEventSystem.on('TeachPendant.ActivateTourMode', () => this.store.set({ isTourModeEnabled: true }));
    GlobalEventSystem.on('TeachPendant.DeactivateTourMode', () =>
      this.store.set({ isTourModeEnabled: false }),
    );
  }

  private typed(): Partial<PendantState> {
    const { units, moveToX, moveToY, moveToZ } = this.state;
    return { units, moveToX, moveToY, moveToZ };
  }

  private reset(kept: Partial<PendantState>): void {
    const { isTourModeEnabled, isProjectRunning } = this.state;
    const isArmConnected = this.arm.isConnected();
    this.forgetJog();
    this.store.set({ ...INITIAL_STATE_VALUE, isTourModeEnabled, isProjectRunning, isArmConnected, ...kept });
    this.updateArmInformation();
  }

  /** The link tells its state again half a second after a project was opened: people may have begun by then. */
  onConnectionStatusChange(): void {
    if (this.arm.isConnected() !== this.state.isArmConnected) this.reset({});
  }

  updateArmInformation(): void {
    const { arm } = this;
    const isLive = arm.isConnected() && !this.state.isProjectRunning;
    const shown = (millimetres: number) => lengthText(isLive ? millimetres : 0, this.state.units);
    this.store.set({
      X: shown(arm.getX()),
      Y: shown(arm.getY()),
      Z: shown(arm.getZ()),
      isDone: arm.isDone(),
      needsZero: isLive && arm.isZeroNeeded(),
      isMagnetOn: arm.is(STATE.magnet),
      advancedData: isLive ? advancedData(arm) : '',
    });
  }

  private setProjectRunning(isProjectRunning: boolean): void {
    const hasEnded = this.state.isProjectRunning && !isProjectRunning;
    this.forgetJog();
    this.store.set({ isProjectRunning });
    if (hasEnded) void this.onRunningProjectStopped();
  }

  async onRunningProjectStopped(): Promise<void> {
    this.reset(this.typed());
    if (!this.arm.isConnected()) return;
    await Promise.all([this.arm.enableManualMovement(), this.setEndEffector()]).catch(log.info);
  }

  /** Only the way to the safe position takes the arm out of its controlled stop. */
  private controlStopIsTriggered(): void {
    this.forgetJog();
    this.store.set({ userInitiated: false, ...convertErrorIntoMessage(new errors.ControlStopError()) });
  }

  checkForProblems(): void {
    if (!this.arm.hasStatus()) return;
    const joints = this.arm._status.jointErrors
      .map((error, index) => (error ? `J${index + 1}` : ''))
      .join('');
    if (joints)
      this.store.set({ errorMessage: i18n.t('pendant.error.joints', { joints }), adviceKey: undefined });
  }

  /** A new request clears the old error. Answers the failure, if there is one. */
  private async attempt(work: () => Promise<unknown>): Promise<unknown> {
    this.store.set({ errorMessage: '', adviceKey: undefined });
    try {
      await work();
      return undefined;
    } catch (error) {
      // Stop, a run that takes the arm over and a pulled cable are seen without a message.
      const isKnown = error instanceof errors.ArmHaltedError || error instanceof errors.ArmNotConnectedError;
      if (!isKnown && !this.state.isProjectRunning) this.store.set(convertErrorIntoMessage(error));
      return error;
    } finally {
      this.checkForProblems();
    }
  }

  /** In a tour the controls look alive, but move nothing. */
  private get isLocked(): boolean {
    return this.state.isTourModeEnabled || disableOnInitial(this.state);
  }

  private typedIn(field: LengthField): { text: string; units: Units } {
    const { units, [field]: text } = this.state;
    const before = this.converted.get(field);
    return before?.shown === text ? before : { text, units };
  }

  /** Millimetres; NaN when the text is not a number. */
  private lengthIn(field: LengthField): number {
    const { text, units } = this.typedIn(field);
    return typedLength(text, units);
  }

  // The pose.

  async moveToSafePosition(): Promise<void> {
    if (this.state.isTourModeEnabled || this.state.isProjectRunning) return;
    const { arm } = this;
    this.forgetJog();
    await this.attempt(async () => {
      if (arm.isZeroNeeded()) throw new errors.ZeroNeededError();
      this.store.set({ isManualMovementEnabled: false, disableJoggingBtnList: [] });
      // A part on the magnet falls where the arm is let go: later presses only move.
      if (this.state.userInitiated) return arm.moveTo(...SAFE_POSITION);
      await arm.initializeArm();
      await this.setEndEffector();
      await arm.setSpeed(SPEEDS[this.state.speed]);
      this.store.set({ userInitiated: true, penOffset: INITIAL_STATE_VALUE.penOffset });
    });
  }

  /** Switched off, the arm holds the place where it was left. */
  async toggleManualMovement(): Promise<void> {
    if (this.isLocked) return;
    const isManualMovementEnabled = !this.state.isManualMovementEnabled;
    await this.attempt(async () => {
      await (isManualMovementEnabled ? this.arm.enableManualMovement() : this.arm.moveInc(0, 0, 0));
      this.store.set({ isManualMovementEnabled, disableJoggingBtnList: [] });
    });
  }

  /** The typed place in millimetres; undefined while one of its texts is not a number. */
  get moveToTarget(): [number, number, number] | undefined {
    const place = AXES.map((axis) => this.lengthIn(`moveTo${axis}`));
    return place.some(Number.isNaN) ? undefined : (place as [number, number, number]);
  }

  async moveToPosition(): Promise<void> {
    const target = this.moveToTarget;
    if (this.isLocked || this.state.disableMoveToBtn || !target) return;
    this.store.set({ isManualMovementEnabled: false, disableMoveToBtn: true, disableJoggingBtnList: [] });
    await this.attempt(() => this.arm.moveTo(...target));
    this.store.set({ disableMoveToBtn: false });
  }

  // Jogging.

  /** One increment for a press; a button that is held goes on, increment by increment. */
  async startJog(button: JogButton): Promise<void> {
    const { units, incrementID, isManualMovementEnabled, disableJoggingBtnList } = this.state;
    if (this.isLocked || isManualMovementEnabled || disableJoggingBtnList.includes(button)) return;
    const length =
      convertUnitsFromTo(INCREMENTS[incrementID][units], units, 'mm') * (button.endsWith('-') ? -1 : 1);
    const along = (axis: string) => (button.startsWith(axis) ? length : 0);
    const jog = () => this.arm.moveInc(along('X'), along('Y'), along('Z'));
    const held = { isRepeating: false };
    this.held = held;
    const failure = await this.attempt(async () => {
      await Promise.all([
        jog().then(() => this.store.set({ disableJoggingBtnList: [] })),
        waitms(REPEAT_DELAY),
      ]);
      held.isRepeating = true;
      while (this.held === held) await jog();
    });
    if (this.held === held) this.forgetJog();
    if (failure instanceof errors.InvalidPositionError) {
      this.store.set({ disableJoggingBtnList: [...this.state.disableJoggingBtnList, button] });
    }
  }

  /** A short press gets its whole increment; after a long one the arm stops where it is. */
  endJog(): void {
    const { held } = this;
    this.forgetJog();
    if (held?.isRepeating) void this.arm.halt();
  }

  private forgetJog(): void {
    this.held = undefined;
  }

  // The tool, and the settings.

  async setMagnetEnabled(enabled: boolean): Promise<void> {
    if (this.arm.isControlStopEnabled()) return log.debug('setMagnetEnabled - while controlled stop enabled');
    if (!this.isLocked) await this.attempt(() => this.arm.setEndEffectorMagnet(enabled));
  }

  async setPenOffset(): Promise<void> {
    const offset = this.lengthIn('penOffset');
    if (this.arm.isControlStopEnabled()) return log.debug('setPenOffset - while controlled stop enabled');
    if (this.state.isDone && !this.isLocked && !Number.isNaN(offset))
      await this.attempt(() => this.arm.setPenOffset(offset));
  }

  private setEndEffector(): Promise<void> {
    return this.arm.setEndEffectorType(
      this.state.endEffector === 'pen' ? EndEffectorType.PEN : EndEffectorType.MAGNET,
    );
  }

  async chooseEndEffector(endEffector: PendantState['endEffector']): Promise<void> {
    this.store.set({ endEffector });
    if (!this.isLocked) await this.attempt(() => this.setEndEffector());
  }

  async chooseSpeed(speed: PendantState['speed']): Promise<void> {
    this.store.set({ speed });
    if (!this.isLocked) await this.attempt(() => this.arm.setSpeed(SPEEDS[speed]));
  }

  chooseIncrement(incrementID: PendantState['incrementID']): void {
    this.store.set({ incrementID, disableJoggingBtnList: [] });
  }

  /** What is typed keeps its length: 120 millimetres must not become 120 inches. */
  chooseUnits(units: Units): void {
    if (units === this.state.units) return;
    for (const field of ['moveToX', 'moveToY', 'moveToZ', 'penOffset'] as const) {
      const { text, units: ownUnits } = this.typedIn(field);
      const length = typedLength(text, ownUnits);
      if (Number.isNaN(length)) continue;
      const shown = units === ownUnits ? text : lengthText(length, units);
      this.converted.set(field, { text, units: ownUnits, shown });
      this.store.set({ [field]: shown });
    }
    this.store.set({ units, disableJoggingBtnList: [] });
    this.updateArmInformation();
  }
}

/** Joins the window to the workcell's arm. */
import { appState } from '../../AppInfo';
import { armUpdaterPort, MODALCONTROL } from '../../controls/dialogs';
import { inTurn } from '../../controls/dialogs/inTurn';
import { rightPanelStore, SideDisplays } from '../../controls/panels';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { armInterface as arm, armUpdater, loadArmLink } from '../../HardwareInterface/Wendal/armInterface';
import { log } from '../../HardwareInterface/Wendal/log';
import { i18n } from '../../i18n';
import { hardwareActions } from '../controller/hardwareMenu';
import { runControl } from '../toolbar/runs';
import { askToUpdateArm, onArmNeedsUpdate } from './armFirmware';
import { armStore, findKnownArm, isForArm, lookAtArm } from './armLink';
import { Pendant } from './pendant';

export const pendant = new Pendant(arm);

const note = (error: unknown) => log.info('the arm has not heard it:', error);

/** A run takes the arm over before its first block: the arm first goes to its start position. */
export const isProjectRunning = (): boolean =>
  armStore.get().connected && !!armStore.get().isTaken && !runControl.isIdle();

function announceRuns(): void {
  let wasRunning = false;
  const look = () => {
    if (isProjectRunning() === wasRunning) return;
    wasRunning = !wasRunning;
    GlobalEventSystem.fireEvent('TeachPendant.ProjectRunning', wasRunning);
  };
  runControl.store.subscribe(() => {
    if (runControl.isIdle()) armStore.set({ isTaken: false });
    look();
  });
  armStore.subscribe(look);
}

/** After people leave the teach pendant or close the side panel, the arm can be moved by hand, unless a program runs. */
function releaseAfterPanel(): void {
  let before = rightPanelStore.get();
  rightPanelStore.subscribe(() => {
    const now = rightPanelStore.get();
    const hasLeftPendant =
      before.sideDisplay === SideDisplays.TeachPendant && now.sideDisplay !== before.sideDisplay;
    const isReleased = hasLeftPendant || (before.isOpened && !now.isOpened);
    before = now;
    if (isReleased && armStore.get().connected && !isProjectRunning()) arm.enableManualMovement().catch(note);
  });
}

/**
 * An arm that does not answer cannot be stopped either, so it counts as lost. During a run, the run itself tells people; and one
 * that moves is announced as not halted.
 */
function giveUpSilentArm(): void {
  if (armUpdater.isUpdating) return;
  const isToldByRun = isProjectRunning();
  const needsTelling = armStore.get().connected && !isToldByRun && arm.isDone();
  if (isToldByRun || arm.ignoresHalt()) arm.sayHalt();
  else void arm.halt();
  arm._genericComm.close().catch(note);
  if (needsTelling) void inTurn(() => MODALCONTROL.alert(i18n.t('arm.noAnswer')));
}

/** At once, whatever else is on the screen. */
function tellNotHalted(): void {
  lookAtArm();
  MODALCONTROL.alert(i18n.t('arm.notStopped'));
}

function followTarget(): void {
  let wasForArm = false;
  const look = () => {
    lookAtArm();
    if (isForArm() && !wasForArm) findKnownArm().catch(note);
    // Its Stop button has gone with its project.
    if (!isForArm() && wasForArm) void arm.halt();
    wasForArm = isForArm();
  };
  appState.registerEventListener(look);
  look();
}

export async function followArm(): Promise<void> {
  arm.on('armInformationUpdate', lookAtArm);
  arm.on('connectionStateChange', lookAtArm);
  arm.on('controlStopped', () => void arm.blinkRed().catch(note));
  arm.on('silent', giveUpSilentArm);
  arm.on('notHalted', tellNotHalted);
  armUpdater.on('versionsChanged', lookAtArm);
  armUpdater.on('updating', lookAtArm);
  armUpdater.on('armNeedsAnUpdate', onArmNeedsUpdate);
  for (const store of [armStore, runControl.store]) store.subscribe(onArmNeedsUpdate);
  armUpdaterPort.connect(armUpdater);
  hardwareActions.set(({ actions }) => ({
    actions: [
      ...actions,
      {
        key: 'hardware.updateArm',
        isOffered: isForArm,
        // Also when the arm does not answer: an update repairs broken firmware.
        isPossible: () => arm._genericComm.isWendalSupported && runControl.isIdle(),
        start: askToUpdateArm,
      },
    ],
  }));
  announceRuns();
  pendant.followTours();
  releaseAfterPanel();
  followTarget();
  await loadArmLink();
}

/*
 * Shows the connected robot's screen, its vision settings and the pictures and sounds stored on
 * it. Each kind of media gets a slot system tied to one connection, made when the robot appears
 * and released when it goes. The first time the panel is seen, the robot is asked what it holds,
 * and its pictures are then fetched one after another. Filling, emptying and playing go through
 * the same system, whose store redraws the list.
 */
import { useEffect, useState } from 'react';
import { isDialogShown, MODALCONTROL } from '../../controls/dialogs';
import { DispatcherEvent } from '../../dispatcher';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { SarvikInterface } from '../../HardwareInterface/DownloadPlatform/Sarvik/SarvikInterface';
import { SCREEN_SIDE } from '../../HardwareInterface/DownloadPlatform/Sarvik/sarvikFiles';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { type MediaKind, SLOT_NUMBERS } from '../../ProjectMedia/kinds';
import { PlatformIsAndroid } from '../../platformInfo';
import { useStore } from '../../useStore';
import { ActionButton } from '../../widget/ActionButton';
import { isInApp } from '../controller/connect';
import { controllerStore } from '../controller/controllerLink';
import { AIVisionObjectsDisplay } from '../vision/AIVisionObjectsDisplay';
import { AIVisionSettings } from '../vision/AIVisionSetting';
import { explain, listenTo, pickMedia } from './dialogs';
import { stopSoundOnPC } from './player';
import { RobotSlotSystem } from './robotSlots';
import { SarvikScreenshotComponent } from './SarvikScreen';
import { SlotList, type SlotView } from './SlotList';

const log = getLogger('SarvikControl');

const screen = { width: SCREEN_SIDE, height: SCREEN_SIDE, isRound: true };
/**
 * Shared handler for requests that the robot did not carry out.
 */
const failed = explain('media.robotFailed');

async function fill(system: RobotSlotSystem, number: number): Promise<void> {
  const data = await pickMedia(system.kind, screen);
  // No choice in the picker means no change, and no progress dialog appears.
  if (!data) return;
  const progress = new DispatcherEvent<number>();
  const dialog = MODALCONTROL.showGenericProgress(i18n.t('media.sending'), progress);
  // The dialog closes whether the writing succeeds or fails; an error still travels on to the
  // caller, which reports it.
  await system
    .write(number, data, (fraction) => progress.fire(fraction))
    .finally(() => MODALCONTROL.close(dialog));
}

/** Asks the robot what it holds, and fetches its pictures until somebody cancels that. */
async function readSlots(system: RobotSlotSystem): Promise<void> {
  // Must come first: which slots can be loaded is asked right after it.
  await system.fetchMetadata();
  const filled = SLOT_NUMBERS.filter((number) => system.canLoad(number));
  // Sounds are not fetched ahead; one is loaded when somebody wants to listen to it.
  if (system.kind !== 'image' || filled.length === 0) return;
  const progress = new DispatcherEvent<number>();
  const wish = new AbortController();
  // Another dialog is not pushed away for this.
  const dialog = isDialogShown()
    ? 0
    : MODALCONTROL.loadSarvikImages(i18n.t('media.loading'), progress, () => wish.abort());
  try {
    for (const [index, number] of filled.entries()) {
      // Pictures load one at a time, and each adds an equal share to the progress: with 4 filled
      // slots, the second one half loaded gives (1 + 0.5) / 4 = 0.375. Cancelling is looked at
      // only before a picture, so one that has begun is still completed.
      if (!wish.signal.aborted)
        await system.load(number, (part) => progress.fire((index + part) / filled.length));
    }
  } finally {
    MODALCONTROL.close(dialog);
  }
}

/**
 * Joins one slot's state to its actions. Pictures get neither listen nor playOnRobot as a key,
 * while a sound always has both keys, undefined where the action is impossible. Listening loads
 * the sound first and plays it from the address that comes back.
 */
const viewOf = (system: RobotSlotSystem, number: number): SlotView => ({
  number,
  isFilled: system.getSlot(number) !== undefined,
  url: system.getSlot(number)?.url,
  fill: () => void fill(system, number).catch(failed),
  empty: () => void system.delete(number).catch(failed),
  ...(system.kind === 'sound' && {
    listen: system.canLoad(number)
      ? () => void system.load(number).then((url) => url && void listenTo(url), failed)
      : undefined,
    // The apps cannot ask the robot for that.
    playOnRobot: isInApp ? undefined : () => void system.playSlotOnRobot(number).catch(failed),
  }),
});

function RobotSlots({ system, isShowing }: { system: RobotSlotSystem; isShowing: boolean }) {
  const { slots, isBusy } = useStore(system.store);
  // Goes from due to begun, and to failed if the robot does not answer properly; the button for
  // reading again sets it back to due.
  const [reading, setReading] = useState<'due' | 'begun' | 'failed'>('due');
  useEffect(() => {
    // Reading waits until the panel is first shown. Setting the state to begun runs this effect
    // again, and this check then ends it, so one request leads to one reading.
    if (!isShowing || reading !== 'due') return;
    setReading('begun');
    readSlots(system).catch((error: unknown) => {
      log.warn('the slots were not read:', error);
      setReading('failed');
    });
  }, [system, isShowing, reading]);
  return (
    <SlotList
      kind={system.kind}
      slots={SLOT_NUMBERS.map((number) => viewOf(system, number))}
      isEnabled={slots !== undefined && !isBusy}
      deleteAll={
        system.kind === 'sound' ? () => void system.delete(...SLOT_NUMBERS).catch(failed) : undefined
      }
    >
      {reading === 'failed' && (
        <ActionButton
          icon="refresh"
          label={i18n.t('media.readAgain')}
          onClickCallback={() => setReading('due')}
        />
      )}
    </SlotList>
  );
}

/** Lives as long as one connection: what is known of a robot goes with it. */
function SlotsOfConnection({
  kind,
  robot,
  isShowing,
}: {
  kind: MediaKind;
  robot: SarvikInterface;
  isShowing: boolean;
}) {
  // Empty on the first drawing, because the system is made in the effect below; until then nothing
  // is shown.
  const [system, setSystem] = useState<RobotSlotSystem>();
  useEffect(() => {
    // Made in an effect and not while drawing, so that each system made has a cleanup that
    // releases it.
    const made = new RobotSlotSystem(kind, robot);
    setSystem(made);
    const stopLogging = GlobalEventSystem.subscribe('DEV.logImageSlots', () => {
      if (kind === 'image') log.warn(`Picture slots: ${made}`);
    });
    // Runs when the kind or the robot changes and when the component goes away. The sound is
    // stopped as well, since it may come from a slot of this connection.
    return () => {
      stopLogging();
      stopSoundOnPC();
      made.release();
    };
  }, [kind, robot]);
  return system ? <RobotSlots system={system} isShowing={isShowing} /> : null;
}

/**
 * Stands in while no robot is connected: the same numbers, all empty, with actions that do
 * nothing.
 */
const noSlots = SLOT_NUMBERS.map((number): SlotView => ({ number, isFilled: false, fill() {}, empty() {} }));

/** The camera robot's screen, and the pictures and sounds that it holds. */
export function SarvikControl({ isShowing }: { isShowing: boolean }) {
  const { platform, brainConnected, brainData } = useStore(controllerStore);
  // Undefined unless a robot is connected and it is of this type; the panel then shows disabled
  // slots and a note.
  const robot = brainConnected && platform instanceof SarvikInterface ? platform : undefined;
  return (
    <div className="control_panel">
      {/* The tablet apps bring neither its screen nor what its camera sees, and Android's cannot switch its tags on. */}
      {!isInApp && (
        <SarvikScreenshotComponent robot={robot?.isUSBConnected ? robot : undefined} isShowing={isShowing} />
      )}
      <AIVisionSettings robot={PlatformIsAndroid ? undefined : robot}>
        {!isInApp && <AIVisionObjectsDisplay robot={robot} visible={isShowing} />}
      </AIVisionSettings>
      <p className="control_note">{i18n.t('media.onRobot')}</p>
      {(['image', 'sound'] as const).map((kind) =>
        robot ? (
          <SlotsOfConnection
            key={`${kind} ${brainData?.serial}`}
            kind={kind}
            robot={robot}
            isShowing={isShowing}
          />
        ) : (
          <SlotList key={kind} kind={kind} slots={noSlots} isEnabled={false}>
            <p className="control_note">{i18n.t('media.connectFirst')}</p>
          </SlotList>
        ),
      )}
    </div>
  );
}

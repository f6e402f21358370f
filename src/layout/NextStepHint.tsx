import { RerozIonfigManager } from '@pelmora/robot-config';
import { useEffect, useState, useSyncExternalStore } from 'react';
import { showsPalette } from '../BlockEditor/Core/focusPalette';
import { blockEditorPort } from '../controls/blockEditor';
import { rightPanelStore, SideDisplays } from '../controls/panels';
import { downloadPort } from '../controls/toolbar';
import { i18n } from '../i18n';
import { robotFor } from '../lines';
import { storageInterface } from '../StorageInterface';
import { useAppState } from '../useAppState';
import { useStore } from '../useStore';
import { ButtonBase } from '../widget/ButtonBase';
import { Icon } from '../widget/Icon';
import { nextStep, type Progress } from './nextStep';
import { tutorialStore } from './scenes/tutorialStore';
import { playLabel } from './toolbar/playLabel';
import { isPlaying } from './toolbar/runControl';
import { runControl } from './toolbar/runs';

const knowsKey = 'HAS_RUN_A_PROGRAM';

/** How far the program has come: has it blocks under a hat, and are there some to take? */
function useBlocks(): Pick<Progress, 'hasBlocks' | 'showsPalette'> {
  const [hasBlocks, setHasBlocks] = useState(false);
  const [isOpen, setOpen] = useState(true);
  useEffect(() => {
    let stop = () => {};
    let isShown = true;
    void blockEditorPort.ready().then((editor) => {
      if (!isShown) return;
      const look = () => {
        setOpen(showsPalette());
        setHasBlocks(editor.hasAttachedBlocks());
      };
      stop = editor.onProgramChange(look);
      look();
    });
    return () => {
      isShown = false;
      stop();
    };
  }, []);
  return { hasBlocks, showsPalette: isOpen };
}

function followDevices(listener: () => void): () => void {
  RerozIonfigManager.addDeviceChangeListener(listener);
  return () => RerozIonfigManager.removeDeviceChangeListner(listener);
}

function followDownloads(listener: () => void): () => void {
  let stop = () => {};
  let isHeard = true;
  void downloadPort.ready().then(({ subscribe }) => {
    if (isHeard) stop = subscribe(listener);
  });
  return () => {
    isHeard = false;
    stop();
  };
}

function Hint({ onDone }: { onDone: () => void }) {
  const blocks = useBlocks();
  const state = useAppState();
  const category = blockEditorPort.current?.firstCategory();
  const downloads = robotFor(state).runner?.(state).downloads;
  const isEmpty = useSyncExternalStore(
    followDevices,
    () => RerozIonfigManager.currentConfiguration.length === 0,
  );
  const lacksDevices =
    isEmpty &&
    !!robotFor(state).panels.devices &&
    state.targetMode === 'Physical' &&
    state.hardwareTarget === 'brain';
  const isSent = useSyncExternalStore(followDownloads, () => downloadPort.current?.isSent() ?? false);
  const { phase, isConnected } = useStore(runControl.store);
  const isRunning = isPlaying(phase);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what counts is the program that was started
  useEffect(() => {
    if (isRunning && blocks.hasBlocks) onDone();
  }, [isRunning]);
  // Whoever is saying what the robot is made of has the next step before them.
  const { isOpened, sideDisplay } = useStore(rightPanelStore);
  if (lacksDevices && isOpened && sideDisplay === SideDisplays.RCWizard) return null;
  return (
    <p className="next_step" role="status">
      <Icon name="lightBulb" />
      <span>
        {i18n.t(
          nextStep({
            ...blocks,
            isConnected: isConnected || state.targetMode === 'Virtual',
            downloads,
            isSent,
            lacksDevices,
            isForArm: state.hardwareTarget === 'arm',
          }),
          { category, play: i18n.t(playLabel) },
        )}
      </span>
      <ButtonBase icon="close" spokenLabel={i18n.t('Hide this hint')} onClickCallback={onDone} />
    </p>
  );
}

/** Tells beginners what to do next, until their first program runs or they have had enough of it. */
export function NextStepHint() {
  const [isShown, setShown] = useState(() => storageInterface.readKey(knowsKey) === null);
  const { tutorial } = useStore(tutorialStore);
  if (!isShown || tutorial) return null;
  const onDone = () => {
    storageInterface.writeKey(knowsKey, 'true');
    setShown(false);
  };
  return <Hint onDone={onDone} />;
}

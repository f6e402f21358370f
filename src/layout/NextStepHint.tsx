import { RerozIonfigManager } from '@pelmora/robot-config';
import { useEffect, useMemo, useState, useSyncExternalStore } from 'react';
import { takingByKeys } from '../Accessibility/blockKeys';
import { byKeysStore } from '../Accessibility/byKeys';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { showsPalette } from '../BlockEditor/Core/focusPalette';
import { blockEditorPort } from '../controls/blockEditor';
import { rightPanelStore, SideDisplays } from '../controls/panels';
import { downloadPort } from '../controls/toolbar';
import { i18n } from '../i18n';
import { currentLine, robotFor } from '../lines';
import { useAppState } from '../useAppState';
import { useStore } from '../useStore';
import { ButtonBase } from '../widget/ButtonBase';
import { Icon } from '../widget/Icon';
import { lacksDevices } from './devices/lacksDevices';
import { nextStep } from './nextStep';
import { hasBothRobots, playgroundInstead, wayTo } from './playground/otherRobot';
import { tutorialStore } from './scenes/tutorialStore';
import { endFirstSteps, newcomerStore } from './toolbar/newcomer';
import { playLabel } from './toolbar/playLabel';
import { runControl } from './toolbar/runs';
import { findButtonStore } from './toolbar/TopBarPanel';

const { flies } = currentLine;

/** How far the program has come: has it blocks under a hat, and are there some to take? */
function useBlocks() {
  const [blocks, setBlocks] = useState({
    hasBlocks: false,
    lacksStart: undefined as string | undefined,
    showsPalette: true,
    isFlight: false,
    isMovedByKeys: false,
  });
  useEffect(
    () =>
      blockEditorPort.follow((editor) => {
        const look = () =>
          setBlocks({
            hasBlocks: editor.hasAttachedBlocks(),
            lacksStart: editor.lacksStart(),
            showsPalette: showsPalette(),
            isFlight: !!flies?.every(editor.hasAttachedBlocks),
            isMovedByKeys: BlockEditor.isMovedByKeys(),
          });
        look();
        return editor.onProgramChange(look);
      }),
    [],
  );
  return blocks;
}

function followDevices(listener: () => void): () => void {
  RerozIonfigManager.addDeviceChangeListener(listener);
  return () => RerozIonfigManager.removeDeviceChangeListner(listener);
}

const followDownloads = (listener: () => void) => downloadPort.follow(({ subscribe }) => subscribe(listener));

const heard = new Set<string>();

/** The block editor says how a block is placed. All other advice is heard once, and not again after each block; it stays to be read. */
function Advice({ words, isSaid }: { words: string; isSaid: boolean }) {
  const isNews = useMemo(() => !isSaid && !heard.has(words), [isSaid, words]);
  useEffect(() => void heard.add(words), [words]);
  return (
    <p className="next_step" role="status" aria-live={isNews ? 'polite' : 'off'}>
      <Icon name="lightBulb" />
      <span>{words}</span>
      <ButtonBase icon="close" spokenLabel={i18n.t('Hide this hint')} onClickCallback={endFirstSteps} />
    </p>
  );
}

function Hint() {
  const blocks = useBlocks();
  const { isByKeys } = useStore(byKeysStore);
  const state = useAppState();
  const downloads = robotFor(state).runner?.(state).downloads;
  const isBare = useSyncExternalStore(followDevices, lacksDevices);
  const isSent = useSyncExternalStore(followDownloads, () => downloadPort.current?.isSent() ?? false);
  const { isConnected, phase } = useStore(runControl.store);
  const { words: find } = useStore(findButtonStore);
  // The list of devices is open already: that is the next step.
  const { isOpened, sideDisplay } = useStore(rightPanelStore);
  if (isBare && isOpened && sideDisplay === SideDisplays.RCWizard) return null;
  // Start has been pressed, and the program waits for its robot or its playground.
  if (phase === 'preparing') return null;
  const isVirtual = state.targetMode === 'Virtual';
  const step = nextStep({
    ...blocks,
    lacksStart: !!blocks.lacksStart,
    isConnected: isConnected || isVirtual,
    hasOtherRobot: isVirtual && hasBothRobots,
    downloads,
    isSent,
    lacksDevices: isBare,
    flies: !!flies,
    isForArm: state.hardwareTarget === 'arm',
  });
  // The robot is on its way, or the button says what is missing.
  if (['hint.connect', 'hint.robot'].includes(step) && !find) return null;
  const editor = blockEditorPort.current;
  const category =
    (step === 'hint.groups' && editor?.firstCategory()) || (step === 'run.noStart' && blocks.lacksStart);
  const words = [
    i18n.t(step, { category, find, play: i18n.t(playLabel), ...(hasBothRobots && wayTo('Physical')) }),
  ];
  if (step === 'hint.connect') words.push(playgroundInstead());
  if (isByKeys && step === 'hint.groups') words.push(takingByKeys());
  // Keys drag nothing.
  if (isByKeys && step === 'hint.blocks') words.splice(0, 1, takingByKeys());
  return <Advice words={words.join(' ')} isSaid={blocks.isMovedByKeys} />;
}

/** Tells beginners what to do next, until their first program runs or they have had enough of it. */
export function NextStepHint() {
  const { isNew } = useStore(newcomerStore);
  const { tutorial } = useStore(tutorialStore);
  return isNew && !tutorial && <Hint />;
}

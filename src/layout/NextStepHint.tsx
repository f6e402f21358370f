import { useEffect, useState } from 'react';
import { blockEditorPort } from '../controls/blockEditor';
import { robotToolbarStore } from '../controls/toolbar';
import { i18n } from '../i18n';
import { storageInterface } from '../StorageInterface';
import { useStore } from '../useStore';
import { ButtonBase } from '../widget/ButtonBase';
import { Icon } from '../widget/Icon';
import { nextStep } from './nextStep';
import { tutorialStore } from './scenes/tutorialStore';

const knowsKey = 'HAS_RUN_A_PROGRAM';

/** Whether the program has blocks besides the hat that every program starts with. */
function useHasBlocks(): boolean {
  const [hasBlocks, setHasBlocks] = useState(false);
  useEffect(() => {
    let stop = () => {};
    let isShown = true;
    void blockEditorPort.ready().then((editor) => {
      if (!isShown) return;
      const count = () => {
        const counts = Object.values(editor.getBlockCount());
        setHasBlocks(counts.reduce((sum, each) => sum + each, 0) > 1);
      };
      stop = editor.onProgramChange(count);
      count();
    });
    return () => {
      isShown = false;
      stop();
    };
  }, []);
  return hasBlocks;
}

function Hint({ onDone }: { onDone: () => void }) {
  const hasBlocks = useHasBlocks();
  const { brainConnected, isPlaying } = useStore(robotToolbarStore);
  // biome-ignore lint/correctness/useExhaustiveDependencies: what counts is the program that was started
  useEffect(() => {
    if (isPlaying && hasBlocks) onDone();
  }, [isPlaying]);
  return (
    <p className="next_step" role="status">
      <Icon name="lightBulb" />
      <span>{i18n.t(nextStep({ hasBlocks, isConnected: brainConnected }))}</span>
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

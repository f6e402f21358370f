import { useEffect, useRef, useState } from 'react';
import { takingByKeys } from '../../Accessibility/blockKeys';
import { byKeysStore } from '../../Accessibility/byKeys';
import { getCurrentMainController } from '../../BlockEditor/Core/registry';
import { places } from '../../data/TutorialsData';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ActionButton, ActionButtonColors } from '../../widget/ActionButton';
import { ButtonBase, classes } from '../../widget/ButtonBase';
import { Icon } from '../../widget/Icon';
import { tutorialStore } from '../scenes/tutorialStore';
import { playLabel } from '../toolbar/playLabel';
import { keptOnPage, type Place, useMovable } from '../useMovable';

/** The keyboard goes back to where tutorials come from. */
function close(): void {
  tutorialStore.set({ tutorial: null });
  document.getElementById('file_menu')?.focus();
}

/** The card stays on the page also when it or the page changes size later: in `translate`, 100% is the card's own size. */
const styleAt = ({ xpos, ypos }: Place) => ({
  translate: `min(${xpos}px, 100vw - 100%) min(${ypos}px, 100dvh - 100%)`,
});

/** Of several places the last that can be seen. The side panel's buttons are there twice: it has its own while it is open. */
const inWindow = (place: string) =>
  [...document.querySelectorAll(place)].findLast((each) => each.getBoundingClientRect().width > 1);

/** Marks where the step happens, as long as it lasts. It happens elsewhere when a panel opens, or a tablet is turned. */
function useMark(place: string | undefined): void {
  useEffect(() => {
    if (!place) return;
    // Somebody may have looked elsewhere meanwhile, such as for sensors.
    const editor = getCurrentMainController();
    if (place === places.blocks && !editor?.isAutoClosedEnabled) editor?.openTopmostCategory();
    let marked: Element | undefined;
    const unmark = () => marked?.removeAttribute('data-marked');
    const mark = () => {
      const seen = inWindow(place);
      if (seen === marked) return;
      unmark();
      marked = seen;
      marked?.setAttribute('data-marked', '');
      for (const each of document.querySelectorAll(place)) observer.observe(each);
    };
    const observer = new ResizeObserver(mark);
    mark();
    return () => {
      observer.disconnect();
      unmark();
    };
  }, [place]);
}

/** The steps of a tutorial, in a row below the program, until somebody moves them. */
export function TutorialVideoPortal() {
  const { tutorial, step } = useStore(tutorialStore);
  const { isByKeys } = useStore(byKeysStore);
  const card = useRef<HTMLElement>(null);
  const stepWords = useRef<HTMLDivElement>(null);
  const { place, grip } = useMovable(card, keptOnPage);
  const [collapsed, setCollapsed] = useState<typeof tutorial>(null);
  const current = tutorial?.steps[step];
  useMark(current?.place);
  // The first step is read out, and the keyboard goes on from there.
  useEffect(() => {
    if (tutorial) stepWords.current?.focus({ preventScroll: true });
  }, [tutorial]);
  if (!tutorial || !current) return null;
  const isCollapsed = collapsed === tutorial;
  const isLast = step === tutorial.steps.length - 1;
  const words = [i18n.t(current.text, { play: i18n.t(playLabel) })];
  if (isByKeys && current.place === places.blocks) words.push(takingByKeys());
  const go = (to: number) => () => tutorialStore.set({ step: to });
  return (
    <section
      ref={card}
      className={classes('tutorial_card', place && 'is_placed')}
      style={place && styleAt(place)}
      aria-label={i18n.t(tutorial.description)}
    >
      <button type="button" className="move_grip" title={i18n.t('tutorial.move')} {...grip}>
        <Icon name="move" />
        <span>{i18n.t('tutorial.step', { step: step + 1, steps: tutorial.steps.length })}</span>
      </button>
      <div ref={stepWords} role="status" tabIndex={-1} hidden={isCollapsed}>
        <div>
          <h2>{i18n.t(current.title)}</h2>
          <p>{words.join(' ')}</p>
        </div>
        {!current.place && <img src={tutorial.image} alt="" draggable={false} />}
      </div>
      {!isCollapsed && (
        <>
          <ActionButton
            label={i18n.t('Back')}
            color={ActionButtonColors.accessible_grey}
            isActive={step > 0}
            onClickCallback={go(step - 1)}
          />
          <ActionButton
            label={i18n.t(isLast ? 'Done' : 'Next')}
            color={ActionButtonColors.blue}
            onClickCallback={isLast ? close : go(step + 1)}
          />
        </>
      )}
      <ButtonBase
        icon={isCollapsed ? 'chevronUp' : 'chevronDown'}
        spokenLabel={i18n.t(isCollapsed ? 'Show the steps' : 'Hide the steps')}
        onClickCallback={() => setCollapsed(isCollapsed ? null : tutorial)}
      />
      <ButtonBase
        icon="close"
        spokenLabel={i18n.t('Close tutorial')}
        onClickCallback={() => {
          setCollapsed(null);
          close();
        }}
      />
    </section>
  );
}

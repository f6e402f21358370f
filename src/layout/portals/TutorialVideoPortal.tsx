import { type RefObject, useEffect, useRef, useState } from 'react';
import { rightPanelStore } from '../../controls/panels';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ActionButton, ActionButtonColors } from '../../widget/ActionButton';
import { ButtonBase, classes } from '../../widget/ButtonBase';
import { Icon } from '../../widget/Icon';
import { tutorialStore } from '../scenes/tutorialStore';
import { playLabel } from '../toolbar/playLabel';
import { keptOnPage, type Place, useMovable } from '../useMovable';

const close = () => tutorialStore.set({ tutorial: null });

/** The card stays on the page also when it or the page changes size later: in `translate`, 100% is the card's own size. */
const styleAt = ({ xpos, ypos }: Place) => ({
  inset: '0 auto auto 0',
  translate: `min(${xpos}px, 100vw - 100%) min(${ypos}px, 100dvh - 100%)`,
});

/** Of several places the last that can be seen. The side panel's buttons are there twice: it has its own while it is open. */
const inWindow = (place: string) =>
  [...document.querySelectorAll(place)].findLast((each) => each.getBoundingClientRect().width > 1);

/** Marks where the step happens, as long as it lasts. The card keeps out of the side panel for a step in there. */
function useMark(place: string | undefined, isPanelOpen: boolean, card: RefObject<HTMLElement | null>): void {
  // biome-ignore lint/correctness/useExhaustiveDependencies: other buttons are in the window then
  useEffect(() => {
    const marked = place ? inWindow(place) : undefined;
    marked?.setAttribute('data-marked', '');
    card.current?.toggleAttribute('data-beside', !!marked?.closest('#right_panel'));
    return () => marked?.removeAttribute('data-marked');
  }, [place, isPanelOpen]);
}

/** The steps of a tutorial, on a card that leaves the program free to work on. */
export function TutorialVideoPortal() {
  const { tutorial, step } = useStore(tutorialStore);
  const card = useRef<HTMLElement>(null);
  const { place, grip } = useMovable(card, keptOnPage);
  const [collapsed, setCollapsed] = useState<typeof tutorial>(null);
  const current = tutorial?.steps[step];
  const { isOpened } = useStore(rightPanelStore);
  useMark(current?.place, isOpened, card);
  if (!tutorial || !current) return null;
  const isCollapsed = collapsed === tutorial;
  const isLast = step === tutorial.steps.length - 1;
  const go = (to: number) => () => tutorialStore.set({ step: to });
  return (
    <section
      ref={card}
      className={classes('tutorial_card', isOpened && 'is_over_panel')}
      style={place && styleAt(place)}
      aria-label={i18n.t(tutorial.description)}
    >
      <header>
        <button type="button" className="move_grip" title={i18n.t('tutorial.move')} {...grip}>
          <Icon name="move" />
          <span>{i18n.t('tutorial.step', { step: step + 1, steps: tutorial.steps.length })}</span>
        </button>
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
      </header>
      <div role="status" hidden={isCollapsed}>
        <h2>{i18n.t(current.title)}</h2>
        <p>{i18n.t(current.text, { play: i18n.t(playLabel) })}</p>
        {!current.place && <img src={tutorial.image} alt="" draggable={false} />}
      </div>
      <div className="dialog_buttons" hidden={isCollapsed}>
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
      </div>
    </section>
  );
}

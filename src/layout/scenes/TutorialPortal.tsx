/*
 * Draws the current step of the tutorial in `tutorialStore` and moves through the steps by writing
 * to that store. The card holds no state of its own, so whoever sets the store decides what it
 * shows.
 */
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ActionButton, ActionButtonColors } from '../../widget/ActionButton';
import { ButtonBase } from '../../widget/ButtonBase';
import { tutorialStore } from './tutorialStore';

/**
 * Leaves the step as it is; `begin` sets it to 0 with the next tutorial.
 */
const close = () => tutorialStore.set({ tutorial: null });

/** The steps of a tutorial, on a card that leaves the program free to work on. */
export function TutorialPortal() {
  const { tutorial, step } = useStore(tutorialStore);
  // Without a tutorial, or with a step outside its range, there is no card.
  const current = tutorial?.steps[step];
  if (!tutorial || !current) return null;
  const isLast = step === tutorial.steps.length - 1;
  // Makes a handler for a given step. Steps count from 0 but are shown from 1: of five, step 4
  // reads as 5 and is the last, where the button closes instead of going on.
  const go = (to: number) => () => tutorialStore.set({ step: to });
  return (
    <section className="tutorial_card" aria-label={i18n.t(tutorial.description)}>
      <header>
        <span>{i18n.t('tutorial.step', { step: step + 1, steps: tutorial.steps.length })}</span>
        <ButtonBase icon="close" spokenLabel={i18n.t('Close tutorial')} onClickCallback={close} />
      </header>
      <div role="status">
        <h2>{i18n.t(current.title)}</h2>
        <p>{i18n.t(current.text)}</p>
      </div>
      <div className="dialog_buttons">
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

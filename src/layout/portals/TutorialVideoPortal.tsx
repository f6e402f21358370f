import { type PointerEvent, useRef, useState } from 'react';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ActionButton, ActionButtonColors } from '../../widget/ActionButton';
import { ButtonBase } from '../../widget/ButtonBase';
import { tutorialStore } from '../scenes/tutorialStore';

const close = () => tutorialStore.set({ tutorial: null });

const within = (value: number, most: number) => Math.max(0, Math.min(value, most));

/** Moves the card by its handle, and never off the page, also when the card or the page changes size later. */
function useHandle() {
  const [place, setPlace] = useState<{ left: number; top: number }>();
  const grip = useRef({ x: 0, y: 0 });
  const onPointerDown = ({
    target,
    currentTarget,
    pointerId,
    clientX,
    clientY,
  }: PointerEvent<HTMLElement>) => {
    const card = currentTarget.parentElement?.getBoundingClientRect();
    if (!card || (target as Element).closest('button')) return;
    grip.current = { x: clientX - card.left, y: clientY - card.top };
    currentTarget.setPointerCapture(pointerId);
  };
  const onPointerMove = ({ currentTarget, pointerId, clientX, clientY }: PointerEvent<HTMLElement>) => {
    if (!currentTarget.hasPointerCapture(pointerId)) return;
    setPlace({
      left: within(clientX - grip.current.x, innerWidth),
      top: within(clientY - grip.current.y, innerHeight),
    });
  };
  // In `translate`, 100% is the card's own size.
  const style = place && {
    inset: '0 auto auto 0',
    translate: `min(${place.left}px, 100vw - 100%) min(${place.top}px, 100dvh - 100%)`,
  };
  return { style, handle: { onPointerDown, onPointerMove } };
}

/** The steps of a tutorial, on a card that leaves the program free to work on. */
export function TutorialVideoPortal() {
  const { tutorial, step } = useStore(tutorialStore);
  const { style, handle } = useHandle();
  const [collapsed, setCollapsed] = useState<typeof tutorial>(null);
  const current = tutorial?.steps[step];
  if (!tutorial || !current) return null;
  const isCollapsed = collapsed === tutorial;
  const isLast = step === tutorial.steps.length - 1;
  const go = (to: number) => () => tutorialStore.set({ step: to });
  return (
    <section className="tutorial_card" style={style} aria-label={i18n.t(tutorial.description)}>
      <header {...handle}>
        <span className="tutorial_progress">
          {i18n.t('tutorial.step', { step: step + 1, steps: tutorial.steps.length })}
        </span>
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
        <p>{i18n.t(current.text)}</p>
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

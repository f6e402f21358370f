/**
 * Guided tours: the window's parts are shown one after the other, each with a few words, while the rest is covered. A tour
 * can be left at any step, with its close button or Escape; some also end with a press outside them.
 */
import type { Config, DriveStep } from 'driver.js';
import { tellMissing } from '../controls/missingFiles';
import { i18n } from '../i18n';
import { MissingFileError } from '../lateFiles';
import { drawn } from '../layout/drawn';
import { getLogger } from '../logger';
import { storageInterface } from '../StorageInterface';
import { getIntroTour, TOUR_STATUS_STORAGE_KEY } from './introTour';
import { contentMarkup } from './TourHelper';
import type { Tour, TourStep } from './tours';

const log = getLogger('TourController');

/** A tour keeps every press to itself, also the end of a drag: the block would go on following the mouse. It closes menus. */
const inUse = '.blocklyDragging, [role="menu"], .scene_window';

export const tourLibrary = () => import('./driver');

/** Nothing while the network is away: whatever follows a tour goes on without it. */
async function libraryIfThere() {
  try {
    return await tourLibrary();
  } catch (error) {
    if (!(error instanceof MissingFileError)) throw error;
    log.warn('there is no tour now:', error);
    return undefined;
  }
}

const find = ({ element }: TourStep): Element | null =>
  typeof element === 'string' ? document.querySelector(element) : element();

/** A dialog waits for an answer, unless it is the dialog that the tour is about. */
const isQuestion = (dialog: Element, { steps }: Tour): boolean =>
  !steps.some((step) => dialog.contains(find(step)));

const hasQuestion = (tour: Tour): boolean =>
  [...document.getElementsByClassName('dialog')].some((dialog) => isQuestion(dialog, tour));

const isWindowInUse = (tour: Tour): boolean => document.querySelector(inUse) !== null || hasQuestion(tour);

async function whenFree(tour: Tour): Promise<void> {
  while (isWindowInUse(tour)) await drawn();
}

/** Notes whether somebody begins to use what the tour would cover. Who answers a question has not begun yet. */
function followUse(tour: Tour) {
  let hasBegun = false;
  const note = (event: PointerEvent | KeyboardEvent) => {
    const dialog = (event.target as Element).closest('.dialog');
    const isHeldDown = event instanceof KeyboardEvent && event.repeat;
    if (!isHeldDown && !(dialog && isQuestion(dialog, tour))) hasBegun = true;
  };
  addEventListener('pointerdown', note, true);
  addEventListener('keydown', note, true);
  return {
    hasBegun: () => hasBegun,
    end() {
      removeEventListener('pointerdown', note, true);
      removeEventListener('keydown', note, true);
    },
  };
}

/** Runs a step's hook, and lets the window draw what that has opened. */
async function prepare({ onBeforeChangeToStep }: TourStep): Promise<void> {
  if (!onBeforeChangeToStep) return;
  await onBeforeChangeToStep();
  await drawn();
}

const toDriveStep = (step: TourStep): DriveStep => ({
  element: () => find(step) ?? document.body,
  popover: { title: step.title, description: contentMarkup(step), ...(step.side && { side: step.side }) },
  onHighlighted(element) {
    // The library marks each element as if a press on it opened the tour's card. That is only valid for buttons.
    if (element?.tagName !== 'BUTTON')
      for (const name of ['haspopup', 'expanded', 'controls']) element?.removeAttribute(`aria-${name}`);
    step.onAfterChangeToStep?.();
  },
});

export class TourController {
  private end: (() => void) | undefined;
  private over: Promise<void> = Promise.resolve();

  /** Settles when no tour runs any more. */
  whenOver = (): Promise<void> => this.over;

  /** Settles when the tour has started; it runs until the person has seen its last step or leaves it. */
  async startTour(tour: Tour | undefined, enableClickAway = false): Promise<void> {
    const library = tour && (await libraryIfThere());
    if (!library) return;
    await whenFree(tour);
    // A step's hook may be what brings its part into the window.
    const steps = tour.steps.filter((step) => step.onBeforeChangeToStep || find(step));
    if (steps.length === 0) return;
    this.end?.();
    let leave = () => {};
    this.over = new Promise((resolve) => {
      leave = resolve;
    });
    const options: Config = {
      steps: steps.map(toDriveStep),
      onNextClick: () => void show((running.getActiveIndex() ?? 0) + 1),
      onPrevClick: () => void show(Math.max(0, (running.getActiveIndex() ?? 0) - 1)),
      popoverClass: 'tour-custom-tooltip',
      // A dialog that the tour is about leaves what is marked so alive.
      onPopoverRender: ({ wrapper }) => wrapper.setAttribute('data-react-aria-top-layer', ''),
      overlayClickBehavior: 'none',
      disableActiveInteraction: !enableClickAway,
      onInteraction: () => enableClickAway && running.destroy(),
      stageRadius: 12,
      animate: !window.matchMedia('(prefers-reduced-motion: reduce)').matches,
      // One clear way on. The arrow keys also lead back.
      showButtons: ['next', 'close'],
      showProgress: true,
      progressText: '{{current}} / {{total}}',
      nextBtnText: i18n.t('Next'),
      doneBtnText: i18n.t("Let's go!"),
      closeBtnLabel: i18n.t('Close the tour'),
      onDestroyed: (_element, _step, { reason, index = 0 }) => {
        this.end = undefined;
        window.removeEventListener('resize', pointAgain);
        window.removeEventListener('pointerdown', reach, true);
        questions.disconnect();
        leave();
        tour.onExitFunc?.({ isCompleted: reason === 'done', step: index, title: steps[index]?.title ?? '' });
      },
    };
    const running = library.driver(options);
    async function show(index: number): Promise<void> {
      const step = steps[index];
      if (!step) return running.moveNext();
      await prepare(step);
      if (running.isActive()) running.moveTo(index);
    }
    /** After a tablet is turned, another element may stand for the step. The window has settled by the next task. */
    const pointAgain = () =>
      setTimeout(() => {
        const index = running.getActiveIndex() ?? -1;
        const step = steps[index];
        if (step && find(step) !== running.getActiveElement()) running.moveTo(index);
      });
    window.addEventListener('resize', pointAgain);
    /** A press on the part that is shown ends the tour and reaches that part, so that a block can be dragged at once. */
    const reach = ({ target }: Event) => {
      if (enableClickAway && running.getActiveElement()?.contains(target as Node)) running.destroy();
    };
    window.addEventListener('pointerdown', reach, true);
    /** Under the tour nobody could answer it, and nobody can go on with a tour behind it. */
    const questions = new MutationObserver(() => hasQuestion(tour) && running.destroy());
    questions.observe(document.body, { childList: true, subtree: true });
    this.end = running.destroy;
    await prepare(steps[0]!);
    running.drive();
    tour.onStart?.();
  }

  /**
   * A tour that has been started once never starts by itself again, however soon it was left. Nobody has asked for it: where
   * somebody has begun before it was there, it stays away until the next visit.
   */
  async startTourIfNotSeen(
    tour: Tour | undefined,
    storageKey: string,
    enableClickAway = false,
  ): Promise<void> {
    if (!tour || storageInterface.readKey(storageKey)) return;
    const use = followUse(tour);
    const library = await libraryIfThere();
    await whenFree(tour);
    use.end();
    if (!library || use.hasBegun()) return;
    storageInterface.writeKey(storageKey, 'true');
    await this.startTour(tour, enableClickAway);
  }

  /** On the person's own wish: from Help. */
  startIntroTourIfPossible = async (): Promise<void> => {
    if (await libraryIfThere()) await this.startTour(getIntroTour(), true);
    else void tellMissing(i18n.t('panel.missing'));
  };

  /** By itself, until it has been seen once. */
  startIntroTourIfNotSeen = (): Promise<void> =>
    this.startTourIfNotSeen(getIntroTour(), TOUR_STATUS_STORAGE_KEY, true);
}

export const tourController = new TourController();

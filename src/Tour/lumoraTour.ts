/** The simulator edition's walks through the window. */
import { getMainWorkspace } from '../BlockEditor/BlockEditorController';
import { RIGHT_PANEL_CONTROL } from '../controls/panels';
import { i18n } from '../i18n';
import type { TextKey } from '../textKeys';
import { introHelperFuncs } from './TourHelper';
import type { TourStep } from './tours';

/** So that the step never points at a block that is out of sight. */
function showStartBlock(): void {
  const workspace = getMainWorkspace();
  // `true` sorts the blocks by position, so the topmost of several start blocks is taken. Without
  // a workspace or such a block the view stays where it is.
  const [first] = workspace?.getBlocksByType('pg_events_when_started', true) ?? [];
  const drawn = first && workspace?.getBlockById(first.id);
  // The stack below the block is left out of the rectangle, so a long program does not count
  // towards what has to fit. 60 is the margin around it.
  if (drawn) workspace?.scrollBoundsIntoView(drawn.getBoundingRectangleWithoutChildren(), 60);
}

export function getLumoraMonitorSteps(): TourStep[] {
  // The monitor is looked for when the steps are made. Without one the list is empty and can still
  // be joined to others.
  const element = '.blockEditorMonitor';
  if (!document.querySelector(element)) return [];
  const picture = {
    src: 'static/img/ui_imgs/tour_images/lumoraIntroTourMonitorSensor.svg',
    alt: i18n.t('tour.monitor.picture'),
  };
  return [{ element, title: i18n.t('Monitor Step'), content: i18n.t('Meet the Monitor Part 1'), picture }];
}

/**
 * Gives back a function instead of acting at once, so the result can serve as a step's hook or be
 * called when a tour ends.
 */
const setFileMenu = (state: 'open' | 'close') => () =>
  introHelperFuncs.changeTopMenuDropdownState('file_menu', state);

export const closeFileMenu = setFileMenu('close');

/**
 * The hook opens the menu before the row is shown, and also keeps the step from being filtered out
 * while the row is not in the window. 'file_save' is looked up as `[data-key="file_save"]` inside
 * the menu. Texts and side are fixed when the step is made, in the language of that moment.
 */
const fileMenuStep = (row: string, titleKey: TextKey, contentKey: TextKey): TourStep => ({
  element: `.dropdownmenu_options [data-key="${row}"]`,
  title: i18n.t(titleKey),
  content: i18n.t(contentKey),
  side: i18n.dir() === 'rtl' ? 'left' : 'right',
  onBeforeChangeToStep: setFileMenu('open'),
});

/** `program` is the step at the start block that every line's tour has. */
export const getLumoraIntroSteps = (program: TourStep): TourStep[] => [
  {
    element: '#toolbar_select_playground_button',
    title: i18n.t('tour.playground'),
    content: i18n.t('tour.playground.text'),
  },
  { ...program, content: i18n.t('tour.program.text'), onBeforeChangeToStep: showStartBlock },
  {
    element: '.robot_toolbar',
    title: i18n.t('Tour start'),
    content: i18n.t('tour.start.text'),
    onBeforeChangeToStep: closeFileMenu,
  },
  fileMenuStep('file_save', 'Save a project', 'tour.save.text'),
  fileMenuStep('file_examples', 'Learn by example', 'tour.examples.text'),
  {
    // Must stay a function: which of the two help buttons counts depends on the right panel at the
    // time of asking, and the controller asks again after a resize.
    element: () =>
      document.getElementById(
        RIGHT_PANEL_CONTROL.getState().isOpened ? 'topMenuHelpIcon' : 'top_help_button',
      ),
    title: i18n.t('tour.help'),
    content: i18n.t('tour.help.text'),
    onBeforeChangeToStep: closeFileMenu,
  },
];

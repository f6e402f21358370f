/** The simulator edition's walks through the window. */
import { getMainWorkspace } from '../BlockEditor/BlockEditorController';
import { RIGHT_PANEL_CONTROL } from '../controls/panels';
import { i18n } from '../i18n';
import type { TourStep } from './tours';

/** So that the step never points at a block that is out of sight. */
export function showStartBlock(): void {
  const workspace = getMainWorkspace();
  const [first] = workspace?.getBlocksByType('pg_events_when_started', true) ?? [];
  const drawn = first && workspace?.getBlockById(first.id);
  if (drawn) workspace?.scrollBoundsIntoView(drawn.getBoundingRectangleWithoutChildren(), 60);
}

export function getLumoraMonitorSteps(): TourStep[] {
  const element = '.blockEditorMonitor';
  if (!document.querySelector(element)) return [];
  return [{ element, title: i18n.t('Monitor Step'), content: i18n.t('Meet the Monitor Part 1') }];
}

/** `blocks` and `program` are the steps that every line's tour begins with. */
export const getLumoraIntroSteps = (blocks: TourStep, program: TourStep): TourStep[] => [
  {
    element: '#toolbar_select_playground_button',
    title: i18n.t('tour.playground'),
    content: i18n.t('tour.playground.text'),
  },
  blocks,
  { ...program, onBeforeChangeToStep: showStartBlock },
  {
    element: '.robot_toolbar',
    title: i18n.t('Tour start'),
    content: i18n.t('tour.start.text'),
  },
  // The menu stays closed: an open one takes all presses, also those meant for the tour.
  {
    element: '#file_menu',
    title: i18n.t('Save a project'),
    content: i18n.t('tour.save.text'),
  },
  {
    element: '#file_menu',
    title: i18n.t('Learn by example'),
    content: i18n.t('tour.examples.text'),
  },
  {
    element: () =>
      document.getElementById(
        RIGHT_PANEL_CONTROL.getState().isOpened ? 'topMenuHelpIcon' : 'top_help_button',
      ),
    title: i18n.t('tour.help'),
    content: i18n.t('tour.help.text'),
  },
];

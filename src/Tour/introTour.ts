/** The first walk through the window. */
import { getMainWorkspace } from '../BlockEditor/BlockEditorController';
import { RIGHT_PANEL_CONTROL } from '../controls/panels';
import { sendGAEvent } from '../GA';
import { i18n } from '../i18n';
import type { Tour } from './tours';

export const TOUR_STATUS_STORAGE_KEY = 'HAS_VIEWED_TOUR';

const helpButton = () =>
  document.getElementById(RIGHT_PANEL_CONTROL.getState().isOpened ? 'topMenuHelpIcon' : 'top_help_button');

const startBlock = () =>
  getMainWorkspace()
    ?.getTopBlocks(true)
    .find((block) => block.isHatBlock())
    ?.getSvgRoot() ?? null;

const steps = (): Tour['steps'] => [
  { element: '.blocklyToolbox', title: i18n.t('Tour blocks'), content: i18n.t('Tour blocks text') },
  {
    element: startBlock,
    title: i18n.t('Tour program'),
    content: i18n.t('Tour program text'),
  },
  { element: '#robot_panel', title: i18n.t('Tour robot'), content: i18n.t('Tour robot text') },
  { element: '.robot_toolbar', title: i18n.t('Tour start'), content: i18n.t('Tour start text') },
  { element: helpButton, title: i18n.t('Tour help'), content: i18n.t('Tour help text') },
  { element: '#file_menu', title: i18n.t('Tour file'), content: i18n.t('Tour file text') },
];

export const getIntroTour = (): Tour => {
  const tour = steps();
  return {
    steps: tour,
    onStart: () => sendGAEvent('Started', 'Intro Tour', 1, 'Started Tour'),
    onExitFunc: ({ isCompleted, step, title }) => {
      if (isCompleted) sendGAEvent('Finished', 'Intro Tour', tour.length, 'Completed Tour');
      else sendGAEvent('Closed', 'Intro Tour', step, title);
    },
  };
};

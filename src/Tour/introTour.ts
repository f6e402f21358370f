/** The first walk through the window: no more than it takes to see a robot drive. */
import { appState } from '../AppInfo';
import { getMainWorkspace } from '../BlockEditor/BlockEditorController';
import { RIGHT_PANEL_CONTROL, SideDisplays } from '../controls/panels';
import { sendGAEvent } from '../GA';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import { lacksDevices } from '../layout/devices/lacksDevices';
import { playLabel } from '../layout/toolbar/playLabel';
import { currentLine, robotFor } from '../lines';
import { closeFileMenu, getLumoraIntroSteps } from './lumoraTour';
import type { Tour } from './tours';

export const TOUR_STATUS_STORAGE_KEY = 'HAS_VIEWED_TOUR';

/**
 * The blocks of the chosen group. In a narrow window they come out only when a group is pressed. Those that a robot without
 * devices has there are not the ones to begin with.
 */
const openBlocks = () => {
  const blocks = document.querySelector('.blocklyToolboxFlyout');
  return blocks?.getClientRects().length && !lacksDevices() ? blocks : null;
};

const startBlock = () =>
  getMainWorkspace()
    ?.getTopBlocks(true)
    .find((block) => block.isHatBlock())
    ?.getSvgRoot() ?? null;

function showPendant(isShown: boolean): void {
  GlobalEventSystem.fireEvent(isShown ? 'TeachPendant.ActivateTourMode' : 'TeachPendant.DeactivateTourMode');
  if (isShown) RIGHT_PANEL_CONTROL.open(SideDisplays.TeachPendant);
}

/** The last step of the arm's tour. The pendant stays open afterwards. */
const pendantSteps = (): Tour['steps'] =>
  robotFor(appState.getAppState()).panels.teachPendant
    ? [
        {
          element: '#right_panel',
          title: i18n.t('pendant.title'),
          content: i18n.t('pendant.tour'),
          onBeforeChangeToStep: () => showPendant(true),
        },
      ]
    : [];

/** A controller starts only what has been sent to it. */
function downloadSteps(): Tour['steps'] {
  const state = appState.getAppState();
  const downloads = robotFor(state).runner?.(state).downloads;
  if (!downloads || !document.getElementById('toolbar_download_button')) return [];
  return [
    {
      element: '#toolbar_download_button',
      title: i18n.t('download.tour'),
      content: i18n.t(`download.tour.${downloads}`),
    },
  ];
}

/** The best blocks come with the robot's parts. */
const devicesSteps = (): Tour['steps'] =>
  lacksDevices()
    ? [
        {
          element: '.side_panel_buttons .side_devices',
          title: i18n.t('devices.tour'),
          content: i18n.t('devices.tour.text'),
        },
      ]
    : [];

function steps(): Tour['steps'] {
  const { flies } = currentLine;
  const blocks = {
    element: () => openBlocks() ?? document.querySelector('.blocklyToolbox'),
    title: i18n.t('Tour blocks'),
    content: i18n.t(openBlocks() ? 'Tour blocks text' : 'Tour groups text'),
  };
  const program = {
    element: startBlock,
    title: i18n.t('Tour program'),
    content: i18n.t(flies ? 'flight.tour.program' : 'Tour program text'),
  };
  if (currentLine.virtualOnly) return getLumoraIntroSteps(program);
  return [
    ...devicesSteps(),
    blocks,
    program,
    { element: '#robot_panel', title: i18n.t('Tour robot'), content: i18n.t('Tour robot text') },
    ...downloadSteps(),
    {
      element: '.robot_toolbar',
      title: i18n.t('Tour start'),
      content: i18n.t(flies ? 'flight.tour.start' : 'Tour start text', { play: i18n.t(playLabel) }),
    },
    ...pendantSteps(),
  ];
}

export const getIntroTour = (): Tour => {
  const tour = steps();
  return {
    steps: tour,
    onStart: () => sendGAEvent('Started', 'Intro Tour', 1, 'Started Tour'),
    onExitFunc: ({ isCompleted, step, title }) => {
      showPendant(false);
      closeFileMenu();
      if (isCompleted) sendGAEvent('Finished', 'Intro Tour', tour.length, 'Completed Tour');
      else sendGAEvent('Closed', 'Intro Tour', step, title);
    },
  };
};

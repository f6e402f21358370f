/** The package's guided tours. The host's tour controller shows them. */
import { learnsColors, translate as t } from '../../settings';

/** Not the key of the window's first tour: people who have seen that one have not seen this one. */
export const TOUR_STATUS_STORAGE_KEY = 'HAS_VIEWED_AI_VISION_TOUR';

const stops = ['camera', 'picture', 'colors', 'codes', 'detection', 'picture_buttons', 'done'];
/** These tell of colours. */
const ofColors = ['picture', 'done'];

/** From that step on. */
export const getCommonAIVisionTourSteps = (stepNumber = 0) =>
  stops
    .slice(stepNumber)
    .filter((stop) => learnsColors() || !ofColors.includes(stop))
    .map((stop) => ({
      element: `#vision_${stop}`,
      title: t(`vision.tour.${stop}.title`),
      content: t(`vision.tour.${stop}`),
    }));

/** The dialog's own shade, which would double the tour's. */
const markShade = (isToured: boolean) =>
  document
    .querySelector('.vision_utility')
    ?.closest('.mir_lightbox')
    ?.classList.toggle('is_toured', isToured);

export const hideGrayOverlay = (): void => void markShade(true);

export function cleanUpOverlays(): void {
  markShade(false);
  for (const layer of document.querySelectorAll('.driver-overlay')) layer.remove();
}

export const getCommonTourSteps = (type: string, stepNumber?: number) =>
  type === 'AIVisionTour'
    ? { steps: getCommonAIVisionTourSteps(stepNumber), onStart: hideGrayOverlay, onExitFunc: cleanUpOverlays }
    : null;

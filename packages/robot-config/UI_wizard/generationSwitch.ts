/** The brain card's choice between the two generations of the classroom controller. */
import { ofClass } from '../Manager/configuration';
import { RCSettings, type TargetGeneration, translate } from '../settings';

/** The first generation runs no Python. */
const isPythonText = () => RCSettings.TARGET_MODE === 'Text' && RCSettings.TARGET_LANGUAGE === 'python';

export const shownGeneration = (): TargetGeneration =>
  isPythonText() ? 'Second' : RCSettings.TARGET_GENERATION;

/** Why the first generation cannot be chosen, as a text key. */
export function firstGenerationObstacle(): string | null {
  if (isPythonText()) return 'First generation has no Python';
  const needsPython = RCSettings.CHECK_UNSUPPORTED_BLOCKS_ENABLED && shownGeneration() === 'Second';
  return needsPython ? 'First generation has no Python blocks' : null;
}

let isSwitching = false;

/** The host converts the project and may be told not to: the card only follows the generation that is in force. */
export async function onSelectedGenerationChange(generation: TargetGeneration): Promise<void> {
  if (generation === 'First' && ofClass('aivision').length > 0) {
    RCSettings.userPrompts?.alert(translate('MiboGen1AIVisionSupport'));
    return;
  }
  if (isSwitching || generation === shownGeneration() || firstGenerationObstacle()) return;
  const service = RCSettings.MiboCompatibilityManager;
  isSwitching = true;
  try {
    if (service) await service.onSwitchVariant(RCSettings.TARGET_GENERATION, generation, 'user');
    else RCSettings.TARGET_GENERATION = generation;
  } finally {
    isSwitching = false;
  }
}

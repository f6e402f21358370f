/*
 * Hands the display names of the picture and sound slots to the editor's completion, once at the
 * start and again at each update event.
 */
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getLogger } from '../../logger';
import { projectImageSlotSystem, projectSoundSlotSystem } from '../../ProjectMedia/projectSlots';
import { RegisterCustomEnums } from '../../texteditor/autocomplete/IntellisenseDB';

const log = getLogger('ProjectMedia');

/** Lets the code editor complete the names of the project's pictures and sounds. Called once. */
export function followSlotNames(): void {
  const register = () =>
    void Promise.all([
      RegisterCustomEnums('UserImages', projectImageSlotSystem.getAllDisplayNames()),
      RegisterCustomEnums('UserSounds', projectSoundSlotSystem.getAllDisplayNames()),
    ]).catch((error: unknown) => log.warn('the completion does not know the new names', error));
  // The subscription is not ended here, so a second call would register the names twice per
  // update.
  GlobalEventSystem.on('ProjectImageAndSounds.Update', register);
  // The event tells only of later changes; this covers the names that exist already.
  register();
}

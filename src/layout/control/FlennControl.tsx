/*
 * Shows the picture and sound slots of the open project and lets people fill, empty, rename and
 * hear them. The slot systems hold the data outside React, so the views are built afresh from them
 * on each drawing, and an event asks for a new drawing when they change. A filled slot starts in
 * the picker, and its bytes go to the slot system from there.
 */
import { useEffect, useReducer } from 'react';
import { MODALCONTROL } from '../../controls/dialogs';
import { projectManager } from '../../FileSys/ProjectManager';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import {
  type ProjectSlotSystem,
  projectImageSlotSystem,
  projectSoundSlotSystem,
} from '../../ProjectMedia/projectSlots';
import { AIVisionSettings } from '../vision/AIVisionSetting';
import { listenTo, pickMedia } from './dialogs';
import { stopSoundOnPC } from './player';
import { SlotList, type SlotView } from './SlotList';

/** The screen of the drone's controller, in dots. */
const screen = { width: 320, height: 240 };

function askForName(system: ProjectSlotSystem, slot: string, slotNumber: number): void {
  const current = system.getDisplayName(slot);
  const title =
    system.kind === 'image'
      ? i18n.t('Rename Image slot {{slotNumber}}', { slotNumber })
      : i18n.t('Rename Sound slot {{slotNumber}}', { slotNumber });
  MODALCONTROL.showRenameFlennAssetPrompt(title, (name) => system.updateDisplayName(slot, name), current);
}

const viewsOf = (system: ProjectSlotSystem): SlotView[] =>
  system.slots.map((slot, index) => {
    // Read anew on each drawing; nothing is cached here, so a view is as old as the last drawing.
    const { status, url } = system.getEntry(slot);
    const setContent = (data?: Uint8Array) => {
      // Comes first, so that a sound does not play on after its slot was given other content or
      // emptied.
      stopSoundOnPC();
      system.setContent(slot, data);
    };
    return {
      number: index + 1,
      isFilled: status === 'loaded',
      url,
      named: {
        name: system.getDisplayName(slot),
        rename: () => askForName(system, slot, index + 1),
      },
      async fill() {
        // Remembered before the wait: another project can be opened while the picker is up, and
        // the chosen file must not land in that one. Without data the slot stays as it was.
        const project = projectManager.currentProject;
        const data = await pickMedia(system.kind, screen);
        if (data && projectManager.currentProject === project) setContent(data);
      },
      empty: () => setContent(),
      ...(system.kind === 'sound' && url && { listen: () => void listenTo(url) }),
    };
  });

/** The pictures and sounds of the open project. */
export function FlennControl() {
  const [, reRenderUI] = useReducer((count: number) => count + 1, 0);
  // The subscription returns its own end, which React calls when the panel goes away.
  useEffect(() => GlobalEventSystem.subscribe('ProjectImageAndSounds.Update', reRenderUI), []);
  return (
    <div className="control_panel">
      <p className="control_note">{i18n.t('media.inProject')}</p>
      <SlotList kind="image" slots={viewsOf(projectImageSlotSystem)} isEnabled />
      <SlotList
        kind="sound"
        slots={viewsOf(projectSoundSlotSystem)}
        isEnabled
        deleteAll={() => projectSoundSlotSystem.deleteAll()}
      />
      <AIVisionSettings />
    </div>
  );
}

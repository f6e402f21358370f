/** The ten pictures and ten sounds that a drone's project carries, and the names by which its program uses them. */
import { blockEditorPort } from '../controls/blockEditor';
import { type MediaSlot, projectMediaPort } from '../controls/projectMedia';
import { projectManager } from '../FileSys/ProjectManager';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { getLogger } from '../logger';
import { addressOf, fileNameOf, type MediaKind, SLOT_NUMBERS } from './kinds';
import { faultOfName, repairedName } from './slotNames';

const log = getLogger('ProjectMedia');

/** The panel is drawn first; rebuilding the blocks takes longer. */
const BLOCK_REFRESH_MS = 100;

/**
 * Without a userDefinedName the slot goes by its defaultName.
 */
export interface SlotRecord {
  slot: string;
  fileName: string;
  defaultName: string;
  userDefinedName?: string;
}

/**
 * The bytes and their address come and go together, and only a loaded slot has them. An empty slot
 * may still have a name of its own.
 */
export interface SlotEntry {
  status: 'empty' | 'loaded';
  data?: Uint8Array;
  url?: string;
  info: SlotRecord;
}

/**
 * It runs from a timer, where no caller could catch an error, so a failure ends in the log.
 */
function updateBlockEditorComponents(): void {
  try {
    blockEditorPort.current?.rebuildWorkspaceBlocks();
    blockEditorPort.current?.rebuildToolbox();
  } catch (error) {
    log.error('the blocks do not show the new names', error);
  }
}

export class ProjectSlotSystem {
  /** The keys, in order. */
  readonly slots: string[];
  /**
   * A slot that was never set has no entry here; getEntry then makes up an empty one. Entries are
   * replaced, not altered.
   */
  private readonly entries = new Map<string, SlotEntry>();

  constructor(readonly kind: MediaKind) {
    this.slots = SLOT_NUMBERS.map((number) => `${kind}${number}`);
  }

  getEntry(slot: string): SlotEntry {
    // An unknown slot gives -1 + 1 = 0 and is refused. For image3 the index 2 gives number 3,
    // hence image3.png and the default name IMAGE3.
    const number = this.slots.indexOf(slot) + 1;
    if (number === 0) throw new Error(`The project has no ${this.kind} "${slot}".`);
    const info = { slot, fileName: fileNameOf(this.kind, number), defaultName: slot.toUpperCase() };
    return this.entries.get(slot) ?? { status: 'empty', info };
  }

  getSlotInformation = (slot: string): SlotRecord => this.getEntry(slot).info;

  getDisplayName(slot: string): string {
    const { userDefinedName, defaultName } = this.getSlotInformation(slot);
    return userDefinedName ?? defaultName;
  }

  getAllDisplayNames = (): string[] => this.slots.map((slot) => this.getDisplayName(slot));

  /** Where a program finds the slot's file. */
  getPath = (slot: string): string => `src/${this.kind}s/${this.getSlotInformation(slot).fileName}`;

  /** The filled slots, in order. */
  getFiles = (): { path: string; data: Uint8Array }[] =>
    this.slots.flatMap((slot) => {
      const { data } = this.getEntry(slot);
      return data ? [{ path: this.getPath(slot), data }] : [];
    });

  /** Sets a slot's content and name. It tells nobody. */
  updateSlotCache(slot: string, data?: Uint8Array, userDefinedName?: string): void {
    // Read before anything is made or stored: an unknown slot throws here and leaves no address
    // behind.
    const { url, info } = this.getEntry(slot);
    // Zero bytes count as no content, so a slot that is stored for its name alone comes back as
    // empty.
    const content = data?.length ? { data, url: addressOf(this.kind, data) } : undefined;
    // The browser keeps the bytes behind an address until it is revoked, so the old one must go
    // whenever the content is set anew.
    if (url) URL.revokeObjectURL(url);
    // The name is written even when it is undefined, so a call without one brings back the default
    // name.
    this.entries.set(slot, {
      status: content ? 'loaded' : 'empty',
      ...content,
      info: { ...info, userDefinedName },
    });
  }

  /** Fills or empties a slot. Its name stays: the program may use it. */
  setContent(slot: string, data?: Uint8Array): void {
    // The present name has to be passed along, or updateSlotCache would drop it.
    this.updateSlotCache(slot, data, this.getSlotInformation(slot).userDefinedName);
    projectManager.makeDirty(false);
    GlobalEventSystem.fireEvent('ProjectImageAndSounds.Update');
  }

  /**
   * An empty or unchanged name does nothing. The form of the name is not checked here; the port
   * offers faultOfName for that.
   */
  updateDisplayName(slot: string, newName: string): void {
    const entry = this.getEntry(slot);
    if (!newName || newName === entry.info.userDefinedName) return;
    // Giving image3 the name IMAGE3 removes its own name instead of storing a copy of the default.
    const userDefinedName = newName === entry.info.defaultName ? undefined : newName;
    // The bytes and the address are carried over as they are, so what is on show stays valid.
    this.entries.set(slot, { ...entry, info: { ...entry.info, userDefinedName } });
    projectManager.makeDirty(false);
    this.triggerUpdateUI();
  }

  /**
   * Takes the names as well as the contents and fires no event; replaceSlots fires one when the
   * new media are in place.
   */
  clearAll(): void {
    for (const slot of this.slots) this.updateSlotCache(slot);
  }

  /**
   * Unlike clearAll it keeps the names, marks the project as changed and fires an event for each
   * slot.
   */
  deleteAll(): void {
    for (const slot of this.slots) this.setContent(slot);
  }

  /**
   * The size stands in for the bytes; JSON leaves it out for an empty slot.
   */
  toString(): string {
    const rows = this.slots.map((slot) => this.getEntry(slot));
    return JSON.stringify(rows.map(({ status, data, info }) => ({ ...info, status, size: data?.length })));
  }

  /** Brings a new name to the panels, the completion, the blocks and the header of a text. */
  triggerUpdateUI(): void {
    GlobalEventSystem.fireEvent('ProjectImageAndSounds.Update');
    setTimeout(updateBlockEditorComponents, BLOCK_REFRESH_MS);
  }
}

export const projectImageSlotSystem = new ProjectSlotSystem('image');
export const projectSoundSlotSystem = new ProjectSlotSystem('sound');
export const projectSlotSystems = [projectImageSlotSystem, projectSoundSlotSystem];

export const allDisplayNames = (): string[] =>
  projectSlotSystems.flatMap((each) => each.getAllDisplayNames());

/**
 * Pictures come before sounds. A named slot without content is included with zero bytes, since its
 * name would otherwise be lost when the project is stored.
 */
function getFilledSlots(): MediaSlot[] {
  const entries = projectSlotSystems.flatMap((system) => system.slots.map((slot) => system.getEntry(slot)));
  return entries.flatMap(({ data, info: { slot, userDefinedName } }) =>
    data || userDefinedName ? [{ slot, data: data ?? new Uint8Array(), userDefinedName }] : [],
  );
}

/**
 * The order matters: clearing first brings back the default names, from which the taken ones are
 * then worked out. If sound1 is stored as SOUND2 while sound2 has no name, SOUND2 is taken and
 * sound1 becomes SOUND2_2.
 */
function replaceSlots(media: MediaSlot[]): void {
  const named = media.filter(({ userDefinedName }) => userDefinedName).map(({ slot }) => slot);
  for (const system of projectSlotSystems) system.clearAll();
  // A slot with a name of its own has given up its default name.
  const taken = allDisplayNames().filter((name) => !named.includes(name.toLowerCase()));
  for (const { slot, data, userDefinedName } of media) {
    const name = userDefinedName ? repairedName(userDefinedName, taken) : undefined;
    // Later names in the same list must differ from this one too, so of two equal names the first
    // stays and the second gets a number.
    if (name) taken.push(name);
    // Media for a slot that neither system has are passed over, where updateSlotCache would throw.
    projectSlotSystems.find(({ slots }) => slots.includes(slot))?.updateSlotCache(slot, data, name);
  }
  GlobalEventSystem.fireEvent('ProjectImageAndSounds.Update');
}

/** Called once, before the first project is opened. */
export function connectProjectMedia(): void {
  projectMediaPort.connect({
    getFilledSlots: async () => getFilledSlots(),
    replaceSlots: async (media) => replaceSlots(media),
    faultOfName: (name) => faultOfName(name, allDisplayNames()),
  });
  GlobalEventSystem.on('DEV.logImageSlots', () => log.warn(`Picture slots: ${projectImageSlotSystem}`));
  let isDue = false;
  GlobalEventSystem.on('ProjectImageAndSounds.Update', () => {
    // Ten slots that are emptied at once are kept once.
    if (isDue) return;
    isDue = true;
    // By the time this runs, the code that fired the events has finished, so the list shows the
    // final state. The flag falls first, so that a later update is kept again.
    queueMicrotask(() => {
      isDue = false;
      void projectManager.keepMedia(getFilledSlots());
    });
  });
  // The toolbox shows the names of the slots, which may differ from one project to the next.
  GlobalEventSystem.on('ProjectManager.ProjectLoad', () => blockEditorPort.current?.rebuildToolbox());
}

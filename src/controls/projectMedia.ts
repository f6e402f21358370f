import { createPort } from './port';

/** One image or sound slot of a project. */
export interface MediaSlot {
  /** "image1" to "image10" hold PNG data, "sound1" to "sound10" MP3 data. An empty slot with a name has no bytes. */
  slot: string;
  data: Uint8Array;
  /** Absent where the slot goes by its default name. */
  userDefinedName?: string;
}

export type NameFault = 'form' | 'reserved' | 'taken';

/** What projects and dialogs use of the image and sound slots. Only the line whose projects have such slots connects it. */
export interface ProjectMedia {
  getFilledSlots(): Promise<MediaSlot[]>;
  /** Fills these slots and empties all others. */
  replaceSlots(slots: MediaSlot[]): Promise<void>;
  /** Why no further slot can have this name; nothing when one can. */
  faultOfName(name: string): NameFault | undefined;
}

export const projectMediaPort = createPort<ProjectMedia>();

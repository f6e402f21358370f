/** The pictures and sounds in the browser's own copy of a project. They fit only into its database. */
import type { MediaSlot } from '../controls/projectMedia';
import { getLogger } from '../logger';
import { PelmoraIndexDBStorage as database } from '../StorageInterface/PelmoraIndexDBStorage';

const log = getLogger('MediaCopy');

export interface KeptMedia {
  media: MediaSlot[];
  /** False when the browser had no room for some, or has thrown them away since. */
  isWhole: boolean;
}

const isBytes = (value: unknown): value is Uint8Array => ArrayBuffer.isView(value);

interface ListedSlot extends Partial<MediaSlot> {
  slot: string;
  isFilled?: boolean;
}

/**
 * Under the project's key lies the list of its slots, and under a key of its own each slot's content. So a change writes
 * what is new, and what the browser refuses takes no other slot with it.
 */
export class MediaCopy {
  /** What this window knows to be in the database. */
  private readonly kept = new Map<string, Uint8Array>();
  private lastTurn: Promise<unknown> = Promise.resolve();

  /** Answers false when the browser has no room for everything. Fails when the database does not answer. */
  keep(key: string, media: MediaSlot[]): Promise<boolean> {
    const turn = this.lastTurn.then(() => this.write(key, media));
    this.lastTurn = turn.catch(() => {});
    return turn;
  }

  private async write(key: string, media: MediaSlot[]): Promise<boolean> {
    const filled = new Map(
      media.flatMap(({ slot, data }) => (data.length ? [[`${key}/${slot}`, data] as const] : [])),
    );
    const listed = await this.readList(key);
    // Somebody may have deleted what the browser keeps.
    if (!listed) this.kept.clear();
    for (const { slot } of listed ?? []) {
      if (!filled.has(`${key}/${slot}`)) await this.remove(`${key}/${slot}`);
    }
    let isWhole = true;
    for (const [id, data] of filled) {
      if (this.kept.get(id) === data) continue;
      if (await this.put(id, data)) this.kept.set(id, data);
      else isWhole = false;
    }
    const list = media.map(({ slot, userDefinedName, data }): ListedSlot => {
      return { slot, userDefinedName, isFilled: data.length > 0 };
    });
    return (await this.put(key, list)) && isWhole;
  }

  private async put(id: string, value: unknown): Promise<boolean> {
    for (let tries = 0; tries < 2; tries++) {
      try {
        await database.storeData(id, value);
        return true;
      } catch (error) {
        log.warn('the browser does not keep', id, error);
        // The old copy must not be taken for this one. Deleting it may also make enough room.
        await this.remove(id);
      }
    }
    return false;
  }

  private async remove(id: string): Promise<void> {
    this.kept.delete(id);
    await database.deleteData(id);
  }

  private async readList(key: string): Promise<ListedSlot[] | null> {
    const list = await database.getDataValue(key);
    return Array.isArray(list) ? list : null;
  }

  /** Fails when the database does not answer. */
  async read(key: string): Promise<KeptMedia> {
    const list = await this.readList(key);
    let isWhole = list !== null;
    const media: MediaSlot[] = [];
    for (const { slot, userDefinedName, isFilled, data: listed } of list ?? []) {
      const id = `${key}/${slot}`;
      // Older programs kept the content in the list.
      const data = listed ?? (isFilled ? await database.getDataValue(id) : new Uint8Array());
      if (isBytes(data)) {
        if (isFilled) this.kept.set(id, data);
        media.push({ slot, data, userDefinedName });
      } else isWhole = false;
    }
    return { media, isWhole };
  }
}

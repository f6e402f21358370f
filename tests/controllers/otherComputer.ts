/** Others use a stand-in brain between two links: at another computer they fill, empty and rename its slots, and start programs. */
import { BinFileHeaderMibo } from '../../packages/device-link/protocol/BinFileHeaderMibo';
import { MIBO1, PYTHON_FILE_TYPE, VID } from '../../packages/device-link/protocol/values';
import type { Brain } from './brain';
import { Mibo1Brain, mibo1SlotAddress } from './mibo1';
import { readText, textBytes } from './wire';

/** A first-generation program: a header for the slot, and the text where its code would be. */
export function mibo1Image(slot: number, text: string): Uint8Array {
  const header = new BinFileHeaderMibo();
  header.createDummy(slot + 1, mibo1SlotAddress(slot + 1));
  const image = new Uint8Array(512);
  header.writeHeader(image);
  image.set(textBytes(text), 256);
  return image;
}

/** What the slot's program was made of. */
export function textInSlot(brain: Brain, slot: number): string | undefined {
  const image = brain.programs.findLast((program) => program.slot === slot)?.image;
  return image && readText(brain instanceof Mibo1Brain ? image.subarray(256) : image);
}

export class OtherComputer {
  private programs = 0;

  constructor(
    private readonly brain: Brain,
    private readonly pick: <Option>(options: readonly Option[]) => Option,
  ) {}

  private put(slot: number, name: string, text?: string): void {
    const { brain } = this;
    if (brain instanceof Mibo1Brain) {
      const at = mibo1SlotAddress(slot + 1) - MIBO1.USER_FLASH_START;
      brain.userFlash.fill(0xff, at, at + MIBO1.SLOT_SIZE);
      if (text !== undefined) brain.userFlash.set(mibo1Image(slot, text), at);
      return;
    }
    const file = `slot_${slot + 1}`;
    brain.volumes.files = brain.volumes.files.filter((each) => !each.name.startsWith(`${file}.`));
    if (text === undefined) return;
    const description = `[program]\nname=${name}\nslot=${slot}\n`;
    const files = { ini: textBytes(description), bin: textBytes(text) };
    for (const [ending, bytes] of Object.entries(files))
      brain.volumes.put({
        vid: VID.USER,
        name: `${file}.${ending}`,
        bytes: Uint8Array.from(bytes),
        type: ending === 'bin' ? PYTHON_FILE_TYPE : ending,
      });
  }

  empty(slot: number): void {
    this.put(slot, '');
  }

  /** Does something to a slot, or nothing. Answers what. */
  use(slot: number): string {
    const deed = this.pick(['nothing', 'fill', 'empty', 'rename', 'stop', 'start'] as const);
    const text = textInSlot(this.brain, slot);
    if (deed === 'fill') this.put(slot, 'Theirs', `print("theirs ${++this.programs}")`);
    if (deed === 'empty') this.empty(slot);
    if (deed === 'rename' && text !== undefined) this.put(slot, 'Renamed', text);
    if (deed === 'stop') this.brain.stop();
    // Nobody could learn that from a first-generation brain.
    if (deed === 'start' && !(this.brain instanceof Mibo1Brain)) this.brain.start(slot);
    return `others ${deed} slot ${slot + 1}`;
  }
}

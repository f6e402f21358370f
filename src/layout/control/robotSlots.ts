/** The ten pictures and ten sounds on a camera robot, as far as the computer knows them. */
import { ROBOT_TOOLBAR_CONTROL } from '../../controls/toolbar';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import type { SarvikInterface } from '../../HardwareInterface/DownloadPlatform/Sarvik/SarvikInterface';
import type { RobotFile } from '../../HardwareInterface/DownloadPlatform/Sarvik/sarvikFiles';
import { waitms } from '../../helpers';
import { addressOf, fileNameOf, type MediaKind, SLOT_NUMBERS } from '../../ProjectMedia/kinds';
import { MediaRefusedError } from '../../ProjectMedia/refusal';
import { createStore } from '../../store';

export type RobotFiles = Pick<
  SarvikInterface,
  | 'listFiles'
  | 'canReadFiles'
  | 'readFile'
  | 'writeFile'
  | 'deleteFile'
  | 'playSoundFile'
  | 'isScreenCaptureInProgress'
>;
type Progress = (fraction: number) => void;

/** A filled slot. It has an address once its bytes are on the computer. */
export interface RobotSlot {
  metaData: RobotFile;
  url?: string;
}

/** The robot gets so many milliseconds to end its program, and a capture of its screen so many such pauses. */
const PAUSE_MS = 200;
const MOST_PAUSES = 50;

/** Files change only while the robot runs no program and its screen is not being read. */
async function inCommandBracket(robot: RobotFiles, work: () => Promise<void>): Promise<void> {
  GlobalEventSystem.fireEvent('RightPanel.PauseSarvikScreenStream', true);
  try {
    ROBOT_TOOLBAR_CONTROL.stopProject();
    let pauses = 0;
    do {
      if (pauses++ === MOST_PAUSES)
        throw new MediaRefusedError('the capture does not end', 'media.robotBusy');
      await waitms(PAUSE_MS);
    } while (robot.isScreenCaptureInProgress);
    await work();
  } finally {
    GlobalEventSystem.fireEvent('RightPanel.PauseSarvikScreenStream', false);
  }
}

/** The slots of one kind on one connected robot. Operations fail when the robot does not do them. */
export class RobotSlotSystem {
  /** `slots` holds the filled ones by their number; it is missing until the robot has been asked. */
  readonly store = createStore<{ slots?: ReadonlyMap<number, RobotSlot>; isBusy: boolean }>({
    isBusy: false,
  });
  private isReleased = false;

  constructor(
    readonly kind: MediaKind,
    private readonly robot: RobotFiles,
  ) {}

  getSlot(number: number): RobotSlot | undefined {
    return this.store.get().slots?.get(number);
  }

  toString(): string {
    return JSON.stringify(Object.fromEntries(this.store.get().slots ?? []));
  }

  private updateSlotCache(number: number, metaData?: RobotFile, data?: Uint8Array): void {
    if (this.isReleased) return;
    const slots = new Map(this.store.get().slots);
    const before = slots.get(number)?.url;
    if (before) URL.revokeObjectURL(before);
    if (metaData) slots.set(number, { metaData, url: data && addressOf(this.kind, data) });
    else slots.delete(number);
    this.store.set({ slots });
  }

  /** The robot has gone, and the next may be another one. */
  release(): void {
    for (const number of SLOT_NUMBERS) this.updateSlotCache(number);
    this.isReleased = true;
  }

  async fetchMetadata(): Promise<void> {
    const files = await this.robot.listFiles(this.kind);
    for (const number of SLOT_NUMBERS) {
      const isIts = ({ name, size }: RobotFile) => size > 0 && name.startsWith(`${this.kind}${number}.`);
      this.updateSlotCache(number, files.find(isIts));
    }
  }

  /** Whether `load` can bring a slot's content. Content that was written from here needs no robot. */
  canLoad(number: number): boolean {
    const slot = this.getSlot(number);
    return slot !== undefined && (slot.url !== undefined || this.robot.canReadFiles());
  }

  /** Brings a slot's content to the computer, and answers its address. */
  async load(number: number, progress?: Progress): Promise<string | undefined> {
    const slot = this.getSlot(number);
    if (!slot || slot.url) return slot?.url;
    const data = await this.robot.readFile(this.kind, slot.metaData.name, progress);
    if (this.getSlot(number) === slot) this.updateSlotCache(number, data && slot.metaData, data);
    return this.getSlot(number)?.url;
  }

  async playSlotOnRobot(number: number): Promise<void> {
    const name = this.getSlot(number)?.metaData.name;
    if (!name || !(await this.robot.playSoundFile(name))) throw new Error(`slot ${number} was not played`);
  }

  write(number: number, data: Uint8Array, progress?: Progress): Promise<void> {
    const name = fileNameOf(this.kind, number);
    return this.change(async () => {
      const before = this.getSlot(number)?.metaData.name;
      if (!(await this.robot.writeFile(this.kind, name, data, progress)))
        throw new Error(`${name} was not written`);
      this.updateSlotCache(number, { name, size: data.length }, data);
      // A file of another format would still claim the slot.
      if (before && before !== name) await this.robot.deleteFile(this.kind, before);
    });
  }

  delete(...numbers: number[]): Promise<void> {
    return this.change(async () => {
      for (const number of numbers) {
        const name = this.getSlot(number)?.metaData.name;
        if (name && !(await this.robot.deleteFile(this.kind, name)))
          throw new Error(`${name} was not deleted`);
        this.updateSlotCache(number);
      }
    });
  }

  private change(work: () => Promise<void>): Promise<void> {
    this.store.set({ isBusy: true });
    const workHere = async () => {
      // While somebody was choosing a file, another robot may have taken its place.
      if (this.isReleased) throw new Error('the robot has gone');
      await work();
    };
    return inCommandBracket(this.robot, workHere).finally(() => this.store.set({ isBusy: false }));
  }
}

/** A stand-in for a handheld controller: it answers for itself, passes the rest on to its brain, and takes firmware. */
import {
  CONTROLLER_LINK,
  RADIO_IN_BOOTLOADER,
  RAW_COMMAND_PREFIX,
  USB_PRODUCT,
} from '../../packages/device-link/protocol/values';
import { type Brain, versionOfImage } from './brain';
import { type CommandName, type Handlers, ok, StandInDevice, type Version } from './device';
import { DfuLoader, type DfuOptions } from './dfu';
import { RadioBootloader } from './radio';
import type { Line, Request } from './wire';

export interface HandheldOptions {
  link?: 'tethered' | 'radio' | 'noBrain';
  atmel?: Version;
  radio?: Version;
  /** An earlier update broke off: it has no firmware, and shows up in its update mode only. */
  isStuck?: boolean;
  dfu?: DfuOptions;
}

export class Handheld extends StandInDevice {
  readonly productId: number;
  link: NonNullable<HandheldOptions['link']>;
  atmel: Version;
  /** The main processor's firmware; none when it was erased. */
  atmelFlash?: Uint8Array;
  readonly radio: RadioBootloader;
  isRadioInBootloader = false;
  /** Only while it is on the bus in its update mode. */
  loader?: DfuLoader;
  /** Meets every loader as it comes onto the bus. */
  onLoader: (loader: DfuLoader) => void = () => {};
  private inUpdateMode: boolean;

  constructor(
    readonly brain: Brain,
    private readonly options: HandheldOptions = {},
  ) {
    super();
    this.productId = USB_PRODUCT[`${brain.type as 'Kelda' | 'Torra' | 'Mibo2'}Controller`];
    this.link = options.link ?? 'radio';
    this.atmel = options.atmel ?? [1, 0, 0, 0];
    this.inUpdateMode = options.isStuck ?? false;
    this.atmelFlash = this.inUpdateMode ? undefined : Uint8Array.from(this.atmel);
    this.radio = new RadioBootloader(brain.type === 'Torra' ? 'CC2642' : 'CC2640', (bytes) =>
      this.admin.say(bytes),
    );
    this.radio.flash.set(options.radio ?? [1, 0, 0, 0]);
    // The Kelda controller has no user port: there the output is fetched with requests.
    if (brain.type === 'Kelda') brain.unread = [];
    else brain.user.onData = (bytes) => this.link !== 'noBrain' && this.user.say([...bytes]);
    this.changed();
  }

  override get lines(): Line[] {
    if (this.inUpdateMode) return [];
    return super.lines.slice(0, this.brain.type === 'Kelda' ? 1 : 2);
  }

  protected override changed(): void {
    if (this.loader) this.loader.isGone = true;
    this.loader = undefined;
    if (!this.isPlugged) this.inUpdateMode = !this.atmelFlash;
    if (this.isOnBus && this.inUpdateMode) {
      const owner = {
        erased: () => {
          this.atmelFlash = undefined;
        },
        start: (image: Uint8Array) =>
          this.restart(() => {
            this.atmelFlash = image;
            this.atmel = versionOfImage(image);
            this.inUpdateMode = false;
          }),
      };
      this.loader = new DfuLoader(this.productId | 0x0f, owner, this.options.dfu);
      this.onLoader(this.loader);
    }
    super.changed();
  }

  protected override hearUser(bytes: Uint8Array): void {
    if (this.link !== 'noBrain') this.brain.user.write(bytes);
  }

  /** While the radio is in its bootloader, all but the raw commands goes there. */
  protected override hear(bytes: Uint8Array): void {
    const isRaw = RAW_COMMAND_PREFIX.every((byte, at) => bytes[at] === byte);
    if (this.isRadioInBootloader && !isRaw) this.radio.hear(bytes);
    else super.hear(bytes);
  }

  override answer(request: Request, name?: CommandName): number[] | undefined {
    if (name && (name in this.handlers || name in this.extra)) return super.answer(request, name);
    return this.link === 'noBrain' ? undefined : this.brain.answer(request, name);
  }

  private holdRadio(isHeld: boolean): number[] {
    this.isRadioInBootloader = isHeld;
    this.radio.reset();
    return [ok];
  }

  protected readonly handlers: Handlers = {
    QUERY1: () => [this.atmel[0], this.atmel[1], 0, 0, 0, 0, 1, 0, 0],
    RADIO_STATUS: () => [ok, CONTROLLER_LINK[this.link], 100, 0, 0xd8, 0xff, 3, 1],
    CNTR_GET_VERSIONS: () => [...this.atmel, ...versionOfImage(this.radio.flash)],
    atmelStatus: () => [...this.atmel, this.isRadioInBootloader ? RADIO_IN_BOOTLOADER : 0, ok],
    radioBootloaderEntry: () => this.holdRadio(true),
    radioBootloaderExit: () => this.holdRadio(false),
    enterDFU: () =>
      void this.restart(() => {
        this.inUpdateMode = true;
      }),
  };
}

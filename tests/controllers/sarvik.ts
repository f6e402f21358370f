/** A stand-in for the camera robot: a brain with a screen, a loudspeaker, and wheels that take live commands. */
import { waitms } from '@pelmora/basics';
import { VID } from '../../packages/device-link/protocol/values';
import { Brain, type BrainOptions } from './brain';
import { fitCamera } from './camera';
import { ok } from './device';
import type { StoredFile } from './files';
import { readLittle } from './wire';

const side = 240;
const [script, finished, stopEngine] = [0x20, 0x22, 0x23];
/** The commands that have an end of their own. */
const endingCommands = ['CMD_DRIVE_FOR', 'CMD_TURN_FOR', 'CMD_TURN_TO'];

export class SarvikBrain extends Brain {
  readonly camera = fitCamera(this, true);
  readonly touches: [x: number, y: number][] = [];
  /** The live commands that it has taken, in order. */
  readonly commands: string[] = [];
  isMoving = false;
  /** Milliseconds that a live move takes. */
  moveTime = 600;
  /** So many of the next live commands get lost. */
  lostCommands = 0;
  /** Only a page can draw; elsewhere the screen stays black. */
  readonly screen = globalThis.OffscreenCanvas
    ? new OffscreenCanvas(side, side).getContext('2d', { willReadFrequently: true })
    : null;
  private row = 0;
  private endMove?: () => void;

  constructor(options?: BrainOptions) {
    super('Sarvik', options);
    // A capture is large, and each chunk waits for a timer of the page.
    this.volumes.packetSize = 4096;
    this.extra.SARVIK_REMOTE_TOUCH = (data) => {
      this.touches.push([readLittle(data, 0, 2), readLittle(data, 2, 2)]);
      return [ok];
    };
    this.fill('#17325c');
    this.write(this.settings.robotname ?? '', 128);
  }

  private fill(color: string): void {
    if (!this.screen) return;
    this.screen.fillStyle = color;
    this.screen.fillRect(0, 0, side, side);
    this.row = 0;
  }

  private write(text: string, y: number): void {
    if (!this.screen) return;
    Object.assign(this.screen, { fillStyle: '#fff', font: 'bold 26px sans-serif', textAlign: 'center' });
    this.screen.fillText(text, side / 2, y);
  }

  private async show(picture: Blob): Promise<void> {
    this.screen?.drawImage(await createImageBitmap(picture), 0, 0, side, side);
  }

  /** Pictures, faces, colours and text come onto its screen; shapes do not. */
  override hearCall(call: string): void {
    const [, name, first = ''] = /^([\w.]+)\('?([^',)]*)/.exec(call) ?? [];
    if (!this.screen) return;
    if (name === 'Screen.clear_screen' || name === 'Emoji.hide') this.fill(first || 'black');
    if (name === 'Screen.print') this.write(first, 70 + 30 * this.row++);
    const picture =
      name === 'Screen.show_file' && this.volumes.find(VID.SARVIK_IMAGE, `${first.toLowerCase()}.png`);
    if (picture) void this.show(new Blob([picture.bytes.slice()]));
    if (name !== 'Emoji.show' && name !== 'Emoji.act') return;
    this.fill('black');
    void fetch(`static/img/ui_imgs/transparent_emoji_images/${first.toLowerCase()}.png`)
      .then((answer) => answer.blob())
      .then((face) => this.show(face));
  }

  protected override readMemory({ bytes }: StoredFile): Uint8Array {
    const pixels = this.screen?.getImageData(0, 0, side, side).data ?? [];
    const dots = new DataView(bytes.buffer);
    for (let at = 0; at < pixels.length; at += 4) {
      dots.setUint16(
        at / 2,
        ((pixels[at]! >> 3) << 11) | ((pixels[at + 1]! >> 2) << 5) | (pixels[at + 2]! >> 3),
        true,
      );
    }
    return bytes;
  }

  /** A packet of its Bluetooth channel for live commands. */
  hearLive([type, low = 0, high = 0, ...text]: number[], report: (bytes: number[]) => void): void {
    if (type === stopEngine) this.halt();
    if (type !== script || this.lostCommands-- > 0) return;
    const line = String.fromCharCode(...text);
    const [word = ''] = line.split(' ');
    this.commands.push(line);
    report([script, low, high, 0]);
    this.halt();
    this.isMoving = /^CMD_(DRIVE|TURN)/.test(word);
    const moved = this.rover?.live(line) ?? waitms(this.moveTime);
    if (!endingCommands.includes(word)) return;
    const end = () => report([finished, low, high, 0]);
    this.endMove = end;
    void moved.then(() => this.endMove === end && this.halt());
  }

  /** Also when its Bluetooth link breaks. */
  halt(): void {
    const { endMove } = this;
    this.isMoving = false;
    this.endMove = undefined;
    this.rover?.halt();
    endMove?.();
  }
}

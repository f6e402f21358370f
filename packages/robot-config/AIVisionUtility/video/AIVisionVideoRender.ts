/** Draws the utility's picture: a frame in its corrected colours with all that was found in it, or a test pattern. */
import { CAMERA_FIELD, type DetectedObject } from '@pelmora/device-vocabulary';
import { RCSettings, translate as t } from '../../settings';
import { AIVisionSensor } from '../detection/AIVisionSensor';
import type { BBOX } from '../detection/AIVisionSensorColumn';
import { applyMatrix, FRAME, type Rect, sampleColor } from '../detection/colorModel';
import type { AIVisionColor } from '../sensorSettings';
import { type DetectionCode, OrvaneAIObjectTypes as Kind, type TaughtValues } from '../types';
import { drawSightings, type Names, type Sighting, sightingsOf, thingNames } from './sightings';

/**
 * Frame pixels to one unit of the camera field: multiplying leads to the canvas, dividing leads
 * back to the camera's numbers.
 */
const scale = FRAME.width / CAMERA_FIELD.width;
const bars = ['#8d96a5', '#a5a06a', '#6aa0a5', '#6fa273', '#9d70a3', '#a56d6d', '#6b74a8'];

/**
 * Turns a box of the detector, measured in frame pixels, into the form that the camera's own
 * objects have, so that both can be compared and drawn alike. The angle becomes hundredths of a
 * degree: 90 is stored as 9000, and sightingsOf divides by 100 again for the label.
 */
const asObject = ({ type, id, x, y, width, height, angle }: BBOX): DetectedObject => ({
  type: type === 1 ? Kind.OPTRIX_DETECT_TYPE_CODE : Kind.OPTRIX_DETECT_TYPE_COLOR,
  ...{ id, originX: x / scale, originY: y / scale, width: width / scale, height: height / scale },
  angle: angle * 100,
  score: 100,
});

/**
 * The four differences are the gaps between the boxes on either side, and the largest is below
 * zero only if they overlap both across and down. With a from 10 to 30 and b from 25 to 45, the
 * horizontal ones are -35 and -5, an overlap of 5. Boxes that merely touch give 0 and count as two
 * things.
 */
const isSameThing = (a: DetectedObject, b: DetectedObject): boolean =>
  a.type === b.type &&
  a.id === b.id &&
  Math.max(
    a.originX - b.originX - b.width,
    b.originX - a.originX - a.width,
    a.originY - b.originY - b.height,
    b.originY - a.originY - a.height,
  ) < 0;

function notConnectedText(): string {
  return t(
    RCSettings.builtInCamera
      ? `No ${RCSettings.TARGET_PLATFORM} Robot Connected`
      : 'No AI Vision Sensor Connected',
  );
}

export class AIVisionVideoRender {
  /** What the picture shows just now. */
  sightings: Sighting[] = [];
  private readonly context: CanvasRenderingContext2D;
  /**
   * Frames are read back from this second canvas, so the boxes drawn on the visible one never get
   * into the pixels that are searched.
   */
  private readonly buffer = Object.assign(document.createElement('canvas'), FRAME).getContext('2d', {
    willReadFrequently: true,
  })!;
  private readonly detector = new AIVisionSensor();
  private readonly names: Names = { colors: [], codes: [] };
  /** None while the test pattern is shown. */
  private held?: ImageData;
  private objects: DetectedObject[] = [];

  constructor(readonly canvas: HTMLCanvasElement) {
    this.context = Object.assign(canvas, FRAME).getContext('2d')!;
  }

  /**
   * The correction works in place on the held pixels, so the detector and colorOf both see
   * corrected colours. It must run once for each frame, before the search.
   */
  setVideo(source: CanvasImageSource): void {
    this.buffer.drawImage(source, 0, 0, FRAME.width, FRAME.height);
    this.held = this.buffer.getImageData(0, 0, FRAME.width, FRAME.height);
    applyMatrix(this.held.data);
    this.processCurrentImage();
  }

  /**
   * The setters below only store what they get, and a new list shows at the next call of this
   * method. It can run again on the held frame without new video.
   */
  processCurrentImage(): void {
    if (!this.held) return;
    // This replaces the whole picture, the last boxes included, so it comes before drawing. The
    // detector's boxes are read after process, as they belong to the frame just searched.
    this.context.putImageData(new ImageData(this.detector.process(this.held.data), FRAME.width), 0, 0);
    // Where the camera has found a thing too, its own box counts: that is what a program will get.
    const own = this.detector.boxes
      .map(asObject)
      .filter((box) => !this.objects.some((each) => isSameThing(box, each)));
    this.sightings = sightingsOf([...own, ...this.objects], this.names);
    drawSightings(this.context, this.sightings, 17);
  }

  /** Answers the text that it shows. */
  renderTestPattern(isConnecting = false): string {
    const { context } = this;
    const { width, height } = FRAME;
    const text = isConnecting ? t('Connecting...') : notConnectedText();
    // Without a held frame processCurrentImage does nothing and colorOf answers null, so the
    // pattern stays until the next setVideo.
    this.held = undefined;
    this.sightings = [];
    context.save();
    for (const [place, color] of bars.entries()) {
      context.fillStyle = color;
      // Each bar is painted far past its own share and the next one covers the rest, so rounding
      // down leaves no gaps between them.
      context.fillRect(Math.floor((place * width) / bars.length), 0, width, height);
    }
    context.fillStyle = '#1b2a41';
    context.fillRect(0, height / 2 - 50, width, 100);
    Object.assign(context, {
      fillStyle: 'white',
      font: '20pt Roboto, Nunito, sans-serif',
      textAlign: 'center',
      textBaseline: 'middle',
    });
    // The last argument is the greatest width: a long translation is squeezed to leave 20 pixels
    // free at either side.
    context.fillText(text, width / 2, height / 2, width - 40);
    context.restore();
    return text;
  }

  setDetectedObjects(objects: DetectedObject[]): void {
    this.objects = objects;
  }

  /** The codes must follow: the detector knows their colours by their places in this list. */
  setColorNames(colors: AIVisionColor[]): void {
    this.names.colors = colors;
    this.detector.clearAllMatch();
    for (const { id, name, red, green, blue, hueRange, saturationRange } of colors)
      this.detector.setMatch(id, name, red, green, blue, hueRange, saturationRange);
  }

  setCodeNames(codes: DetectionCode[]): void {
    // The old codes are gone through before the list is replaced, because afterwards the ids of
    // dropped codes would no longer be known here.
    for (const { id } of this.names.codes) this.detector.setSeq(id, '');
    this.names.codes = codes;
    for (const { id, name, color1ID, color2ID, color3ID, color4ID, color5ID } of codes)
      this.detector.setSeq(id, name, color1ID, color2ID, color3ID, color4ID, color5ID);
  }

  updateModelMetadata(model?: { classNames?: string[] }): void {
    // The names of a built-in camera's things win; the model's class names count where there are
    // none.
    this.names.classNames = thingNames() ?? model?.classNames;
  }

  colorOf(area: Rect): TaughtValues | null {
    return this.held ? sampleColor(this.held.data, area) : null;
  }

  /** The picture as it stands, boxes and all. */
  private toPng(): Promise<Blob> {
    // toBlob reports a failure as null, which becomes a rejection here, so copying and saving fail
    // instead of handing on an empty picture.
    return new Promise((resolve, reject) =>
      this.canvas.toBlob(
        (blob) => (blob ? resolve(blob) : reject(new Error('Failed to create blob'))),
        'image/png',
      ),
    );
  }

  async copyImage(): Promise<void> {
    if (!navigator.clipboard) throw new Error('Clipboard API not available.');
    if (typeof ClipboardItem === 'undefined') throw new Error('Clipboard API not supported in this browser.');
    // Handed over unfinished: some browsers allow the clipboard only within the click itself.
    await navigator.clipboard.write([new ClipboardItem({ 'image/png': this.toPng() })]);
  }

  async saveImage(download: (name: string, content: Blob, type: string) => void): Promise<void> {
    // The picture is finished before download is called, so a failed encoding starts no download.
    download(`Pelmora${RCSettings.TARGET_PLATFORM}Screenshot.png`, await this.toPng(), 'image/png');
  }
}

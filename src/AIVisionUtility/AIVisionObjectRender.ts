/** Draws what Sarvik's camera has found, as pictures on an empty floor: there is no video here. */
import { CAMERA_FIELD, type DetectedObject, OrvaneAIObjectTypes as Kind } from '@pelmora/device-vocabulary';
import {
  colorsOfCode,
  copyAIVisionSettings,
  cssColor,
  describeSighting,
  drawSightings,
  type Sighting,
  sightingsOf,
  thingNames,
} from '@pelmora/robot-config/AIVisionUtility';
import { projectManager } from '../FileSys/ProjectManager';
import { i18n } from '../i18n';
import { currentLine } from '../lines';
import { getLogger } from '../logger';

const log = getLogger('AIVisionObjectRender');

/**
 * The place of a name in this list is the id under which the camera reports that thing. On a line
 * without a built-in camera the list is empty.
 */
const things = currentLine.builtInCamera?.things ?? [];

/**
 * Waits until the picture is decoded, so that it can be drawn at once. Rejects when it cannot be
 * loaded or decoded.
 */
export async function loadImage(name: string): Promise<HTMLImageElement> {
  const picture = Object.assign(new Image(), { src: `static/img/ai/${name}.svg` });
  await picture.decode();
  return picture;
}

/**
 * Keeps the pictures, the taught colours and codes, and the latest objects. A change to one of
 * them draws the whole frame anew; there is no timer, so nothing moves between such calls.
 */
export class AIVisionObjectRender {
  private readonly context: CanvasRenderingContext2D;
  /**
   * The key may be undefined because `things[id]` is so for an id outside the list. The lookup
   * then finds no picture, and nothing is drawn for it.
   */
  private readonly pictures = new Map<string | undefined, HTMLImageElement>();
  private taught = copyAIVisionSettings(undefined);
  private objects: DetectedObject[] = [];

  /** `onLabel` hears in words what each frame shows. */
  constructor(
    canvas: HTMLCanvasElement,
    private readonly onLabel: (label: string) => void,
  ) {
    this.context = canvas.getContext('2d')!;
    // Pictures arrive in no fixed order, and each one that does draws the frame again. `set`
    // returns the map, which is truthy, so `renderFrame` follows. A failed picture is logged and
    // stays away.
    for (const name of [...things, 'tag', 'background'])
      loadImage(name).then(
        (picture) => this.pictures.set(name, picture) && this.renderFrame(),
        (error: unknown) => log.info('no picture', name, error),
      );
  }

  updateConfigurations(): void {
    this.taught = copyAIVisionSettings(projectManager.currentProject?.aiVisionSettings);
    this.renderFrame();
  }

  setDetectedObjects(objects: DetectedObject[]): void {
    this.objects = objects;
    this.renderFrame();
  }

  private renderClear(): void {
    const { context } = this;
    const { width, height } = context.canvas;
    const background = this.pictures.get('background');
    // The plain floor wipes the previous frame even while the background is not loaded.
    context.fillStyle = 'rgb(196 199 199)';
    context.fillRect(0, 0, width, height);
    if (background) context.drawImage(background, 0, 0, width, height);
  }

  renderFrame(): void {
    const sightings = sightingsOf(this.objects, { ...this.taught, classNames: thingNames() });
    this.renderClear();
    // Shapes first, then `drawSightings` on top of them. Without sightings the joined text is
    // empty, and the label says that nothing is seen.
    for (const sighting of sightings) this.renderObject(sighting);
    drawSightings(this.context, sightings, 13);
    this.onLabel(sightings.map(describeSighting).join('; ') || i18n.t('vision.nothingSeen'));
  }

  /** A tag or a thing as its picture; a colour as a patch, and a code as stripes. */
  private renderObject({ type, id, originX, originY, width, height, color }: Sighting): void {
    const { context, taught } = this;
    // One scale serves both directions, taken from the widths. On a canvas twice as wide as the
    // camera's field, a sighting at 10, 20 of size 30 by 40 lands at 20, 40 with 60 by 80.
    const scale = context.canvas.width / CAMERA_FIELD.width;
    const [x, y, across, down] = [originX * scale, originY * scale, width * scale, height * scale];
    if (type === Kind.OPTRIX_DETECT_TYPE_TAG || type === Kind.OPTRIX_DETECT_TYPE_OBJECT) {
      const picture = this.pictures.get(type === Kind.OPTRIX_DETECT_TYPE_TAG ? 'tag' : things[id]);
      if (picture) context.drawImage(picture, x, y, across, down);
      return;
    }
    // Ids are compared as numbers. A colour, or a code that is no longer among the taught ones, is
    // painted in the sighting's own colour.
    const code = type === Kind.OPTRIX_DETECT_TYPE_CODE && taught.codes.find((each) => Number(each.id) === id);
    const stripes = code ? colorsOfCode(code, taught.colors).map(cssColor) : [color];
    for (const [place, stripe] of stripes.entries()) {
      context.fillStyle = stripe;
      // Three stripes in a patch 60 wide at x = 20 begin at 20, 40 and 60, each 20 wide.
      context.fillRect(x + (place * across) / stripes.length, y, across / stripes.length, down);
    }
  }
}

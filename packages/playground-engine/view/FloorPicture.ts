/*
 * Paints a scene's floor on off-screen canvases and offers the result as one canvas. The floor
 * colour, paints, picture and shadows share one layer, while ink has its own, so new ink needs no
 * repaint and a repaint loses no ink. Both layers are then laid into the visible sheet, in full
 * after a repaint but only in the changed rows after new ink. Nothing is painted before the first
 * setup.
 */
import { type Area, floorDots, type InkRows, type Paint, type Scene, type Setup } from '../scene';

function sheet(): CanvasRenderingContext2D {
  const canvas = Object.assign(document.createElement('canvas'), { width: floorDots, height: floorDots });
  return canvas.getContext('2d', { willReadFrequently: true }) as CanvasRenderingContext2D;
}

const font = 'Nunito, system-ui, sans-serif';

/** The floor as it is seen: its paints, the user's picture, the ink, and the shadows of what stands fast. */
export class FloorPicture {
  private readonly under = sheet();
  private readonly ink = sheet();
  private readonly whole = sheet();
  private picture: CanvasRenderingContext2D | undefined;
  private setup: Setup | undefined;
  readonly canvas = this.whole.canvas;

  constructor(
    private readonly scene: Scene,
    private readonly translate: (key: string) => string,
  ) {}

  setUp(setup: Setup): void {
    this.setup = setup;
    this.ink.clearRect(0, 0, floorDots, floorDots);
    this.repaint();
  }

  /** Fits the picture onto the floor, and answers its dots for the robot's eyes. */
  setPicture(image: HTMLImageElement | null): Uint8ClampedArray | null {
    this.picture = image ? sheet() : undefined;
    if (image) {
      // The longer side fills the floor and the shorter one is centred: an 800 by 400 image takes
      // the full width and half the height, with a clear quarter above and below.
      const scale = floorDots / Math.max(image.width, image.height);
      const [width, height] = [image.width * scale, image.height * scale];
      this.picture?.drawImage(image, (floorDots - width) / 2, (floorDots - height) / 2, width, height);
    }
    this.repaint();
    return this.picture?.getImageData(0, 0, floorDots, floorDots).data ?? null;
  }

  /** Answers the rows as they are seen now. */
  addInk({ firstRow, dots }: InkRows): ImageData {
    // The height follows from the number of dots, so they must make up whole rows. They replace
    // the old ink there, transparency included, instead of blending with it.
    const rows = new ImageData(dots, floorDots);
    this.ink.putImageData(rows, 0, firstRow);
    this.compose(firstRow, rows.height);
    return this.whole.getImageData(0, firstRow, floorDots, rows.height);
  }

  private compose(top: number, height: number): void {
    for (const { canvas } of [this.under, this.ink]) {
      this.whole.drawImage(canvas, 0, top, floorDots, height, 0, top, floorDots, height);
    }
  }

  repaint(): void {
    const { under, scene, setup } = this;
    if (!setup) return;
    const scale = floorDots / scene.size;
    // From here on the unit is the millimetre, and north is at negative y.
    under.setTransform(scale, 0, 0, scale, floorDots / 2, floorDots / 2);
    this.fillArea({ x: 0, y: 0, width: scene.size, depth: scene.size }, scene.floor);
    for (const paint of setup.paints) this.paint(paint);
    if (this.picture && setup.showsPicture) {
      under.drawImage(this.picture.canvas, -scene.size / 2, -scene.size / 2, scene.size, scene.size);
    }
    if (scene.picture !== true) this.castShadows(setup);
    this.compose(0, floorDots);
  }

  /**
   * Only adds to the current path: the caller begins and fills it. A positive shift moves the
   * shape east and south.
   */
  private trace(area: Area, shift = 0): void {
    const [x, y] = [area.x + shift, -area.y + shift];
    if ('radius' in area) {
      this.under.moveTo(x + area.radius, y);
      this.under.arc(x, y, area.radius, 0, Math.PI * 2);
    } else this.under.rect(x - area.width / 2, y - area.depth / 2, area.width, area.depth);
  }

  private fillArea(area: Area, color: string): void {
    this.under.beginPath();
    this.trace(area);
    this.under.fillStyle = color;
    this.under.fill();
  }

  /**
   * Three shifted copies smear each shadow: a height of 100 gives shifts of 8, 16 and 24. One fill
   * for the whole path keeps overlaps from growing darker.
   */
  private castShadows({ things }: Setup): void {
    const { under } = this;
    under.beginPath();
    for (const thing of things.filter(({ mass }) => !mass)) {
      for (const share of [0.08, 0.16, 0.24]) this.trace(thing, thing.height * share);
    }
    under.fillStyle = 'rgb(20 32 54 / 13%)';
    under.fill();
  }

  private write(text: string, x: number, y: number, size: number, color: string): void {
    Object.assign(this.under, {
      font: `800 ${size}px ${font}`,
      fillStyle: color,
      textAlign: 'center',
      textBaseline: 'middle',
    });
    this.under.fillText(text, x, -y);
  }

  private paint(paint: Paint): void {
    if (paint.paint === 'area') this.fillArea(paint, paint.color);
    else if (paint.paint === 'words') {
      this.write(this.translate(paint.textKey), paint.x, paint.y, paint.size, paint.color);
    } else {
      const { size } = this.scene;
      const thickness = size / 330;
      // Lines on the floor's edges are left out. With a size of 1000 and a spacing of 100 they run
      // from -400 to 400, and numbers stand at every second one: -400, -200, 0, 200 and 400. The
      // spacing must be above zero, or the loop would not end.
      for (let at = paint.spacing - size / 2; at < size / 2; at += paint.spacing) {
        this.fillArea({ x: at, y: 0, width: thickness, depth: size }, paint.color);
        this.fillArea({ x: 0, y: at, width: size, depth: thickness }, paint.color);
        if (!paint.isNumbered || at % (paint.spacing * 2) !== 0) continue;
        this.write(String(at), at, 95 - size / 2, size / 28, '#66768f');
        this.write(String(at), 95 - size / 2, at, size / 28, '#66768f');
      }
    }
  }
}

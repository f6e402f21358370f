/** Makes of any photo or drawing a PNG file that fits a robot's screen and a slot. */
import { bufferStartsWith } from '../helpers';
import { posterize, reduceToPalette } from './colors';
import { MediaRefusedError, type MediaSource, readSource } from './refusal';

/** The largest stored picture, in bytes. */
export const MAX_IMAGE_SIZE = 128_000;

const PNG_SIGNATURE = [0x89, 0x50, 0x4e, 0x47, 0x0d, 0x0a, 0x1a, 0x0a];
const JPEG_SIGNATURE = [0xff, 0xd8, 0xff];
const letters = (text: string) => new TextEncoder().encode(text);

export interface ScreenShape {
  width: number;
  height: number;
  /** A round screen is filled, with the picture's middle on black. On any other the whole picture is shown as it is. */
  isRound?: boolean;
}

export const validateImageData = (data: Uint8Array): boolean =>
  bufferStartsWith(data, PNG_SIGNATURE) || bufferStartsWith(data, JPEG_SIGNATURE);

export async function imagePathToArrayBuffer(source: MediaSource): Promise<Uint8Array<ArrayBuffer>> {
  const bytes = await readSource(source);
  if (bufferStartsWith(bytes, letters('RIFF')) && bufferStartsWith(bytes, letters('WEBP'), 8))
    throw new MediaRefusedError('Image is WEBP', 'media.noPicture');
  if (!validateImageData(bytes)) throw new MediaRefusedError('neither PNG nor JPEG', 'media.noPicture');
  return bytes;
}

/** The browser decodes it beside the page, and turns a photo as it was held. */
const createImageFromBlob = (blob: Blob): Promise<ImageBitmap> =>
  createImageBitmap(blob).catch(() => {
    throw new MediaRefusedError('Failed to load image', 'media.noPicture');
  });

export function draw(
  picture: ImageBitmap,
  { width, height, isRound }: ScreenShape,
): CanvasRenderingContext2D {
  const scales = [width / picture.width, height / picture.height];
  const scale = isRound ? Math.max(...scales) : Math.min(1, ...scales);
  const [across = 1, down = 1] = [picture.width, picture.height].map((side) =>
    Math.max(1, Math.round(side * scale)),
  );
  const canvas = Object.assign(
    document.createElement('canvas'),
    isRound ? { width, height } : { width: across, height: down },
  );
  const surface = canvas.getContext('2d', { willReadFrequently: true });
  if (!surface) throw new Error('the browser has no drawing surface');
  if (isRound) surface.fillRect(0, 0, width, height);
  surface.imageSmoothingQuality = 'high';
  surface.drawImage(picture, (canvas.width - across) / 2, (canvas.height - down) / 2, across, down);
  return surface;
}

/** From the best picture to the smallest file. Each works on what the one before has left. */
const reductions: ((raster: Uint8ClampedArray) => unknown)[] = [
  () => {},
  reduceToPalette,
  (raster) => posterize(raster, 32),
  (raster) => posterize(raster, 64),
];

async function compressImage(picture: ImageBitmap, screen: ScreenShape): Promise<Uint8Array> {
  const surface = draw(picture, screen);
  const { canvas } = surface;
  for (const reduce of reductions) {
    const raster = surface.getImageData(0, 0, canvas.width, canvas.height);
    await reduce(raster.data);
    surface.putImageData(raster, 0, 0);
    const file = await new Promise<Blob | null>((resolve) => canvas.toBlob(resolve, 'image/png'));
    if (file && file.size <= MAX_IMAGE_SIZE) return new Uint8Array(await file.arrayBuffer());
  }
  throw new MediaRefusedError('too large after every reduction', 'media.tooDetailed');
}

export async function preparePicture(source: MediaSource, screen: ScreenShape): Promise<Uint8Array> {
  const picture = await createImageFromBlob(new Blob([await imagePathToArrayBuffer(source)]));
  try {
    return await compressImage(picture, screen);
  } finally {
    picture.close();
  }
}

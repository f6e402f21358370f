/** Turns the picture buffers of a robot into PNG data addresses, which the page can show. */

function asPng(
  { width, height }: { width: number; height: number },
  draw: (context: CanvasRenderingContext2D) => void,
) {
  const canvas = Object.assign(document.createElement('canvas'), { width, height });
  draw(canvas.getContext('2d')!);
  return canvas.toDataURL('image/png');
}

export const drawAndConvertImage = async (image: ImageData): Promise<string> =>
  asPng(image, (context) => context.putImageData(image, 0, 0));

/** Fails when the bytes are no picture. @public */
export async function convertImageDataJPEG(data: Uint8Array<ArrayBuffer> | ArrayBuffer): Promise<string> {
  const picture = await createImageBitmap(new Blob([data], { type: 'image/jpeg' }));
  try {
    return asPng(picture, (context) => context.drawImage(picture, 0, 0));
  } finally {
    picture.close();
  }
}

/** One grey level for each pixel, row after row. Fails when there are too few. @public */
export async function convertImageDataMono(
  data: Uint8Array<ArrayBuffer> | ArrayBuffer,
  width: number,
  height: number,
): Promise<string> {
  const greys = new Uint8Array(data);
  if (greys.length < width * height)
    throw new RangeError(`${greys.length} bytes are no picture of ${width} by ${height}`);
  const image = new ImageData(width, height);
  image.data.fill(255);
  for (let at = 0; at < width * height; at++) image.data.fill(greys[at]!, at * 4, at * 4 + 3);
  return drawAndConvertImage(image);
}

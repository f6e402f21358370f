/** Makes stored pictures and sounds ready for a stage. Whatever is missing ends in a line of the log and a usable result. */
import { log } from '../util/log';
import type { Asset, AssetStorage, Costume, Point, SkinMaker, Sound } from './assets';

interface Services {
  storage?: AssetStorage;
  renderer?: SkinMaker;
}

const fileName = ({ assetId, dataFormat }: Partial<Asset>): string => `${assetId}.${dataFormat}`;

function wear(costume: Costume, renderer: SkinMaker, skinId: number, centre?: Point): Costume {
  Object.assign(costume, { skinId, size: renderer.getSkinSize(skinId) });
  if (!centre) [costume.rotationCenterX, costume.rotationCenterY] = renderer.getSkinRotationCenter(skinId);
  return costume;
}

export async function loadVector_(
  costume: Costume,
  { renderer }: Required<Pick<Services, 'renderer'>>,
  centre?: Point,
  version?: number,
): Promise<Costume> {
  const asset = costume.asset as Asset;
  const stored = asset.decodeText();
  const text = version === 2 ? renderer.fixVersion2SVG(stored) : stored;
  if (text !== stored) {
    asset.encodeTextData(text, 'svg');
    costume.assetId = asset.assetId;
    costume.md5 = fileName(costume);
  }
  const skinId = renderer.createSVGSkin(text, centre);
  if (!centre) costume.bitmapResolution = 1;
  return wear(costume, renderer, skinId, centre);
}

async function loadBitmap_(
  costume: Costume,
  { renderer }: Required<Pick<Services, 'renderer'>>,
  centre?: Point,
): Promise<Costume> {
  const skinId = await renderer.createBitmapSkin(
    costume.asset as Asset,
    costume.bitmapResolution ?? 1,
    centre,
  );
  return wear(costume, renderer, skinId, centre);
}

/** Puts the default picture in the costume's place. What it was is kept, so that saving loses nothing. */
export async function handleCostumeLoadError(
  costume: Costume,
  { storage, renderer }: Required<Services>,
): Promise<Costume> {
  const { asset, assetId, dataFormat, rotationCenterX, rotationCenterY, bitmapResolution } = costume;
  const before = { asset, assetId, dataFormat, rotationCenterX, rotationCenterY, bitmapResolution };
  const isVector = dataFormat === storage.AssetType.ImageVector.runtimeFormat;
  costume.assetId = storage.defaultAssetId[isVector ? 'ImageVector' : 'ImageBitmap'];
  costume.asset = storage.get(costume.assetId);
  costume.md5 = fileName({ assetId: costume.assetId, dataFormat: costume.asset.dataFormat });
  await (isVector ? loadVector_ : loadBitmap_)(costume, { renderer });
  return Object.assign(costume, { broken: { ...before, md5: fileName(before) } });
}

/** Fails only when the default picture cannot be loaded either. */
export async function loadCostumeFromAsset(
  costume: Costume,
  { storage, renderer }: Services,
  version?: number,
): Promise<Costume> {
  costume.assetId = costume.asset?.assetId ?? costume.assetId;
  if (!renderer || !storage) {
    log.warn(`No rendering module present; cannot load costume: ${costume.name}`);
    return costume;
  }
  const { rotationCenterX: x = Number.NaN, rotationCenterY: y = Number.NaN } = costume;
  const centre: Point | undefined = Number.isNaN(x + y) ? undefined : [x, y];
  const format = costume.asset?.assetType.runtimeFormat ?? costume.dataFormat;
  const isVector = format === storage.AssetType.ImageVector.runtimeFormat;
  try {
    return await (isVector
      ? loadVector_(costume, { renderer }, centre, version)
      : loadBitmap_(costume, { renderer }, centre));
  } catch (error) {
    log.warn(`Error loading ${isVector ? 'vector' : 'bitmap'} image: ${error}`);
    return handleCostumeLoadError(costume, { storage, renderer });
  }
}

/** Milliseconds for which canvases that were given back are kept. */
const KEPT_FOR = 1000;
let spare: HTMLCanvasElement[] = [];
let isClearingDue = false;

/** Many pictures are loaded one after the other, and canvases are costly to make. */
export const canvasPool = {
  create: (): HTMLCanvasElement => spare.pop() ?? document.createElement('canvas'),

  release(canvas: HTMLCanvasElement): void {
    spare.push(canvas);
    canvasPool.clear();
  },

  clear(): void {
    if (isClearingDue) return;
    isClearingDue = true;
    setTimeout(() => {
      spare = [];
      isClearingDue = false;
    }, KEPT_FOR);
  },
};

/** The files of a zipped project by their paths. */
export type Archive = Readonly<Record<string, Uint8Array>>;

/** Reads a sound's file, which lies at the top of the archive or one folder down, into the storage. */
export async function deserializeSound(
  sound: Sound,
  { storage }: Services,
  archive?: Archive,
  name = sound.md5,
): Promise<void> {
  if (!storage) return log.warn(`No storage module present; cannot load sound asset: ${name}`);
  if (!archive) return;
  const files = Object.entries(archive);
  const [, bytes] =
    files.find(([path]) => path === name) ??
    files.find(([path]) => path.replace(/^[^/]+\//, '') === name) ??
    [];
  if (!bytes) return log.error(`Could not find sound file associated with the ${sound.name} sound.`);
  const asset = storage.createAsset(
    storage.AssetType.Sound,
    sound.dataFormat?.toLowerCase() === 'mp3' ? 'mp3' : 'wav',
    bytes,
  );
  Object.assign(sound, { asset, assetId: asset.assetId, md5: fileName(asset) });
}

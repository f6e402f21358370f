/** The pictures and sounds of sprites, and what a host attaches to the runtime to keep and show them. */

export interface AssetType {
  runtimeFormat: string;
}

export interface Asset {
  assetId: string;
  assetType: AssetType;
  dataFormat: string;
  decodeText(): string;
  /** Gives the asset a new id with its new text. */
  encodeTextData(text: string, dataFormat: string): void;
}

export interface AssetStorage {
  AssetType: Record<'ImageVector' | 'ImageBitmap' | 'Sound', AssetType>;
  defaultAssetId: Record<'ImageVector' | 'ImageBitmap', string>;
  get(assetId: string): Asset;
  /** The id is made from the bytes. */
  createAsset(type: AssetType, dataFormat: string, bytes: Uint8Array): Asset;
}

export type Point = [x: number, y: number];

/** As much of a renderer as loading a costume needs. */
export interface SkinMaker {
  createSVGSkin(text: string, rotationCenter?: Point): number;
  createBitmapSkin(asset: Asset, resolution: number, rotationCenter?: Point): Promise<number>;
  getSkinSize(skinId: number): Point;
  getSkinRotationCenter(skinId: number): Point;
  /** Mends the picture of a project of format version 2. */
  fixVersion2SVG(text: string): string;
}

interface Stored {
  name: string;
  asset?: Asset;
  assetId?: string;
  /** The asset's id, a point, and its format. */
  md5?: string;
  dataFormat?: string;
}

export interface Costume extends Stored {
  rotationCenterX?: number;
  rotationCenterY?: number;
  bitmapResolution?: number;
  skinId?: number;
  size?: Point;
  /** What the costume was before the default picture took its place. */
  broken?: Omit<Costume, 'name' | 'skinId' | 'size' | 'broken'>;
}

export interface Sound extends Stored {
  soundId?: string;
}

/** Plays the sounds of one sprite. */
export interface SoundBank {
  /** Settles when the sound is over. */
  playSound(target: object, soundId: string): Promise<void>;
  stop(target: object, soundId: string): void;
  stopAllSounds(target: object): void;
  setEffects(target: object): void;
}

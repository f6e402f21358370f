/**
 * A package's "manifest.json" names its images in groups, each image as `{ "version": "1.2.0.0", "file": "name" }`:
 * `brain` has `golden`, `firmware` and `assets`; `ctrl` has `cdc` and `radio`, for the handheld controller.
 */
import { FirmwarePackageError, OrvaneVersion } from '@pelmora/device-vocabulary';
import type { FirmwareSource } from './FirmwareSource';

export interface FirmwareImage {
  version: OrvaneVersion;
  bin: Uint8Array;
}

const member = (record: unknown, key: string): unknown =>
  typeof record === 'object' && record !== null ? (record as Record<string, unknown>)[key] : undefined;

function readManifest(source: FirmwareSource): unknown {
  try {
    return JSON.parse(new TextDecoder().decode(source.getFile('manifest.json')?.data));
  } catch {
    throw new FirmwarePackageError('the package has no manifest');
  }
}

/** Undefined when the manifest names no such image. Fails when it names one that is missing from the package. */
export function optionalImage(
  source: FirmwareSource,
  group: string,
  part: string,
): FirmwareImage | undefined {
  const entry = member(member(readManifest(source), group), part);
  if (entry === undefined) return undefined;
  const [version, file] = [member(entry, 'version'), member(entry, 'file')];
  const bin = typeof file === 'string' && source.getFile(file)?.data;
  if (!bin || typeof version !== 'string')
    throw new FirmwarePackageError(`the package lacks ${group}.${part}`);
  return { version: OrvaneVersion.fromString(version), bin };
}

export function requiredImage(source: FirmwareSource, group: string, part: string): FirmwareImage {
  const image = optionalImage(source, group, part);
  if (!image) throw new FirmwarePackageError(`the manifest names no ${group}.${part}`);
  return image;
}

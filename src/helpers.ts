/** Small operations that many parts of the program share. */
import { getLogger } from './logger';
import { isSupportedBrowser, PlatformIsIOS } from './platformInfo';
import { settings } from './settings';
import { generateUUID } from './utils/uuid';

const log = getLogger('helpers');

/** The firmware channel that the small robots are updated from: released versions. */
export const firmwareChannel = 0;

export { waitms } from '@pelmora/basics';

const openable = ['http:', 'https:', 'mailto:'];

/**
 * The address if a link may open it, else nothing: links also come from downloaded texts and from other windows. Without its
 * host it would lead to this program again.
 */
export function safeLink(address: string): string | undefined {
  try {
    const url = new URL(address);
    return openable.includes(url.protocol) ? url.href : undefined;
  } catch {
    return undefined;
  }
}

/** What is there to open an address is not drawn without one: most deployments have set only some of the services. */
export const leadsNowhere = (address: string | undefined): boolean =>
  address !== undefined && !safeLink(address);

interface IOSHandlers {
  webkit?: { messageHandlers?: Record<string, { postMessage(message: unknown): void } | undefined> };
}

/** Opens a web or mail address in a new window, in the iOS app through the host. Other kinds of address are dropped. */
export function openLink(address: string): Promise<void> {
  const link = safeLink(address);
  if (!link) {
    log.warn('this address is not opened:', address);
    return Promise.resolve();
  }
  log.info('Opening url:', link);
  if (!PlatformIsIOS) {
    window.open(link, '_blank', 'noopener');
    return Promise.resolve();
  }
  try {
    (globalThis as IOSHandlers).webkit?.messageHandlers?.openLink?.postMessage({
      promiseID: generateUUID(),
      link,
    });
  } catch (error) {
    window.alert(String(error));
  }
  return Promise.resolve();
}

/** The web service interface: the classroom server's own when the page comes from one, else the deployment's. @public */
export function getAPIHost(
  hostname = globalThis.location?.hostname ?? '',
  supported = isSupportedBrowser,
): string {
  if (supported && settings.classroomServerSuffixes.some((suffix) => hostname.endsWith(suffix))) {
    log.info('the page runs on a classroom server');
    return `https://api.${hostname.split('.').slice(-2).join('.')}`;
  }
  return settings.apiHost;
}

/** The help site's address: for the help panel's frame, or for a browser window. */
export const get_API_URL = (_forFrame: boolean): string => settings.helpSite;

export function ensureArrayBuffer(data: unknown): ArrayBuffer {
  if (data instanceof ArrayBuffer) return data;
  if (ArrayBuffer.isView(data)) {
    return new Uint8Array(data.buffer, data.byteOffset, data.byteLength).slice().buffer as ArrayBuffer;
  }
  if (data && typeof (data as ArrayLike<number>).length === 'number') {
    return Uint8Array.from(data as ArrayLike<number>).buffer as ArrayBuffer;
  }
  throw new Error('Unable to convert data to ArrayBuffer');
}

/** One character for each byte, in slices that an argument list can take. */
export function arrayBufferToString(buffer: ArrayBuffer): string {
  const bytes = new Uint8Array(buffer);
  let text = '';
  for (let start = 0; start < bytes.length; start += 0x8000) {
    text += String.fromCharCode(...bytes.subarray(start, start + 0x8000));
  }
  return text;
}

export const fromBase64 = (text: string) =>
  Uint8Array.from(atob(text), (character) => character.charCodeAt(0));

export const bytesToBase64 = (bytes: ArrayBuffer | ArrayLike<number>): string =>
  btoa(arrayBufferToString(ensureArrayBuffer(bytes)));

/** Text as the host apps take it over: its UTF-8 bytes in base64. */
export const utf16ToBase64 = (text: string): string => bytesToBase64(new TextEncoder().encode(text));

/** A file's content as an address of its own. */
export const asDataUrl = (file: Blob): Promise<string> =>
  new Promise((resolve, reject) => {
    const reader = new FileReader();
    reader.onload = () => resolve(String(reader.result));
    reader.onerror = () => reject(reader.error);
    reader.readAsDataURL(file);
  });

export const convertUint8ArrayToHexString = (bytes: Uint8Array): string =>
  Array.from(bytes, (byte) => byte.toString(16).padStart(2, '0')).join(' ');
/** @public */
export const convertBufferToHexString = (buffer: ArrayBuffer): string =>
  convertUint8ArrayToHexString(new Uint8Array(buffer));

export function bufferStartsWith(
  buffer: ArrayBuffer | Uint8Array,
  header: Iterable<number>,
  at = 0,
): boolean {
  const bytes = buffer instanceof Uint8Array ? buffer : new Uint8Array(buffer);
  return [...header].every((byte, index) => bytes[at + index] === byte);
}

/** @public */
export const safeStructuredClone = <T>(data: T): T =>
  typeof structuredClone === 'function' ? structuredClone(data) : (JSON.parse(JSON.stringify(data)) as T);

/** Only an address ends at "?" or "#". In the path of a file they are letters like any other. */
const lastElement = (path: string) =>
  (/^[a-z][\w+.-]+:\/\//i.test(path) ? path.replace(/[?#].*/s, '') : path).split(/[\\/]/).pop() ?? '';

export function getExtensionFromURI(path: string): string {
  const name = lastElement(path);
  return name.includes('.') ? (name.split('.').pop() ?? '') : '';
}

export function getNameFromURI(path: string, extension?: string): string {
  const name = lastElement(path);
  return extension && name.endsWith(`.${extension}`) ? name.slice(0, -extension.length - 1) : name;
}

/** What the two drop-down helpers need of a block and its field. */
interface FieldHolder {
  getFieldValue(name: string): string | null;
}
interface RedrawableField {
  forceRerender?(): void;
  getOptions?(useCache?: boolean): unknown;
}

/** Whether a device field really gets another device: only then do the fields that depend on it need new options. */
export function didDeviceValueChange(
  block: FieldHolder,
  fieldName: string,
  newValue: string | null,
): boolean {
  const current = block.getFieldValue(fieldName);
  return Boolean(current) && Boolean(newValue) && current !== newValue;
}

/** Lets the field make its options anew and show the label of its value again. */
export function forceUpdateDropdownDisplay(field: RedrawableField | null | undefined): void {
  field?.getOptions?.(false);
  field?.forceRerender?.();
}

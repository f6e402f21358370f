/** What this browser can do: WebAssembly, hardware graphics, Python in the page. */
import { getLogger } from './logger';
import { browserName, isSafari, OSisAndroid, OSisiOS, safariVersion } from './platformInfo';

/** @public */
export enum WEBGL_SUPPORT_OPTIONS {
  supported = 0,
  unsupported = 1,
  disabled = 2,
  unknown = 3,
}

const log = getLogger('browserCheck');

/** The smallest module there is: its magic number and version 1. */
const emptyModule = Uint8Array.of(0x00, 0x61, 0x73, 0x6d, 0x01, 0x00, 0x00, 0x00);

const testWasm = (): boolean => {
  try {
    return new WebAssembly.Instance(new WebAssembly.Module(emptyModule)) instanceof WebAssembly.Instance;
  } catch {
    return false;
  }
};
let isWasmSupported: boolean | undefined;
export const wasmSupported = (): boolean => (isWasmSupported ??= testWasm());

export function getWebGLInfo(): string | null {
  if (typeof WebGL2RenderingContext === 'undefined') return null;
  try {
    const canvas = document.createElement('canvas');
    const context = (canvas.getContext('webgl') ??
      canvas.getContext('experimental-webgl')) as WebGLRenderingContext | null;
    const info = context?.getExtension('WEBGL_debug_renderer_info');
    if (context && info) {
      const vendor = context.getParameter(info.UNMASKED_VENDOR_WEBGL);
      const renderer = context.getParameter(info.UNMASKED_RENDERER_WEBGL);
      return `vendor: ${vendor}\n\nrenderer: ${renderer}`;
    }
  } catch (error) {
    log.debug('getWebGLInfo', error);
  }
  return 'Unable to get WebGL2 info even with support.';
}

/** What Chrome and Edge name their renderer when hardware acceleration is switched off. */
const softwareRenderer = '(SwiftShader Device (Subzero) (0x0000C0DE)';

export function checkHardwareAcceleration(): 'on' | 'off' | 'unknown' {
  const info = getWebGLInfo();
  if (info === null || (browserName !== 'Edge' && browserName !== 'Chrome')) return 'unknown';
  return info.includes(softwareRenderer) ? 'off' : 'on';
}

/** The first Safari whose WebAssembly can carry the Python interpreter is 13.1. */
export function safariRunsPython(version: string): boolean {
  const [major = 0, minor = 0] = version.split('.').map((part) => Number.parseInt(part, 10) || 0);
  return major > 13 || (major === 13 && minor >= 1);
}

export function checkPythonSupport(): boolean {
  if (!wasmSupported() || OSisiOS || OSisAndroid) return false;
  return !isSafari || safariRunsPython(String(safariVersion));
}

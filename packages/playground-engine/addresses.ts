/** Where the build puts the engine's four files. Each is bundled on its own, so naming them loads none of them. */
import loaderUrl from './loader?worker&url';
import type { EngineAddresses } from './protocol';
import dataUrl from './scenes/index?worker&url';
import frameworkUrl from './view/index?worker&url';
import codeUrl from './world/worker?worker&url';

export const withParameter = (address: string, parameter: string): string =>
  `${address}${address.includes('?') ? '&' : '?'}${parameter}`;

/** All scenes share one build; the address of the data names the scene. */
export const engineAddresses = (scene: string): EngineAddresses => ({
  loaderUrl,
  dataUrl: withParameter(dataUrl, `scene=${scene}`),
  codeUrl,
  frameworkUrl,
});

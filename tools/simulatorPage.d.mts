/*
 * Types the simulator page's plugin and the one keeping exports.
 */
import type { Plugin } from 'vite';

export const keepExports: Plugin;
export function simulatorPage(line: string): Plugin;

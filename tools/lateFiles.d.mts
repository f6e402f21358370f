/*
 * Gives TypeScript code the types of two Vite plugins and their marking helper.
 */
import type { Plugin } from 'vite';

export const lateFiles: Plugin;
export function markWhole(name: string, content: Uint8Array | string): Uint8Array | string;
export const markWholeFiles: Plugin;

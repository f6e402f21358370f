/*
 * Gives the plugins that edit the block library their Vite type for TypeScript importers.
 */
import type { Plugin } from 'vite';

export const compileLibraryAtOnce: Plugin;
export const openSoundLate: Plugin;
export const styleFieldsOnce: Plugin;

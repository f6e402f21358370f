/*
 * Lets TypeScript code import the plugin from narrowScripts.mjs as a Vite plugin.
 */
import type { Plugin } from 'vite';

export const narrowScripts: Plugin;

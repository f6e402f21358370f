/*
 * Lets TypeScript code import the plugin from lightCodeEditor.mjs as a Vite plugin.
 */
import type { Plugin } from 'vite';

export const lightCodeEditor: Plugin;

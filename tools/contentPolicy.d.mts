/*
 * Gives the content policy plugin its Vite type for TypeScript importers.
 */
import type { Plugin } from 'vite';

export const contentPolicy: Plugin;

/*
 * Gives TypeScript callers the type of the plugins for one line.
 */
import type { Plugin } from 'vite';

export function firstFiles(line: string): Plugin[];

/*
 * Types the Python file lookup and the plugin that serves them.
 */
import type { Plugin } from 'vite';

export function pythonFile(name: string): Buffer | string | undefined;
export function pythonFiles(line: string): Plugin;

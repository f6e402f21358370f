import type { Plugin } from 'vite';

export function pythonFiles(line: string): Plugin;

import type { Plugin } from 'vite';

export const lateFiles: Plugin;
export const markWholeFiles: Plugin;

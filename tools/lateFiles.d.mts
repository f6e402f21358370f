import type { Plugin } from 'vite';

export const lateFiles: Plugin;

import { type ReactNode, StrictMode } from 'react';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { appRoot } from './Vars';

const root = appRoot && createRoot(appRoot);

/** Puts a view into the page, in place of whatever stands there. */
export const drawRoot = (view: ReactNode): void =>
  flushSync(() => root?.render(<StrictMode>{view}</StrictMode>));

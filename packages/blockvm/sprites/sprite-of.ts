import type { Target } from '../engine/target';
import type { RenderedTarget } from './rendered-target';

/** The target as one with a place on a stage, if it has one. Asking does not load what sprites need. */
export const spriteOf = (target: Target | undefined): RenderedTarget | undefined =>
  target && 'sprite' in target ? (target as RenderedTarget) : undefined;

import type { ComponentType } from 'react';
import type { Load } from '../lines/types';
import { useLate } from '../useLate';

/** A part of the window that is fetched when it is first drawn, and leaves its place empty until then. It wants a `PanelGuard`. */
export const late =
  <Props extends object>(load: Load<ComponentType<Props>>): ComponentType<Props> =>
  (props) => {
    const Part = useLate(load);
    return Part && <Part {...props} />;
  };

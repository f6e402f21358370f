import type { ComponentType } from 'react';
import type { Load } from '../lines/types';
import { useLate } from '../useLate';

/** A part of the window that is fetched when it is first drawn. Until then its place is empty or says so. It wants a `PanelGuard`. */
export const late =
  <Props extends object>(load: Load<ComponentType<Props>>, Waiting?: ComponentType): ComponentType<Props> =>
  (props) => {
    const Part = useLate(load);
    return Part ? <Part {...props} /> : Waiting && <Waiting />;
  };

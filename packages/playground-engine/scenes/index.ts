/** The engine's data file. */
import type { Scene } from '../scene';
import * as classroom from './classroom';
import { Dustrun } from './dustrun';
import { tallyrunScenes } from './tallyrun';
import * as young from './young';

/**
 * Every export of classroom and young becomes a scene here, so those modules must export nothing
 * else. Names must differ.
 */
export const scenes: Record<string, Scene> = Object.fromEntries(
  [...Object.values(classroom), ...Object.values(young), Dustrun, ...tallyrunScenes].map((scene) => [
    scene.name,
    scene,
  ]),
);

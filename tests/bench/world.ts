/** What the bench needs of the playground's world. */
export { virtualDevices } from '@pelmora/robot-config';
export { scenes } from '../../packages/playground-engine/scenes';
export { loadPhysics } from '../../packages/playground-engine/world/physics';
export { World } from '../../packages/playground-engine/world/World';
export { getSceneRobot } from '../../src/Playgrounds/LumoraPlaygroundData';

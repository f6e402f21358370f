/*
 * Offers Kelda as one block set: how to register its blocks, how to make its palette, and which
 * named things a project holds.
 */
import { projectManager } from '../../../FileSys/ProjectManager';
import type { BlockSet, NamedThings } from '../../../lines/types';
import { cameraThings } from '../../ConfigData/cameraRows';
import { createKeldaBlocks } from './Kelda_Blocks';
import { createToolbox } from './Kelda_Toolbox';

/** A sound goes by its address, and several of one address by their order. */
function things(): NamedThings[] {
  const owner = projectManager.currentProject;
  const names = (owner?.keldaSounds ?? []).map(({ url, name }, place, sounds) => {
    const earlier = sounds.slice(0, place).filter((each) => each.url === url);
    // The key is the count of earlier sounds with the same address, then the address. Two sounds
    // at one address u become "0 u" and "1 u", so equal addresses still give different keys.
    return [`${earlier.length} ${url}`, name] as const;
  });
  // Without an open project only the camera things are returned.
  return [...cameraThings(), ...(owner ? [{ owner, field: 'SOUND', names }] : [])];
}

export const blockSet: BlockSet = { create: createKeldaBlocks, toolbox: createToolbox, things };

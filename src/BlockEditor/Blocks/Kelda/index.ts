import { projectManager } from '../../../FileSys/ProjectManager';
import type { BlockSet, NamedThings } from '../../../lines/types';
import { cameraThings } from '../../ConfigData/cameraRows';
import { createKeldaBlocks } from './Kelda_Blocks';
import { createToolbox } from './Kelda_Toolbox';

/** A sound goes by its address. */
function things(): NamedThings[] {
  const owner = projectManager.currentProject;
  const names = (owner?.keldaSounds ?? []).map(({ url, name }) => [url, name] as const);
  return [...cameraThings(), ...(owner ? [{ owner, field: 'SOUND', names }] : [])];
}

export const blockSet: BlockSet = { create: createKeldaBlocks, toolbox: createToolbox, things };

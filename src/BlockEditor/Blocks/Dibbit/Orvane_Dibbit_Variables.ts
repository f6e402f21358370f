/*
 * Points the variable hooks at the Dibbit's own variables prefix.
 */
import { variablesPrefixOf } from '../aliases';
import { setVariableHooks } from '../Common/variableHooks';

export const createOrvaneDibbitVariableBlocks = (): void => setVariableHooks(variablesPrefixOf('dibbit'));

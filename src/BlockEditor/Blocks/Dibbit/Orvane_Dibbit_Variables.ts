import { setVariableHooks } from '../Common/variableHooks';

export const variablesPrefix = 'dibbit_variables';

export const createOrvaneDibbitVariableBlocks = (): void => setVariableHooks(variablesPrefix);

/** Only the arm runs a program live, so only there can variables be watched. */
import { isForArm } from '../../../AppInfo';
import { BlockEditor } from '../../BlockEditorAccess';
import { lineTypeOf, variablesPrefixOf, watchedGetters } from '../aliases';
import { setVariableHooks } from '../Common/variableHooks';
import { defineAliases } from '../defineBlocks';

export const checkTargetIsWendal = isForArm;

const pointingHooks = [
  ['addSetBoolVariableTo', 'data_bool_variable'],
  ['addDataVariable', 'data_variable'],
] as const;

export function createTorraVariableBlocks(): void {
  // Must come before the loop, which wraps whatever function a slot holds by then.
  setVariableHooks(variablesPrefixOf('torra'));
  for (const [slot, getter] of pointingHooks) {
    const addBlock = BlockEditor.VariablesTyped[slot];
    BlockEditor.VariablesTyped[slot] = (xmlList, variable) => {
      // The alias is set just before the block is added: "torra_variables_variable" stands for
      // "data_variable_with_checkbox" on the arm, and for "data_variable" elsewhere.
      defineAliases({
        [lineTypeOf('torra', getter)]: (checkTargetIsWendal() && watchedGetters[getter]) || getter,
      });
      addBlock?.(xmlList, variable);
    };
  }
}

/*
 * Supplies the Python wording for the shared rows of self-made blocks, from the `def` line to the
 * arguments of a call, and registers them.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { myBlockRows } from '../myBlocks';
import { defineGenerators } from '../rows';
import { kept, readFrom } from './values';

const { Python } = BlockEditor;

export function defineCommonProceduresBlocksToPython(): void {
  const rows = myBlockRows({
    define(name, parameters, body, hat) {
      const names = parameters.map(({ identifier }) => identifier).join(', ');
      Python.addDefinition(hat.id, `def ${name}(${names}):${Python.switchComment(hat)}\n${body}`, { name });
    },
    // Arguments stand between commas, so kind `b` is read at the loosest binding; the other kinds
    // pass through `kept`.
    argument: (call, { id, kind }) =>
      kind === 'b' ? Python.valueToCode(call, id, Python.ORDER_NONE) : kept()(call, id, Python),
    reporter: readFrom,
    falsehood: 'False',
    endOfStatement: '',
  });
  defineGenerators(Python, rows);
}

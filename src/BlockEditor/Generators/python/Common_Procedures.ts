import { BlockEditor } from '../../BlockEditorAccess';
import { myBlockRows } from '../myBlocks';
import { defineGenerators } from '../rows';

const { Python } = BlockEditor;

export function defineCommonProceduresBlocksToPython(): void {
  const rows = myBlockRows({
    define(name, parameters, body, hat) {
      const names = parameters.map(({ identifier }) => identifier).join(', ');
      Python.addDefinition(hat.id, `def ${name}(${names}):${Python.switchComment(hat)}\n${body}`, { name });
    },
    falsehood: 'False',
    endOfStatement: '',
  });
  defineGenerators(Python, rows);
}

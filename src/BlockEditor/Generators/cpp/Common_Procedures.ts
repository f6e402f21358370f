/*
 * Turns My Blocks into C++ functions, and fits the arguments of each call to the types that the
 * function's header declares.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { argTypeToDataType, myBlockRows, type Parameter } from '../myBlocks';
import { defineGenerators } from '../rows';
import { argumentHolder, holdsText } from '../valueKinds';
import { readFrom, valueFor } from './values';

const { CPP } = BlockEditor;

/**
 * An argument that holds words is a `std::string` in the header. `argument` below looks up the
 * same holder, so that call and header agree.
 */
const typeOf = ({ prototype, id, kind }: Parameter) =>
  holdsText(CPP, prototype.workspace, argumentHolder(prototype, id))
    ? 'std::string'
    : argTypeToDataType(kind);

export function defineCommonProceduresBlocksToCPP(): void {
  const rows = myBlockRows({
    define(name, parameters, body, hat) {
      const header = `void ${name}(${parameters.map((each) => `${typeOf(each)} ${each.identifier}`).join(', ')})`;
      // Announced among the helpers, which stand first: My Blocks call each other in any order.
      CPP.addDefinition(`${hat.id} header`, `${header};`, { name, isHelper: true });
      // The body follows under its own key, apart from the header, so both stay in the program.
      CPP.addDefinition(hat.id, `${header} {${CPP.switchComment(hat)}\n${body}}`, { name });
    },
    argument: (call, { prototype, id, kind }) =>
      kind === 'b'
        ? CPP.valueToCode(call, id, CPP.ORDER_NONE)
        : valueFor(argumentHolder(prototype, id), call, id),
    reporter: readFrom,
    falsehood: 'false',
    endOfStatement: ';',
  });
  defineGenerators(CPP, rows);
}

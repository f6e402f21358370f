/** What a print block hands to a screen or a console. The block in its input DATA decides how. */
import { NEXT_ROW } from './common';
import { asText, roundToPlaces, withDecimals } from './cpp/values';
import { type Block, type GeneratorRow, input, isSet, type Slot, statement } from './rows';
import { holderReadBy, isSurelyWhole, kindOf } from './valueKinds';

/** The block in DATA. An empty input cannot be printed. A block that is switched off still can: its type is known. */
export function printedBlock(block: Block): Block {
  const printed = block.getInputTargetBlock('DATA');
  if (!printed) throw new Error('TEXT Field cannot be null');
  return printed.whatCounts() ?? printed;
}

/** "Number", "String", "Boolean" or "ColorName": the first type that the block in DATA declares. */
const printedType = (block: Block): string | undefined =>
  printedBlock(block).outputConnection?.getCheck()?.[0];

/** How Python prints each type; "{}" stands for the code. */
export type PythonForms = Partial<Record<string, string>>;

export const pythonForms: PythonForms = { String: '{}', Boolean: '"TRUE" if {} else "FALSE"' };
export const pythonColorForm: PythonForms = { ColorName: 'convert_color_to_string({})' };

/** The value in the form for its type. A type without a form cannot be printed there. */
export const pythonPrintedAs =
  (forms: PythonForms): Slot =>
  (block, _name, generator) => {
    const type = printedType(block) ?? '';
    const code = input('NONE', { Number: '0', Boolean: 'False' }[type] ?? '')(block, 'DATA', generator);
    const form = forms[type];
    if (!form || !code) throw new Error('value cannot be empty');
    return form.replace('{}', () => code);
  };

/** The arguments of a Python screen's `print`. The precision is the name of a variable, which gets declared. */
export const pythonPrinted =
  (precision: string, more: PythonForms = {}): Slot =>
  (block, name, generator) => {
    const number = `{}, precision=${generator.declareVariable({ name: precision })}`;
    return pythonPrintedAs({ ...pythonForms, Number: number, ...more })(block, name, generator);
  };

/** The block that prints on a Python screen and may end the row there. */
export const pythonPrintRow = (
  types: string | string[],
  screen: string,
  { forms = {}, comment = '{comment}' }: { forms?: PythonForms; comment?: string } = {},
): GeneratorRow => {
  const lines = [`${screen}.print({DATA})`, `${screen}.next_row()`].map((line) => line + comment);
  return statement(types, (_, block) => lines.slice(0, isSet(block, NEXT_ROW) ? 2 : 1).join('\n'), {
    DATA: pythonPrinted('screen_precision', forms),
  });
};

/** A format and its values, as `printf` and a C++ screen's `print` take them. `ending` goes at the end of the format. */
export const cppPrinted =
  (precision: string, ending = ''): Slot =>
  (block, _name, generator) => {
    const printed = printedBlock(block);
    const kind = kindOf(generator, printed);
    if (kind === 'text' && holderReadBy(printed)) {
      const places = generator.declareVariable({ name: precision, type: 'int' });
      return `"%s${ending}", ${withDecimals()}(${asText(block, 'DATA')}, ${places}).c_str()`;
    }
    if (kind !== 'number') {
      const isLetter = kind === 'letter';
      const code = isLetter ? input()(block, 'DATA', generator) : asText(block, 'DATA');
      return `"${isLetter ? '%c' : '%s'}${ending}", ${code}`;
    }
    const decimals = generator.declareVariable({ name: precision, type: 'int' });
    const code = input()(block, 'DATA', generator);
    const rounded = isSurelyWhole(printed)
      ? `static_cast<double>(${code})`
      : `${roundToPlaces()}(${code}, ${decimals})`;
    return `"%.*f${ending}", ${decimals}, ${rounded}`;
  };

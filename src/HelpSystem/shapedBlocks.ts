/** Blocks whose shape depends on the program, as help shows them on every line. */
import { commonTypeOf } from '../BlockEditor/Blocks/aliases';
import { i18n } from '../i18n';
import { type BlockSpec, block } from './programs';

export const aNumber = (NUM: number) => block('math_number', { NUM });
export const filledList = (type: string) =>
  block(type, {
    '@items': 3,
    VALUE0: aNumber(1),
    VALUE1: aNumber(2),
    VALUE2: aNumber(3),
  });
const row = (left: number, right: number) =>
  block('data_2darrayrow', { '@columns': 2, VALUE0: aNumber(left), VALUE1: aNumber(right) });
export const filledTable = (type: string) => block(type, { '@rows': 2, ROW0: row(0, 1), ROW1: row(1, 0) });

/** A My Block: what its definition and its calls have in common. */
const myBlock = (proccode: string, ids: string[] = [], names: string[] = []) => ({
  '@proccode': proccode,
  '@argumentids': JSON.stringify(ids),
  '@argumentnames': JSON.stringify(names),
});
const definition = (signature: ReturnType<typeof myBlock>, sockets: BlockSpec['args'] = {}) =>
  block('procedures_definition', { PROTOTYPE: block('procedures_prototype', { ...signature, ...sockets }) });

/** One without a gap, one that takes a number and one that takes an answer, in the language of the moment. */
export function myBlocks() {
  const { t } = i18n;
  const name = t('help_my_block');
  const plain = myBlock(name);
  const sized = myBlock(`${name} %n`, ['size'], [t('help_my_block_size')]);
  const size = block('argument_reporter_string_number', { VALUE: t('help_my_block_size') });
  const loud = myBlock(`${name} %b`, ['loud'], [t('help_my_block_loud')]);
  const isLoud = block('argument_reporter_boolean', { VALUE: t('help_my_block_loud') });
  const call = (signature: ReturnType<typeof myBlock>, sockets: BlockSpec['args'] = {}) =>
    block('procedures_call', { ...signature, ...sockets });

  return { plain, sized, size, loud, isLoud, definition, call };
}

/** The block alone, with what it needs beyond the palette's values. */
export function pictureOf(type: string): BlockSpec {
  const { plain, size, isLoud, call } = myBlocks();
  const shaped: Record<string, BlockSpec> = {
    procedures_definition: definition(plain),
    procedures_call: call(plain),
    argument_reporter_string_number: size,
    argument_reporter_boolean: isLoud,
    data_setlistto: filledList(type),
    data_set2darrayto: filledTable(type),
  };
  return shaped[commonTypeOf(type)] ?? block(type);
}

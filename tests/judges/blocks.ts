/** Writes programs of the common blocks as XML text, under Dibbit's names for them: those run everywhere. */
import { lineTypeOf } from '../../src/BlockEditor/Blocks/aliases';

/**
 * Turns `<` into `&#60;`. Line breaks are replaced too, since an XML parser would make spaces of
 * them in an attribute. The apostrophe stays as it is, so attributes must stand in double quotes.
 */
const escaped = (text: unknown) => String(text).replace(/[&<>"\n\r]/g, (sign) => `&#${sign.charCodeAt(0)};`);

/**
 * An empty `type` marks a plain variable. `size` is for lists: one number for the length, a second
 * for the width.
 */
export interface Variable {
  name: string;
  type: string;
  size?: [length: number, width?: number];
}

/** A block, without the tag that closes it. */
export class Xml {
  /**
   * Left open so that `stack` can put the following block inside it.
   */
  constructor(readonly opening: string) {}
}

/** A reporter that is switched off, over what was typed into its socket before it came. */
export class SwitchedOff {
  constructor(
    readonly reporter: Xml,
    readonly typed?: string | number,
  ) {}
}

/** What an input holds: something typed, a reporter, or a stack. Nothing leaves it empty. */
export type Content = string | number | Xml | SwitchedOff | Xml[] | undefined;

/**
 * Each next block nests in the one before, so all closing tags come at the end: two blocks give
 * A`<next>`B`</block></next></block>`. No blocks give an empty text.
 */
const stack = (blocks: Xml[]): string =>
  blocks.map(({ opening }) => opening).join('<next>') + blocks.map(() => '</block>').join('</next>');

/**
 * Apart from comments, the JavaScript type picks the shadow: 5 becomes a `math_number`, '5' a
 * `math_number_string`.
 */
function shadowXml(name: string, typed: string | number): string {
  const [type, field] = { COMMENT: ['comment_text', 'comment'] }[name] ?? [
    typeof typed === 'number' ? 'math_number' : 'math_number_string',
    'NUM',
  ];
  return `<shadow type="${type}"><field name="${field}">${escaped(typed)}</field></shadow>`;
}

function valueXml(name: string, content: string | number | Xml | SwitchedOff): string {
  if (content instanceof Xml) return stack([content]);
  if (!(content instanceof SwitchedOff)) return shadowXml(name, content);
  const { reporter, typed } = content;
  // Replaces the first match only, so the reporter itself is disabled while blocks within it carry
  // no mark of their own.
  const off = stack([reporter]).replace('<block', '<block disabled="true"');
  return (typed === undefined ? '' : shadowXml(name, typed)) + off;
}

/**
 * Only `undefined` leaves the input out. An empty string still gets its shadow, and an empty array
 * an empty statement.
 */
function inputXml(name: string, content: Content): string {
  if (content === undefined) return '';
  if (Array.isArray(content)) return `<statement name="${name}">${stack(content)}</statement>`;
  return `<value name="${name}">${valueXml(name, content)}</value>`;
}

/**
 * A variable's name serves as its id as well, which matches the id that `program` declares.
 */
const fieldXml = (name: string, value: string | Variable): string =>
  typeof value === 'string'
    ? `<field name="${name}">${escaped(value)}</field>`
    : `<field name="${name}" id="${escaped(value.name)}" variabletype="${value.type}">${escaped(value.name)}</field>`;

/**
 * Every attribute brings its own leading space, so the result goes straight behind the tag's name.
 * An undefined value would be written as the word "undefined", which is why callers leave such
 * keys out.
 */
const attributes = (values: Record<string, unknown>): string =>
  Object.entries(values)
    .map(([name, value]) => ` ${name}="${escaped(value)}"`)
    .join('');

/**
 * `type` is the common name, which `lineTypeOf` translates to Dibbit's. Keys of `inputs` and
 * `fields` go into the XML unescaped.
 */
export function block(
  type: string,
  inputs: Record<string, Content> = {},
  fields: Record<string, string | Variable> = {},
  { id, mutation }: { id?: string; mutation?: Record<string, unknown> } = {},
): Xml {
  return new Xml(
    [
      `<block${attributes({ type: lineTypeOf('dibbit', type), ...(id && { id }) })}>`,
      mutation ? `<mutation${attributes(mutation)}></mutation>` : '',
      ...Object.entries(fields).map(([name, value]) => fieldXml(name, value)),
      ...Object.entries(inputs).map(([name, content]) => inputXml(name, content)),
    ].join(''),
  );
}

/** The scripts stand below each other, in their order. */
export function program(variables: Variable[], ...scripts: Xml[][]): string {
  // A length or width that is missing or 0 gets no attribute, so `[3]` writes `arraylength` alone.
  const declared = variables.map(({ name, type, size }) => {
    const [arraylength, arraywidth] = size ?? [];
    const sizes = { ...(arraylength && { arraylength }), ...(arraywidth && { arraywidth }) };
    return `<variable${attributes({ type, id: name, ...sizes })}>${escaped(name)}</variable>`;
  });
  // Only the first block of a script gets a position; the third script starts at y = 1000.
  const placed = scripts.map((blocks, index) =>
    stack(blocks).replace('<block', `<block x="0" y="${index * 500}"`),
  );
  return `<xml><variables>${declared.join('')}</variables>${placed.join('')}</xml>`;
}

export const started = block('events_when_started');
export const print = (DATA: Content): Xml =>
  block('console_print', { DATA }, { andsetcursortonextrow_mutator: 'true' });
export const math = (NUM1: Content, MATH: string, NUM2: Content): Xml =>
  block('operator_math', { NUM1, NUM2 }, { MATH });
export const compare = (NUM1: Content, COMPARISON: string, NUM2: Content): Xml =>
  block('operator_comparison', { NUM1, NUM2 }, { COMPARISON });
export const join = (STRING1: Content, STRING2: Content): Xml => block('operator_join', { STRING1, STRING2 });
export const repeat = (TIMES: Content, ...SUBSTACK: Xml[]): Xml =>
  block('control_repeat', { TIMES, SUBSTACK });
export const comment = (COMMENT: string): Xml => block('other_comment', { COMMENT });

export const scalar = (name: string): Variable => ({ name, type: '' });
/**
 * Any type but the empty one picks the boolean block, here and in `set`.
 */
export const get = (VARIABLE: Variable): Xml =>
  block(VARIABLE.type ? 'data_bool_variable' : 'data_variable', {}, { VARIABLE });
export const set = (VARIABLE: Variable, VALUE: Content): Xml =>
  block(VARIABLE.type ? 'data_boolean_setvariableto' : 'data_setvariableto', { VALUE }, { VARIABLE });
export const change = (VARIABLE: Variable, VALUE: Content): Xml =>
  block('data_changevariableby', { VALUE }, { VARIABLE });

/**
 * `numbered('VALUE', [4, 5])` gives `VALUE0: 4, VALUE1: 5`. An undefined content uses up its
 * number but writes no input.
 */
export const numbered = (beginning: string, contents: Content[]): Record<string, Content> =>
  Object.fromEntries(contents.map((content, index) => [beginning + index, content]));

/**
 * `items` must agree with the number of `VALUE` inputs, so both come from the same array.
 */
export const setList = (LIST: Variable, ...values: Content[]): Xml =>
  block('data_setlistto', numbered('VALUE', values), { LIST }, { mutation: { items: values.length } });

/** A My Block. Its inputs are given by name, with "n" for a number or words and "b" for a yes or no. */
export function myBlock(words: string, inputs: Record<string, 'n' | 'b'> = {}) {
  // The order of the keys fixes the order of the inputs everywhere below. "turn" with an "n" and a
  // "b" gives the proccode "turn %n %b" and the ids `input0` and `input1`.
  const names = Object.keys(inputs);
  const proccode = [words, ...Object.values(inputs).map((kind) => `%${kind}`)].join(' ');
  const ids = names.map((_, index) => `input${index}`);
  const mutation = { proccode, argumentids: JSON.stringify(ids), argumentnames: JSON.stringify(names) };
  // Takes one of the names in `inputs`, whose place among them gives the argument's id.
  const argument = (VALUE: string) =>
    block(
      `argument_reporter_${inputs[VALUE] === 'b' ? 'boolean' : 'string_number'}`,
      {},
      { VALUE },
      {
        mutation: { procedureDefId: proccode, argumentId: ids[names.indexOf(VALUE)] },
      },
    );
  // Its id is the proccode, the same text that the argument reporters give as `procedureDefId`.
  const PROTOTYPE = block(
    'procedures_prototype',
    numbered('input', names.map(argument)),
    {},
    { id: proccode, mutation },
  );
  return {
    hat: block('procedures_definition', { PROTOTYPE }),
    argument,
    // Values go by position, in the order of `inputs`, and carry the same mutation as the
    // prototype, which ties the call to its definition.
    call: (...values: Content[]) => block('procedures_call', numbered('input', values), {}, { mutation }),
  };
}

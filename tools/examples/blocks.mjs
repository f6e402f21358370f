/** Writes block programs as the XML text of project files. */

const signs = { '&': '&amp;', '<': '&lt;', '>': '&gt;', '"': '&quot;' };
const escaped = (text) => String(text).replace(/[&<>"]/g, (sign) => signs[sign]);

const element = (name, attributes, ...content) =>
  `<${name}${Object.entries(attributes)
    .map(([key, value]) => ` ${key}="${escaped(value)}"`)
    .join('')}>${content.join('')}</${name}>`;

const plainField = (name, value) => element('field', { name }, escaped(value));

/** A variable of the program; a list has a length. Messages are variables too. */
export const variable = (name, type = '', arraylength = undefined) => ({
  name,
  shown: name,
  type,
  ...(arraylength && { arraylength }),
});

/** Words that the program puts into the reader's language when it opens the example. They are a key of the text catalogue. */
export const translated = (words) => `{{${words}}}`;
export const translatedVariable = (name, ...kind) => ({
  ...variable(name, ...kind),
  shown: translated(name),
});

const field = (name, value) =>
  typeof value === 'object'
    ? element('field', { name, id: value.name, variabletype: value.type }, escaped(value.shown))
    : plainField(name, value);

/** What shapes a block beyond its type. */
export const mutation = (attributes) => element('mutation', attributes);

/** How high the blocks are, counted in plain ones. */
const heightOf = (blocks) => blocks.reduce((sum, { height }) => sum + height, 0);

/** A block. Its `values` are what the sockets hold, its `slots` lists of blocks. */
export const block = (type, { id, fields = {}, values = {}, slots = {}, mutation = '' } = {}) => ({
  attributes: { type, ...(id && { id }) },
  // An arm closes each slot.
  height: 1 + Object.values(slots).reduce((sum, blocks) => sum + heightOf(blocks) + 0.7, 0),
  content: [
    mutation,
    ...Object.entries(fields).map(([name, value]) => field(name, value)),
    ...Object.entries(values).map(([name, value]) => element('value', { name }, value)),
    ...Object.entries(slots).map(([name, blocks]) => element('statement', { name }, stack(blocks))),
  ].join(''),
});

/** The blocks under each other. */
const stack = ([first, ...rest], attributes = {}) =>
  element(
    'block',
    { ...first.attributes, ...attributes },
    first.content,
    rest.length > 0 ? element('next', {}, stack(rest)) : '',
  );

/** What a socket holds: a typed value, and the reporter that was dropped on it. */
const socket =
  (shadowType, shadowField = 'NUM') =>
  (value) => {
    const reporter = typeof value === 'object' ? stack([value]) : '';
    const typed = reporter ? 1 : value;
    return element('shadow', { type: shadowType }, plainField(shadowField, typed)) + reporter;
  };

export const number = socket('math_number');
export const wholeNumber = socket('math_integer');
export const anyValue = socket('math_number_string');
/** Conditions have no typed value: their sockets take a reporter or stay empty. */
export const only = (reporter) => stack([reporter]);

/** A print block of this type that ends its row. */
export const printer = (type) => (value) =>
  block(type, { fields: { andsetcursortonextrow_mutator: 'true' }, values: { DATA: anyValue(value) } });

/** Makes the notes in a line's programs. Each example names one thing to change, for those who have watched it run. */
export const noteWriter = (type) => (words) =>
  block(type, {
    values: {
      COMMENT: element('shadow', { type: 'comment_text' }, plainField('comment', translated(words))),
    },
  });

/** The blocks of control that every line has under its prefix. */
export function controlBlocks(prefix) {
  const control = (type, values, slots) => block(`${prefix}_control_${type}`, { values, slots });
  return {
    wait: (seconds) => control('wait', { DURATION: number(seconds) }),
    waitUntil: (test) => control('wait_until', { CONDITION: only(test) }),
    repeat: (times, ...SUBSTACK) => control('repeat', { TIMES: number(times) }, { SUBSTACK }),
    repeatUntil: (test, ...SUBSTACK) => control('repeat_until', { CONDITION: only(test) }, { SUBSTACK }),
    forever: (...SUBSTACK) => control('forever', {}, { SUBSTACK }),
    when: (test, ...SUBSTACK) => control('if', { CONDITION: only(test) }, { SUBSTACK }),
    ifElse: (test, SUBSTACK, SUBSTACK2) =>
      control('if_else', { CONDITION: only(test) }, { SUBSTACK, SUBSTACK2 }),
  };
}

/** A My Block with one number: the hat that defines it, the reporter of the number, and the block that calls it. */
export function myBlock(name, input, shown = String) {
  const signature = mutation({
    proccode: `${shown(name)} %n`,
    argumentids: JSON.stringify([input]),
    argumentnames: JSON.stringify([shown(input)]),
    argumentdefaults: '[0]',
    warp: 'false',
  });
  const reporter = block('argument_reporter_string_number', {
    mutation: mutation({ procedureDefId: name, argumentId: input }),
    fields: { VALUE: shown(input) },
  });
  const prototype = block('procedures_prototype', {
    id: name,
    mutation: signature,
    values: { [input]: only(reporter) },
  });
  return {
    definition: block('procedures_definition', { values: { PROTOTYPE: only(prototype) } }),
    input: reporter,
    call: (value) => block('procedures_call', { mutation: signature, values: { [input]: anyValue(value) } }),
  };
}

/** In workspace units: a plain block with a reporter in it, and what a script has around it. */
const blockHeight = 56;
const scriptMargin = 60;

/** A program: its variables, and its scripts one below the other, so that the whole width of a small window is theirs. */
export function program(variables, ...scripts) {
  const startOf = (index) =>
    scripts.slice(0, index).reduce((y, blocks) => y + heightOf(blocks) * blockHeight + scriptMargin, 40);
  return element(
    'xml',
    { xmlns: 'https://developers.google.com/blockly/xml' },
    variables.length > 0
      ? element(
          'variables',
          {},
          ...variables.map(({ name, shown, ...rest }) => element('variable', { ...rest, id: name }, shown)),
        )
      : '',
    ...scripts.map((blocks, index) => stack(blocks, { x: 40, y: Math.round(startOf(index)) })),
  );
}

/**
 * The examples' names and descriptions by their keys. The list is alphabetical: a number in front lets the easiest lead in every
 * language.
 */
export const textsOf = (examples) =>
  Object.fromEntries(
    examples.flatMap(({ name, description, place }) => [
      [name, place ? `${place}. ${name}` : name],
      [description, description],
    ]),
  );

/** Programs as they stand in project files. */

/** A block with its fields and inputs. */
export const block = (type: string, ...inside: string[]): string =>
  `<block type="${type}">${inside.join('')}</block>`;

/** Hangs blocks below each other. */
export const stack = (...blocks: string[]): string =>
  blocks.reduceRight((below, each) => each.replace(/<\/block>$/, `<next>${below}</next></block>`));

/**
 * Name and value go into the XML as they are, without escaping, so they must already be valid
 * there.
 */
export const field = (name: string, value: string) => `<field name="${name}">${value}</field>`;
/**
 * The id doubles as the shown name. The type must agree with the variable list in realProgram:
 * empty for count, 'list' for corners, 'broadcast' for cheer.
 */
const named = (name: string, id: string, type = '') =>
  `<field name="${name}" id="${id}" variabletype="${type}">${id}</field>`;
/** What is typed into an input, or the block that lies in it. */
export const typed = (value: number | string, kind = 'number_string') =>
  `<shadow type="math_${kind}">${field('NUM', `${value}`)}</shadow>`;
/**
 * What goes inside is XML: a typed value, or a whole block that takes its place.
 */
export const input = (name: string, inside: string) => `<value name="${name}">${inside}</value>`;
/**
 * Needs at least one block, because stack folds the list without a start value and throws on an
 * empty one.
 */
const inner = (...blocks: string[]) => `<statement name="SUBSTACK">${stack(...blocks)}</statement>`;

export const started = block('dibbit_events_when_started');
export const driveOn = block('dibbit_drivetrain_drive', field('DIRECTION', 'fwd'));
export const honk = block('dibbit_sounds_play_sound', field('SOUND', 'honk'));
export const forever = (...blocks: string[]) => block('dibbit_control_forever', inner(...blocks));

export const wait = (seconds: number) =>
  block('dibbit_control_wait', input('DURATION', typed(seconds, 'number')));
/**
 * Takes XML and not bare words, so a literal goes through typed first, while a block such as size
 * can be handed over directly.
 */
export const print = (what: string) =>
  block('dibbit_console_print', field('andsetcursortonextrow_mutator', 'true'), input('DATA', what));
const turn = (degrees: string) =>
  block('dibbit_drivetrain_turn_for', field('TURNDIRECTION', 'right'), input('AMOUNT', degrees));

export const count = block('dibbit_variables_variable', named('VARIABLE', 'count'));
/**
 * Adds 1 at the top of each round of the loop. Count starts at 0, so the first round calls corner
 * with item 1 (10) and the second with item 2 (20). Then count equals 2 and the loop is left,
 * before the 30 is reached.
 */
export const changeCount = block(
  'dibbit_variables_change_variable',
  named('VARIABLE', 'count'),
  input('VALUE', typed(1, 'number')),
);
/**
 * The index is the count block itself, so the item is looked up anew in each round. Items count
 * from 1, which is why count is raised before this is read.
 */
const itemOfCorners = block(
  'dibbit_variables_item_of_array',
  named('LIST', 'corners', 'list'),
  input('INDEX', count),
);
/**
 * The call and the prototype both carry this mutation, which is how they find each other. The
 * argument id in it must be the name of the input that holds the number, here size. Its lists are
 * JSON inside an attribute, hence the escaped quotes.
 */
const corner =
  '<mutation proccode="corner %n" argumentids="[&quot;size&quot;]" argumentnames="[&quot;size&quot;]" argumentdefaults="[0]" warp="false"></mutation>';
/**
 * The number inside the My Block. The procedureDefId must be the id of the prototype block, and
 * argumentId one of the ids in corner's mutation.
 */
const size = `<block type="argument_reporter_string_number"><mutation procedureDefId="corner" argumentId="size"></mutation><field name="VALUE">size</field></block>`;

/** Two scripts that wait for each other, a clock beside them, a loop that is left, a list, and a My Block with a number. */
export const realProgram = `
  <variables>
    <variable type="" id="count">count</variable>
    <variable type="list" arraylength="3" id="corners">corners</variable>
    <variable type="broadcast" id="cheer">cheer</variable>
  </variables>${[
    stack(
      started,
      block(
        'dibbit_variables_set_array_to',
        '<mutation items="3"></mutation>',
        named('LIST', 'corners', 'list'),
        input('VALUE0', typed(10, 'integer')),
        input('VALUE1', typed(20, 'integer')),
        input('VALUE2', typed(30, 'integer')),
      ),
      block('dibbit_variables_set_variable', named('VARIABLE', 'count'), input('VALUE', typed(0))),
      forever(
        changeCount,
        block('procedures_call', corner, input('size', itemOfCorners)),
        block(
          'dibbit_control_if',
          input(
            'CONDITION',
            block(
              'dibbit_operator_comparison',
              field('COMPARISON', '=='),
              input('NUM1', count),
              input('NUM2', typed(2)),
            ),
          ),
          inner(block('dibbit_control_break')),
        ),
      ),
      block('dibbit_events_broadcast_and_wait', named('BROADCAST_OPTION', 'cheer', 'broadcast')),
      print(typed('ready')),
    ),
    stack(
      block('dibbit_events_when_broadcasted', named('BROADCAST_OPTION', 'cheer', 'broadcast')),
      wait(1),
      print(typed('hooray')),
    ),
    stack(
      block('dibbit_events_when_timer', input('AMOUNT', typed(1, 'positive_number_only'))),
      print(typed('one second')),
    ),
    stack(
      block(
        'procedures_definition',
        `<value name="PROTOTYPE"><block type="procedures_prototype" id="corner">${corner}${input('size', size)}</block></value>`,
      ),
      print(size),
      turn(size),
    ),
  ]
    .map((script, index) =>
      script.replace('<block', `<block x="${(index % 2) * 440}" y="${index < 2 ? 0 : 720}"`),
    )
    .join('')}`;

/** The text of a project file. */
export const projectFile = (program: string, changes: object = {}): string =>
  JSON.stringify({
    mode: 'Blocks',
    platform: 'Dibbit',
    fileFormat: '4.60.0',
    appVersion: '4.67.0',
    minVersion: '4.60.0',
    workspace: `<xml>${program}</xml>`,
    ...changes,
  });

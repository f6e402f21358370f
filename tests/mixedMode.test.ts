// @vitest-environment jsdom
/** Blocks that hold Python, and the conversions that make them. */
import type { ConfigurableLine } from '@pelmora/robot-config';
import { expect, test } from 'vitest';
import type { Blockly } from '../src/BlockEditor/BlockEditorAccess';
import type { GrowingBlock } from '../src/BlockEditor/Blocks/Common/growing';
import type { LineId } from '../src/lines/types';
import { nextFrame, settled } from './blocks/workspacePage';
import { microPythonErrors, runPython } from './judges/python';
import { switchLine } from './switchLine';

/**
 * Lines that are missing here keep the devices that they start with.
 */
const configurable: Partial<Record<LineId, ConfigurableLine>> = {
  kelda: 'Kelda',
  torra: 'Torra',
  mibo: 'Mibo',
  pello: 'Pello',
};

/**
 * Prepares one line for a test and returns the tools for it. The modules are imported in here, so
 * that they are asked for only after `switchLine` has chosen the line.
 */
async function inLine(line: LineId) {
  switchLine(line);
  const { configureRobot } = await import('./robots/configured');
  const devices = configurable[line];
  if (devices) await configureRobot(devices);
  // The robotic arm has no Python.
  const { RerozIonfigManager: robotConfig } = await import('@pelmora/robot-config');
  // The list is filtered first and then handed over whole, so nothing is deleted while it is being
  // walked through.
  const arms = robotConfig.currentConfiguration.filter(({ deviceType }) => deviceType.class === 'RoboticArm');
  robotConfig.deleteSpecificDevices(arms);
  const robot = (await import('../src/lines')).currentLine.robots.brain;
  const [blocks, text] = [await robot.blocks!(), await robot.text!()];
  (await import('../src/BlockEditor/Blocks/theme')).createThemes();
  blocks.create();
  text.setUp();
  const { conversionItems, conversionStatus } = await import('../src/BlockEditor/Core/mixedModeMenu');
  const { convert } = await import('../src/BlockEditor/Core/mixedModeConversions');
  const { openProgram } = await import('./judges/openProgram');
  return {
    ...(await import('./blocks/everyBlock')),
    robot,
    blocks,
    text,
    convert,
    openProgram,
    // The conversions that the menu would enable for the block, in menu order.
    offered: (block: Blockly.Block) =>
      conversionItems
        .filter(([, , , applies]) => conversionStatus(block, applies) === 'enabled')
        .map(([, how]) => how),
    // Puts the blocks under the line's start hat, so that their code belongs to a script that
    // runs, and gives back the workspace.
    script: (xml: string) =>
      openProgram(`<xml><block type="${robot.startHat}"><next>${xml}</next></block></xml>`),
  };
}

test.each(['kelda', 'torra', 'mibo', 'pello', 'sarvik', 'flenn', 'lumora'] as const)(
  '%s: with every block of the palette converted, the program does the same',
  async (line) => {
    const { robot, blocks, text, convert, offered, openProgram, paletteTypes, buildEveryBlock } =
      await inLine(line);
    const types = paletteTypes(blocks.toolbox());
    // Each line names its print block differently; the first match is taken, and '' stands for
    // none.
    const print = types.find((type) => /(screen|looks|console)_print(_virtual)?$/.test(type)) ?? '';
    const workspace = openProgram();
    // Leaves out, among others, loops and waits that might not end, and blocks that stop the
    // program or depend on events. Any of them could keep a run from finishing or from being
    // repeatable.
    const ending = types.filter(
      (type) =>
        !/^mixed_|forever|while|until|_stop_pro|broadcast|_when_|index|_item$|operator_(function|find)/.test(
          type,
        ),
    );
    const variants = buildEveryBlock(workspace, ending, { startHat: robot.startHat, print });
    // Runs the workspace as it is at the time of the call, so the same function serves before and
    // after the conversion. The fixed seed gives both runs the same random numbers. A line that
    // starts `when_started1` as a thread becomes the plain call `when_started1()`.
    const run = async () => {
      // The scripts run one after the other, and without the remote control, so that two runs can be compared.
      const program =
        text.header('python').replace(/^.*Thread\(.*/m, '') +
        text.blocks('python').replace(/^.*thread\( *(when_started\d+) *\)/gim, '$1()');
      // A frame of Python ends with the pause of a loop, whatever its header says: those are left out.
      const { calls, output, error } = await runPython(
        `import random\nrandom.seed(1)\n${program.replaceAll('wait(5, MSEC)', 'pass')}`,
        text.api(),
      );
      // Converted words are printed with a precision, which counts for numbers only.
      return { error, output, calls: calls.map((call) => call.replace(/', precision=\d+/, "'")) };
    };
    // This has to run before the conversion, which changes the blocks in place.
    const before = await run();
    // Takes the first conversion offered for each variant; a variant without an offer adds
    // nothing.
    const converted = variants.flatMap((block) =>
      offered(block)
        .slice(0, 1)
        .map((how) => convert(block, how)),
    );
    // Fewer than a tenth of the variants may be without a conversion. The minimum of recorded
    // calls keeps two nearly empty runs from passing as equal.
    expect(converted.length).toBeGreaterThan(0.9 * variants.length);
    expect(before.calls.length).toBeGreaterThan(20);
    // The converted program has to end without an error, with the same output and the same calls
    // in the same order.
    expect(await run()).toEqual({ ...before, error: undefined });
  },
);

/**
 * XML of a wait block. `more` goes into the tag as raw attributes, and `next` is the XML of the
 * block below.
 */
const wait = (id: string, more = '', next = '') =>
  `<block type="kelda_control_wait" id="${id}" ${more}>${next && `<next>${next}</next>`}</block>`;

test('conversions keep neighbours, inner blocks and what is switched off, and one undo takes each back', async () => {
  const { script, convert, offered, text } = await inLine('kelda');
  // The loop leaves itself after one wait, and its break block is part of what the conversion has
  // to keep.
  const loop = `<block type="kelda_control_forever" id="loop"><statement name="SUBSTACK">${wait('inner', '', '<block type="kelda_control_break"/>')}</statement></block>`;
  // The script is wait `a`, then the switched-off wait `off`, then the loop, so each conversion
  // has neighbours to preserve.
  const workspace = script(wait('a', '', wait('off', 'disabled="true"', loop)));
  const block = (id: string) => workspace.getBlockById(id)!;
  const before = text.blocks('python');
  // The body of the start function without its `global` line, so that only the statements are
  // compared.
  const own = () =>
    text
      .blocks('python')
      .split('def when_started1():\n')[1]
      ?.replace(/^ +global.*\n/, '');
  const ownBefore = own();
  // `a` has blocks below it and can take them along as a stack. The loop can only become a block
  // with one slot, and the hat offers nothing.
  expect([offered(block('a')), offered(block('loop')), offered(block('a').getParent()!)]).toEqual([
    ['single', 'stack'],
    ['oneSlot'],
    [],
  ]);
  // Each round ends with an undo, so the next one starts from the same program.
  for (const [id, how] of [
    ['off', 'single'],
    ['loop', 'oneSlot'],
    ['a', 'stack'],
  ] as const) {
    convert(block(id), how);
    // One remark that starts with `# wait` may be in the converted code. It does nothing when the
    // program runs, so it is taken out before comparing.
    expect(own()?.replace(/^ +# wait.*\n/m, '')).toBe(ownBefore);
    // Blockly delivers its change events later. Waiting a frame lets them reach the undo stack,
    // and the second wait lets the undo take effect before the code is read.
    await nextFrame();
    workspace.undo(false);
    await nextFrame();
    // The whole code is compared here, `global` line included, and the switched-off block has to
    // be switched off again.
    expect(text.blocks('python')).toBe(before);
    expect(block('off').isEnabled()).toBe(false);
  }
});

test('the notes of blocks that become Python stay on the block that holds it', async () => {
  const { script, convert } = await inLine('kelda');
  const workspace = script(wait('a', '', wait('b')));
  const a = workspace.getBlockById('a')!;
  a.setCommentText('slowly');
  a.getNextBlock()?.setCommentText('then on');
  // Both notes are kept, in the order of the blocks and with a line break between them.
  expect(convert(a, 'stack').getCommentText()).toBe('slowly\nthen on');
});

test('typed Python: a sum keeps together, a long line is not cut, and parameters are not global', async () => {
  const { openProgram, text } = await inLine('kelda');
  // 129 characters with the call around the 120 letters, long enough for a line-wrapping step to
  // show.
  const long = `print("${'x'.repeat(120)}")`;
  const sum = '<block type="mixed_output_number"><field name="SINGLELINE_INPUT">f(1) + f(2)</field></block>';
  // `speed` is a parameter of the typed function, and Python refuses a name that is both a
  // parameter and global. `turns` appears only in the default value, so it stays global.
  openProgram(`<xml><variables><variable id="s">speed</variable><variable id="t">turns</variable></variables>
    <block type="mixed_definition"><field name="MULTILINE_INPUT">def go(speed=max(1, turns)):</field><next>
    <block type="mixed_singleline"><value name="SINGLELINE_INPUT"><shadow type="mixed_singleline_text"><field name="INPUT">${long}</field></shadow></value>
    <next><block type="kelda_control_wait"><value name="DURATION">${sum}</value></block></next></block></next></block></xml>`);
  const code = text.blocks('python');
  // The sum arrives in brackets of its own, which keep it one value wherever it is put.
  expect(code).toContain(
    `global turns, screen_precision, console_precision, ai_vision_14_index, ai_vision_14_objects\n    ${long}\n    wait((f(1) + f(2)), SECONDS)`,
  );
  expect(await microPythonErrors(code)).toEqual([]);
});

test('typed Python: a variable that is made global again and a remark behind a value do no harm', async () => {
  const { openProgram, text } = await inLine('kelda');
  const field = (name: string, words: string) => `<field name="${name}">${words}</field>`;
  // Python refuses a `global` for a name that the function has already assigned, so the typed
  // lines cannot simply be copied behind each other. The `#` in quotes is text, while the later
  // one starts a remark that must not swallow the closing bracket of the print call.
  openProgram(`<xml><variables><variable id="s">speed</variable></variables>
    <block type="kelda_events_when_started"><next>
    <block type="mixed_multiline_command">${field('MULTILINE_INPUT', 'speed = 1\nglobal speed\nglobal speed, other\nother = 2')}<next>
    <block type="console_print">${field('andsetcursortonextrow_mutator', 'true')}<value name="DATA"><block type="mixed_output_number">${field('SINGLELINE_INPUT', 'len(&quot;#&quot;) + speed + other # a remark')}</block></value>
    </block></next></block></next></block></xml>`);
  const { output, error } = await runPython(text.header('python') + text.blocks('python'), text.api());
  // 1 for the length of "#", 1 for `speed` and 2 for `other` make 4.
  expect([error, output]).toEqual([undefined, '4\n']);
});

test.each(['kelda', 'torra', 'mibo', 'sarvik', 'flenn'] as const)(
  '%s: an error in typed Python names the line that people see, and that line is marked',
  async (line) => {
    const { robot, script, text } = await inLine(line);
    const { buildCleanCode } = await import('../src/ErrorProcessor/buildCleanCode');
    const { lineOfBlock } = await import('../src/ErrorProcessor/lineMapping');
    const { PythonErrorProcessor } = await import('../src/ErrorProcessor/PythonErrorProcessor');
    const { sourceOfBlocks } = await import('../src/FileSys/ProjectData/generatedRegion');
    script(
      `<block type="mixed_multiline_command"><field name="MULTILINE_INPUT">a = 1\nb = missing\nc = 2</field></block>`,
    );
    // `sent` is the code that runs, and `shown` below is the code that people see. Each has its
    // own table from lines to blocks.
    const sent = buildCleanCode(await robot.generate!(), 'python')!;
    const { end } = await runPython(sent.code, text.api());
    // A run that ends without an error gives an empty report, which fails the check below.
    const report = 'error' in end ? end.error.traceback : '';
    const shown = buildCleanCode(
      () => sourceOfBlocks(text.blocks('python'), text.header('python'), 'python'),
      'python',
    )!;
    // Lines count from 1 in a traceback and from 0 in the array.
    const faulty = 1 + shown.code.split('\n').findIndex((line) => line.includes('b = missing'));
    expect(report).toContain(`line ${faulty}, in when_started1`);
    // The way back has two steps: the report leads through the table of `sent` to a block and a
    // line inside it, and these lead through the table of `shown` to the visible line.
    const { blockId = '', blockLine } = new PythonErrorProcessor().process(report, sent.blockIds) ?? {};
    expect(lineOfBlock(blockId, shown.blockIds, blockLine)).toBe(faulty);
  },
);

test('the number of branches is brought into range, and a branch from the middle leaves no gap', async () => {
  const block = (await inLine('kelda')).openProgram().newBlock('mixed_c_expandable') as GrowingBlock;
  // 99 is cut to 8, while 0 and NaN both become 1. The 3 comes last because the rest of the test
  // needs three branches.
  const counts = [99, 0, Number.NaN, 3].map((wanted) => {
    block.setBranchCount(wanted);
    return block.branchCount;
  });
  expect(counts).toEqual([8, 1, 1, 3]);
  block.setFieldValue('else:', 'INPUT3');
  // Lets the events of the edit arrive first, so that the undo below takes back only the removal.
  await settled();
  // The third branch moves up: its `else:` is now in `INPUT2`, and `INPUT3` no longer exists,
  // hence null.
  block.removeBranch(2);
  expect([block.getFieldValue('INPUT2'), block.getField('INPUT3')]).toEqual(['else:', null]);
  await settled();
  block.workspace.undo(false);
  // Undoing brings back the empty second branch as well as the text in the third.
  expect([block.getFieldValue('INPUT2'), block.getFieldValue('INPUT3')]).toEqual(['', 'else:']);
});

test('without a code viewer it is known that blocks need Python, and no longer in a text project', async () => {
  const { script } = await inLine('mibo');
  const { GlobalEventSystem } = await import('../src/GlobalEventSystem');
  const { appState } = await import('../src/AppInfo');
  const heard: boolean[] = [];
  // Listens before `followCppObstacle` starts, so that no message is missed.
  GlobalEventSystem.on('RightPanel.DisableCPPConversion', (isDisabled) => heard.push(isDisabled));
  (await import('../src/texteditor/followCppObstacle')).followCppObstacle();
  script('<block type="mixed_multiline_command"/>');
  await appState.setAppState({ mode: 'Blocks', lang: 'python' });
  await appState.setAppState({ mode: 'Text' });
  // Exactly two messages: true once the blocks hold Python, and false after the change to text.
  expect(heard).toEqual([true, false]);
});

// @vitest-environment jsdom
import { loadPythonRuntime, type PythonRuntime } from '@pelmora/python-runtime';
import { beforeAll, expect, test } from 'vitest';
import { switchLine } from '../switchLine';

let python: PythonRuntime;
beforeAll(async () => {
  python = await loadPythonRuntime();
});

/**
 * Each entry is a function, so nothing is loaded until the test calls it. A static import would be
 * evaluated before `switchLine` has run, and the modules would start without the line that the
 * test asks for.
 */
const lines = {
  kelda: () => Promise.all([import('../../src/BlockEditor/Blocks/Kelda'), import('../../src/codeGen/kelda')]),
  mibo: () => Promise.all([import('../../src/BlockEditor/Blocks/Mibo'), import('../../src/codeGen/mibo')]),
};

test.each([
  ['kelda', 'RENDAL26'],
  ['mibo', 'MINSTER26'],
] as const)(
  "every block of %s's palette for a virtual robot runs in %s",
  async (line, scene) => {
    // This has to stay ahead of the imports below, which are dynamic for the same reason: a module
    // is evaluated once, at its first import.
    switchLine(line);
    await import('../setup');
    const { appState } = await import('../../src/AppInfo');
    const { VirtualRCManager } = await import('@pelmora/robot-config');
    const { buildEveryBlock, paletteTypes } = await import('../blocks/everyBlock');
    const { openProgram } = await import('../judges/openProgram');
    const { play } = await import('./play');
    const [{ blockSet }, { generate }] = await lines[line]();
    await appState.setAppState({ targetMode: 'Virtual', targetGen: 'Second' });
    VirtualRCManager.setCurrentModel(scene.toLowerCase());
    blockSet.create();

    // Numbers that suit a motor do not suit every operator.
    const types = paletteTypes(blockSet.toolbox()).filter(
      (type) => !/control_|operator_|mixed_|broadcast|comment/.test(type),
    );
    const workspace = openProgram();
    const print = types.find((type) => /print(_virtual)?$/.test(type)) ?? '';
    const blocks = buildEveryBlock(workspace, types, { startHat: `${line}_events_when_started`, print });
    // The last block that can stand below another one leads up to its root and from there down to
    // the end of that stack, where the stop block goes. The program then ends with "finished".
    blocks
      .findLast((block) => block.previousConnection)
      ?.getRootBlock()
      .lastConnectionInStack(false)
      ?.connect(workspace.newBlock(`${line}_control_stop_project`).previousConnection!);
    const code = generate('python', true) ?? '';
    expect((await play(python, scene, code)).end).toEqual({ reason: 'finished' });

    // Who converts these blocks to Python finds help for each command of a device.
    await appState.setAppState({ mode: 'Text', lang: 'python' });
    await (await import('../../src/texteditor/robotText')).loadRobotText();
    const { getHelpObjectsForCommand } = await import('../../src/texteditor/components/help/helpSystemData');
    const devices = VirtualRCManager.getDevices().map(({ pyName }) => pyName);
    // The device names are joined into a lookbehind, so just the word between "device." and "(" is
    // taken: `drivetrain.drive(` gives `drive`. The set drops repeated commands.
    const commands = new Set(code.match(new RegExp(`(?<=\\b(${devices.join('|')})\\.)\\w+(?=\\()`, 'g')));
    // One command that has to be there proves that the pattern found something. With an empty set
    // the next check would pass without looking anything up.
    expect(commands).toContain('is_near_object');
    expect([...commands].filter((command) => !getHelpObjectsForCommand(command))).toEqual([]);
  },
  60_000,
);

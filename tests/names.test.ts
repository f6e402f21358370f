// @vitest-environment jsdom
/** Whatever changes under a program: it names only what there is, or it is refused by name. */
import type { DeviceObject } from '@pelmora/robot-config';
import { expect, test, vi } from 'vitest';
import type { Blockly } from '../src/BlockEditor/BlockEditorAccess';
import type { LineId } from '../src/lines/types';
import { settled } from './blocks/workspacePage';
import { block, myBlock, program, type Xml } from './judges/blocks';
import { cppErrors } from './judges/cpp';
import { microPythonErrors, ruffErrors } from './judges/python';
import { switchLine } from './switchLine';

/** A line as it starts, with the blocks in a workspace that keeps its steps to undo. */
async function startLine(line: LineId) {
  switchLine(line);
  // It draws on the page's blocks.
  vi.doMock('../src/ErrorProcessor/showFindings', () => ({ showFindings: () => {} }));
  // vi.doMock is not hoisted: it works on what is imported after it. So the program's modules are
  // imported here, once the line is chosen and the mock is set, and not at the top of the file.
  const { appState } = await import('../src/AppInfo');
  const robot = (await import('../src/lines')).currentLine.robots.brain;
  const text = await import('../src/texteditor/robotText');
  const { Actions } = await import('../src/flux');
  const { openProgram } = await import('./judges/openProgram');
  const { listenTo } = await import('../src/BlockEditor/Core/programListeners');
  const names = await import('../src/BlockEditor/Core/namesInUse');
  const { loadBlockSets, createBlockSet } = await import('../src/BlockEditor/blockSet');
  await appState.setAppState({ mode: 'Blocks', lang: null, targetGen: 'Second', targetMode: 'Physical' });
  await text.loadRobotText();
  await loadBlockSets();
  const generate = await robot.generate?.();
  names.watchNames();
  const alerts: string[] = [];
  vi.spyOn(Actions, 'showAlertMessage').mockImplementation((words) => void alerts.push(words));

  return {
    robot,
    settle: names.settleNames,
    open(...scripts: Xml[][]) {
      createBlockSet();
      // It is not drawn, so no hand pulls anything there.
      const drawn = { isDragging: () => false } as Blockly.WorkspaceSvg;
      const workspace = Object.assign(openProgram(program([], ...scripts)), drawn);
      listenTo(workspace);
      names.settleNames();
      return workspace;
    },
    /** The program, after the compiler has had a look at it, or why there is none. */
    async run(language: 'cpp' | 'python' = 'python'): Promise<string> {
      // Emptied in place, since the spy above goes on pushing into this same array. What an
      // earlier run was told would otherwise stand in the next refusal, too.
      alerts.length = 0;
      const code = generate?.(language);
      // No code at all means a refusal, and the alerts tell the reason. A program that merely had
      // blocks left out is still a string, and goes on to the compilers.
      if (code === undefined) return `refused: ${alerts.join()}`;
      const api = text.currentApi();
      const errors =
        language === 'cpp'
          ? await cppErrors(code, api)
          : [...ruffErrors(code, api), ...(await microPythonErrors(code))];
      expect(errors, code).toEqual([]);
      return code;
    },
  };
}

test.each([
  ['Kelda', 'events_when_bumper', 'sensing_aivision_snapshot'],
  ['Torra', 'events_when_bumper', 'sensing_aivision_snapshot'],
  ['Mibo', 'events_bumper_pressed', 'aivision_get_data'],
] as const)('a program for %s', async (line, bumperHat, snapshot) => {
  const id = line.toLowerCase() as Lowercase<typeof line>;
  const { robot, open, run, settle } = await startLine(id);
  const { appState } = await import('../src/AppInfo');
  const { PRINTCONSOLECONTROLLER: output } = await import('../src/controls/console');
  const { emptyRobot, addDevice, taughtAIVision } = await import('./robots/configured');
  const { DeviceObject, RerozIonfigManager: manager } = await import('@pelmora/robot-config');
  await emptyRobot(line);
  await robot.devices?.();

  // A colour's number is its place among the names, from 1 on: RED and BLUE get 1 and 2. Teaching
  // RED and SKY later keeps the 2, and so gives BLUE a new name, while teaching RED alone takes
  // the 2 away.
  const teach = (device: DeviceObject, ...names: string[]) => {
    const colors = names.flatMap((name, index) =>
      name ? [{ ...taughtAIVision.colors[0], id: index + 1, name }] : [],
    );
    device.setting = { ...device.setting, config: JSON.stringify({ ...taughtAIVision, codes: [], colors }) };
    manager.forceDeviceUpdate();
  };
  const motor = addDevice('Motor', [1], { name: 'claw' });
  const bumper = addDevice('Bumper', [2]);
  const eye = addDevice('AIVision', [3], { name: 'eye' });
  teach(eye, 'RED', 'BLUE');
  teach(addDevice('AIVision', [4], { name: 'back' }), 'GREEN');
  const workspace = open(
    [
      block(robot.startHat),
      block(`${id}_${snapshot}`, {}, { VISION: 'eye', SIGNATURE: 'BLUE' }, { id: 'look' }),
    ],
    [
      block(`${id}_${bumperHat}`, {}, { BUMPER: bumper.name }, { id: 'hat' }),
      block(`${id}_motion_spin`, {}, { MOTOR: 'claw' }, { id: 'spin' }),
    ],
  );
  const blockOf = (name: string) => workspace.getBlockById(name)!;
  expect(await run()).toMatch(/eye__BLUE\)[\s\S]*claw\.spin\(FORWARD\)/);

  // The bumper's name is that of its port.
  const [before, other] = [bumper.name, line === 'Mibo' ? [5] : [6]];
  // The port has to change before defaultName is read, as the name comes from it. If the name
  // stayed the same, the hat would hold the right one without having followed anything, so that is
  // ruled out first.
  bumper.port = other;
  bumper.name = bumper.defaultName;
  expect(bumper.name).not.toBe(before);
  // The port that gave the first bumper its name is taken again. The hat has to go with the bumper
  // that has moved, and not stay with whatever is now at the old port.
  addDevice('Bumper', [2]);
  motor.name = 'hand';
  teach(eye, 'RED', 'SKY');
  expect(blockOf('hat').getFieldValue('BUMPER')).toBe(bumper.name);
  expect(await run()).toMatch(/eye__SKY\)[\s\S]*hand\.spin\(FORWARD\)/);
  expect(await run('cpp')).toContain('hand.spin(forward)');

  // Undo brings back no old name.
  blockOf('spin').setFieldValue(addDevice('Motor', [7], { name: 'leg' }).name, 'MOTOR');
  // Blockly reports a change a moment after it is made, and undo knows the changes that have been
  // reported. Without this wait, the undo below might take back something else.
  await settled();
  motor.name = 'finger';
  // This puts the first motor back into the field. It was called hand when the field changed and
  // has become finger since, so the old text alone would name a motor that is not there.
  workspace.undo(false);
  expect(await run()).toContain('finger.spin(FORWARD)');

  const stored = motor.toJSON();
  manager.deleteSpecificDevices([motor]);
  // A program makes sense without this spin, so the block is left out, the console says which one,
  // and the rest still has to pass the compilers in run.
  expect(await run()).not.toContain('spin(');
  expect(output.consoleToString()).toMatch(/Left out: spin finger.*This robot has no “finger”/);
  new DeviceObject(motor.deviceType, stored, true).addBufferedDevice();
  expect(await run()).toContain('finger.spin(FORWARD)');

  // A virtual robot has other motors.
  await appState.setAppState({ targetMode: 'Virtual' });
  settle();
  // The block is disabled and not deleted, so it can be enabled again as soon as the physical
  // robot with its motor is back.
  expect(blockOf('spin').isEnabled()).toBe(false);
  await appState.setAppState({ targetMode: 'Physical' });
  settle();
  expect(blockOf('spin').isEnabled()).toBe(true);

  // Without the answer, the loop would go on for ever.
  const until = workspace.newBlock(`${id}_control_wait_until`);
  const bumps = workspace.newBlock(`${id}_sensing_pressing_bumper`);
  // A new block hangs on nothing, so the question goes into the loop and the loop under the spin
  // by hand. Were one of them left loose, the refusal below would have no reason to come.
  until.getInput('CONDITION')?.connection?.connect(bumps.outputConnection!);
  blockOf('spin').nextConnection?.connect(until.previousConnection!);
  bumps.setFieldValue(addDevice('Bumper', [8], { name: 'nose' }).name, 'BUMPER');
  manager.deleteSpecificDevices(manager.currentConfiguration.filter(({ name }) => name === 'nose'));
  expect(await run()).toMatch(/refused: .*nose/);
  // The question in its condition goes with it. If the loop stayed, the runs below would still be
  // refused because of nose.
  until.dispose();

  teach(eye, 'RED');
  expect(await run()).toMatch(/refused: .*SKY/);
  teach(eye, 'RED', 'SKY');
  expect(await run()).toContain('eye__SKY)');

  // The other camera knows GREEN and no SKY, so the colour in the block has to change along with
  // the camera. A single undo then brings back both, which takes both changes in one step.
  blockOf('look').setFieldValue('back', 'VISION');
  await settled();
  expect(await run()).toContain('back__GREEN)');
  workspace.undo(false);
  expect(await run()).toContain('eye__SKY)');
});

test("a program for Torra's workcell", async () => {
  const { robot, open, run } = await startLine('torra');
  const { configureRobot } = await import('./robots/configured');
  const { RerozIonfigManager: manager } = await import('@pelmora/robot-config');
  await configureRobot('Torra');
  await robot.devices?.();
  const hats = ['signalTower_bumper_pressed', 'control_stopped'].map(
    (event) => `wendal_events_when_${event}`,
  );
  open([block(robot.startHat)], ...hats.map((type) => [block(type)]));
  // The arm and the signal tower are found by their class, whatever their names are. The two hats
  // stay in the workspace, and run still has to get a program from it that the compilers accept.
  manager.deleteSpecificDevices(
    manager.currentConfiguration.filter((each) => /wendal_arm|signal_tower/.test(each.deviceType.class)),
  );
  expect(await run()).toContain('when_started1');
});

test('a program for Pello', async () => {
  const { robot, open, run } = await startLine('pello');
  const { emptyRobot, addDevice } = await import('./robots/configured');
  const { DeviceObject, RerozIonfigManager: manager } = await import('@pelmora/robot-config');
  await emptyRobot('Pello', { lang: 'python' });
  await robot.devices?.();
  const motor = addDevice('Motor', [1]);
  open([block(robot.startHat), block('pello_motion_spin', {}, { MOTOR: motor.name })]);
  expect(await run()).toContain(`${motor.name}.spin(`);
  motor.name = 'claw';
  expect(await run()).toContain('claw.spin(');
  // Taken after the new name is given and before the motor is deleted. So it comes back as claw,
  // and the block that was left out meanwhile spins it again.
  const stored = motor.toJSON();
  manager.deleteSpecificDevices([motor]);
  expect(await run()).not.toContain('spin(');
  new DeviceObject(motor.deviceType, stored, true).addBufferedDevice();
  expect(await run()).toContain('claw.spin(');
});

test('a program for Sarvik', async () => {
  const { robot, open, run } = await startLine('sarvik');
  const { projectManager } = await import('../src/FileSys/ProjectManager');
  const { GlobalEventSystem } = await import('../src/GlobalEventSystem');
  const { taughtAIVision } = await import('./robots/configured');
  const project = { aiVisionSettings: taughtAIVision };
  // The getter answers this one object for the whole test, and teach exchanges the settings inside
  // it. The event comes after the exchange, so whoever reads the project because of it finds the
  // new colours.
  vi.spyOn(projectManager, 'currentProject', 'get').mockReturnValue(project as never);
  const teach = (...names: string[]) => {
    const colors = names.map((name, index) => ({ ...taughtAIVision.colors[0]!, id: index + 1, name }));
    project.aiVisionSettings = { ...taughtAIVision, codes: [], colors };
    GlobalEventSystem.fireEvent('ProjectData.AIVisionConfigUpdate');
  };
  teach('red', 'blue');
  open([block(robot.startHat), block('sarvik_aivision_get_data', {}, { SIGNATURE: 'COLOR_blue' })]);
  expect(await run()).toContain('get_data(COLOR_blue');
  teach('red', 'sky');
  expect(await run()).toContain('get_data(COLOR_sky');
  // In one visit the colour goes, and the next one gets its number in the camera.
  const { AIVisionSession } = await import('../packages/robot-config/AIVisionUtility/AIVisionSession');
  // Here number 2 ends up with another name as well, but with a deletion in between. From blue to
  // sky the block had to follow, from sky to grass it must not, so comparing numbers before and
  // after is not enough.
  const session = new AIVisionSession({ isConnected: false } as never, project.aiVisionSettings, () => '');
  session.onDeleteColor(2);
  session.onAddColor();
  session.updateColorConfig(2, { ...taughtAIVision.colors[0], id: 2, name: 'grass' });
  project.aiVisionSettings = { ...taughtAIVision, ...session.grabCurrentConfig() } as never;
  GlobalEventSystem.fireEvent('ProjectData.AIVisionConfigUpdate');
  expect(await run()).toMatch(/refused: .*sky/);
});

test('a My Block without its definition', async () => {
  const { robot, open, run } = await startLine('kelda');
  const { PRINTCONSOLECONTROLLER: output } = await import('../src/controls/console');
  const { hasAttachedBlocks } = await import('../src/BlockEditor/Core/programChecks');
  const jump = myBlock('jump', { height: 'n' });
  const workspace = open([block(robot.startHat), jump.call(3)], [jump.hat, block('kelda_control_wait')]);
  expect(await run()).toContain('jump');
  expect(output.consoleToString()).not.toContain('Left out');

  // With false, the blocks under the definition go with it, here the wait. The call hangs under
  // the start hat in the other script and stays, which is why there are still attached blocks
  // afterwards.
  workspace.getBlocksByType('procedures_definition', false)[0]?.dispose(false);
  await settled();
  expect(hasAttachedBlocks()).toBe(true);
  expect(await run()).not.toContain('jump');
  expect(output.consoleToString()).toMatch(/Left out: jump 3.*does not say what “jump” does/);

  workspace.undo(false);
  await settled();
  expect(await run()).toContain('jump');
});

test('a sound for Kelda', async () => {
  const { robot, open, run, settle } = await startLine('kelda');
  const { projectManager } = await import('../src/FileSys/ProjectManager');
  const siren = { name: 'siren', url: 'https://sounds.example/siren.mp3' };
  const bell = { ...siren, name: 'bell' };
  const project = { keldaSounds: [siren, bell] };
  vi.spyOn(projectManager, 'currentProject', 'get').mockReturnValue(project as never);
  // A project has other things with names, too.
  const blocks = (await import('../src/BlockEditor/blockSet')).currentBlockSet()!;
  const { things = () => [] } = blocks;
  blocks.things = () => [...things(), { owner: project, field: 'PICTURE', names: [] }];
  open([block(robot.startHat), block('kelda_sounds_play_sound', {}, { SOUND: 'siren' })]);
  // Both sounds have the same url, so that cannot tell which of them is now the horn; it has
  // siren's place in the list. A plain object announces no change, so settle is called by hand.
  project.keldaSounds = [{ ...siren, name: 'horn' }, bell];
  settle();
  expect(await run()).toContain('play_pelmora_sound("horn")');
  // No settle this time: run has to notice by itself that the sound is gone.
  project.keldaSounds = [];
  expect(await run()).toMatch(/refused: .*horn/);
});

test.each(['Kelda', 'Torra', 'Mibo'] as const)(
  'every block of a %s follows its device to a new name',
  async (line) => {
    const { robot, open } = await startLine(line.toLowerCase() as Lowercase<typeof line>);
    const { emptyRobot, addDevice, lineTypes } = await import('./robots/configured');
    const { currentPalette } = await import('../src/HelpSystem/programs');
    const { BlockEditor } = await import('../src/BlockEditor/BlockEditorAccess');
    await emptyRobot(line);
    await robot.devices?.();
    const followed: string[] = [];
    const left: string[] = [];
    for (const { label, name, portRequirement } of lineTypes().filter((each) => !each.lockedName)) {
      // Emptied for each type, so that the ports from 1 on are free and no earlier device is still
      // called renamed. A type that needs three ports gets 1, 2 and 3.
      await emptyRobot(line);
      const device = addDevice(
        label ?? name,
        Array.from({ length: portRequirement }, (_, index) => index + 1),
      );
      const workspace = open([block(robot.startHat)]);
      for (const entry of (await currentPalette()).entries.values())
        BlockEditor.Xml.domToBlock(entry, workspace);
      const typesWith = (value: string) =>
        workspace
          .getAllBlocks(false)
          .filter((each) => BlockEditor.namingFields(each).some((field) => field.getValue() === value))
          .map(({ type }) => type);
      const before = device.name;
      device.name = 'renamed';
      followed.push(...typesWith('renamed'));
      left.push(...typesWith(before));
    }
    // If no block had a field that names a device, nothing would be left with the old name either,
    // and the check below would pass without having seen anything.
    expect(followed.length).toBeGreaterThan(20);
    expect(left).toEqual([]);
  },
);

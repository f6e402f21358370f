// @vitest-environment jsdom
import type { BlockEditorWorkspaceController } from '@pelmora/blockeditor-component';
import { DeviceObject, RerozIonfigManager as manager, VirtualRCManager } from '@pelmora/robot-config';
import { afterEach, describe, expect, test } from 'vitest';
import { everyVariant, filledBlock, registeredTypes } from '../../../tests/blocks/everyBlock';
import { addDevice, configureRobot, emptyRobot } from '../../../tests/robots/configured';
import { appState } from '../../AppInfo';
import { BlockEditor, type Blockly } from '../BlockEditorAccess';
import { blockSet as kelda } from '../Blocks/Kelda';
import { blockSet as mibo } from '../Blocks/Mibo';
import { pelloBlocks as pello } from '../Blocks/Pello/Pello_Blocks';
import { blockSet as torra } from '../Blocks/Torra';
import { addMainController } from '../Core/registry';
import { Kelda_ConfigData } from './Kelda_ConfigData';
import { Mibo_ConfigData } from './Mibo_ConfigData';
import { Pello_ConfigData } from './Pello_ConfigData';
import { PG_ConfigData } from './PG_ConfigData';
import { Torra_ConfigData } from './Torra_ConfigData';

/**
 * The tests share one workspace that is never shown; afterEach empties it, so no block of one test
 * reaches the next.
 */
const workspace = new BlockEditor.Workspace();
// The controller has nothing but its workspace, so the cast must go through unknown, and code that
// reads another member here gets undefined.
addMainController({ blockEditorWorkspace: workspace } as unknown as BlockEditorWorkspaceController);
/**
 * Taken before a test can change it, because the virtual robot test sets targetMode and the tests
 * after it need the usual state back.
 */
const usual = appState.getAppState();

afterEach(async () => {
  BlockEditor.Events.withoutEvents(() => workspace.clear());
  await appState.setAppState(usual);
});

/**
 * Compares whole values, not parts of them. Fields without a name, such as plain labels, do not
 * count, even if their text equals the device's name.
 */
const holds = (block: Blockly.Block, name: string) =>
  [...block.getFields()].some((field) => field.name && field.getValue() === name);
/**
 * Names each type once, so that a failure lists the types concerned and not every variant of them.
 */
const typesOf = (blocks: Blockly.Block[]) => [...new Set(blocks.map(({ type }) => type))];

// The first prefix also builds the block types expected further down, so the line's own prefix
// must come before a second one such as wendal.
describe.each([
  ['Kelda', kelda, Kelda_ConfigData, ['kelda']],
  ['Torra', torra, Torra_ConfigData, ['torra', 'wendal']],
  ['Mibo', mibo, Mibo_ConfigData, ['mibo']],
] as const)('every block of %s', (line, blockSet, configData, prefixes) => {
  // The robot comes first because the drop-down rows are read from the configuration: blocks made
  // before it would be offered placeholders instead of devices. Each test calls this anew, as the
  // workspace was emptied in between.
  async function everyBlock() {
    const devices = await configureRobot(line);
    configData.init();
    blockSet.create();
    const blocks = BlockEditor.Events.withoutEvents(() =>
      registeredTypes(...prefixes).flatMap((type) => everyVariant(workspace, type)),
    );
    return { devices, blocks };
  }

  test('follows the new name of its device', async () => {
    const { devices, blocks } = await everyBlock();
    for (const device of devices.filter(({ deviceType }) => !deviceType.lockedName)) {
      const old = device.name;
      // Collected before the rename, since afterwards the fields should no longer hold the old
      // name and the users could not be found by it.
      const users = blocks.filter((block) => holds(block, old));
      device.name = `My${old}`;
      // Checked right after the assignment with no wait, so the blocks must follow within the
      // rename itself. With Motor1 renamed to MyMotor1, a block still holding Motor1 is listed by
      // its type.
      expect(typesOf(users.filter((block) => !holds(block, device.name))), old).toEqual([]);
    }
  });

  test('is off while its device is gone, and no other is', async () => {
    const { devices, blocks } = await everyBlock();
    // Filters the same array each time, so the order is stable and two results can be compared
    // with toEqual.
    const on = () => blocks.filter((block) => block.isEnabled());
    // Blocks that are off although the whole robot is configured are left out, as they say nothing
    // about a deletion.
    const before = on();
    // Each round deletes one device and puts it back at the end; the next round relies on a
    // complete robot.
    for (const device of devices) {
      const users = before.filter((block) => holds(block, device.name));
      const { class: deviceClass } = device.deviceType;
      // Must be taken before the deletion, because the device is rebuilt from it below.
      const stored = device.toJSON();
      manager.deleteSpecificDevices([device]);
      const off = before.filter((block) => !block.isEnabled());
      // These blocks went off without holding the device's name, which is right only for blocks
      // that need a drivetrain or a controller without naming it.
      const unnamed = typesOf(off.filter((block) => !users.includes(block)));
      // For other classes the lookup gives undefined, so the filter below keeps each unnamed type
      // and the list has to be empty. For a smartdrive, mibo_drivetrain_turn matches _drivetrain
      // and is dropped from the list.
      const words = {
        smartdrive: /_drive_|_drivetrain|_driving/,
        controller: /(sensing|events)_\w*(controller|button|joystick|axis)/,
      }[deviceClass];
      expect(typesOf(users.filter((block) => block.isEnabled())), device.name).toEqual([]);
      expect(
        unnamed.filter((type) => !words?.test(type)),
        device.name,
      ).toEqual([]);
      // The filter above would also pass if nothing had gone off, so one block that must be off is
      // named for each of the two classes.
      if (deviceClass === 'smartdrive') expect(unnamed).toContain(`${prefixes[0]}_drivetrain_drive_for`);
      if (deviceClass === 'controller')
        expect(unnamed).toContain(`${prefixes[0]}_sensing_controller_is_enabled`);
      // A new object takes the old one's place. The old one stays in devices, which does no harm,
      // since each entry is deleted just once.
      new DeviceObject(device.deviceType, stored, true).addBufferedDevice();
      expect(on(), device.name).toEqual(before);
    }
  });
});

test('deleting a motor called "left" leaves the turns to the left alone', async () => {
  await emptyRobot('Mibo');
  Mibo_ConfigData.init();
  mibo.create();
  // Without a drivetrain the turn block would be off for that reason, whatever became of the
  // motor.
  addDevice('Drivetrain', [2, 3]);
  const motor = addDevice('Motor', [1], { name: 'left' });
  const [spin, turn] = ['mibo_motion_spin', 'mibo_drivetrain_turn'].map((type) =>
    filledBlock(workspace, type),
  );
  // The direction's value now equals the motor's name. Matching names in any field, rather than in
  // those that keep devices, would switch this block off too.
  turn?.setFieldValue('left', 'TURNDIRECTION');
  manager.deleteSpecificDevices([motor]);
  expect([spin?.isEnabled(), turn?.isEnabled()]).toEqual([false, true]);
});

test('directions and cylinders show their new names, keep their values, and leave nothing to undo', async () => {
  await emptyRobot('Torra');
  Torra_ConfigData.init();
  torra.create();
  const [motor, pneumatic] = [addDevice('Motor', [1]), addDevice('Pneumatic', [2])];
  const fields = BlockEditor.Events.withoutEvents(() => {
    const direction = filledBlock(workspace, 'torra_motion_spin').getField('DIRECTION');
    const cylinder = filledBlock(workspace, 'wendal_pneumatics_cylinder').getField('CYLINDER');
    // The third cylinder is not the first row, so a refresh that fell back to the first one would
    // show in the value.
    cylinder?.setValue('cylinder3');
    return [direction, cylinder];
  });
  // Lets timers already waiting run first, so that anything they add to the undo stack is cleared
  // too and the last check sees just the renames.
  await new Promise((resolve) => setTimeout(resolve));
  workspace.clearUndo();
  motor.setting = { ...motor.setting, fwd: 'open' };
  pneumatic.setting = { ...pneumatic.setting, cylinder3: 'gate' };
  // Direction names are looked up by the motor's name. A block that kept the old name would find
  // none and show the usual word for forward instead of "open".
  motor.name = 'Claw';
  // Waits for a frame and then a timer, so that a refresh put off until the next frame is done
  // before the fields are read.
  await new Promise((resolve) => requestAnimationFrame(() => setTimeout(resolve)));
  expect(fields.map((field) => [field?.getText(), field?.getValue()])).toEqual([
    ['open', 'fwd'],
    ['gate', 'cylinder3'],
  ]);
  // A refresh that recorded its new labels as changes would leave a step here that the user never
  // made.
  expect(workspace.getUndoStack()).toEqual([]);
});

test('rows hold the Python name, and a placeholder stands in for none', async () => {
  await emptyRobot('Kelda');
  expect(Kelda_ConfigData.getMotorOptions()).toEqual([['NO OPTIONS', 'NO OPTIONS', 'NO OPTIONS']]);
  // Validity is asked of the devices and not of the rows, so the placeholder is offered but does
  // not count as a motor.
  expect(Kelda_ConfigData.isValidMotor('NO OPTIONS')).toBe(false);
  addDevice('Motor', [3]);
  addDevice('Motor', [1], { name: 'Claw' });
  // The rows follow the order of adding, not the ports. A given name such as Claw stays as it is
  // in Python, while Motor3 becomes motor_3.
  expect(Kelda_ConfigData.getMotorOptions()).toEqual([
    ['Motor3', 'Motor3', 'motor_3'],
    ['Claw', 'Claw', 'Claw'],
  ]);
});

test('a camera offers what it was taught, and settings that cannot be read count as nothing taught', async () => {
  await emptyRobot('Kelda');
  addDevice('AIVision', [1], { setting: { config: '{broken' } });
  addDevice('AIVision', [2], {
    setting: { config: '{"colors":[{"name":"RED"}],"AIObjects":true,"aiModelDropDownValue":1}' },
  });
  const offered = (name: string) =>
    Kelda_ConfigData.getAIVisionSignatureOptions(name).map(([, value]) => value);
  // For AIVision2 the missing tags leave an empty name that is filtered out, so RED and AI
  // Classifications remain. AIVision1 has no names at all and gets the one row for nothing taught.
  expect(['AIVision1', 'AIVision2'].map(offered)).toEqual([['SELECT_A_SIG'], ['RED', 'AI Classifications']]);
  expect(['AIVision1', 'AIVision2', 'Gone'].map(Kelda_ConfigData.getAIModel)).toEqual([null, 1, 0]);
  // The score is added last, and just when the line has it and some AI Vision sensor classifies
  // objects, as AIVision2 does. Otherwise the list ends with tagID.
  expect(
    [Kelda_ConfigData, Mibo_ConfigData].map((data) => data.getAIVisionObjectDropdowns().at(-1)?.[1]),
  ).toEqual(['score', 'tagID']);
  const code = (name: string) => Kelda_ConfigData.getSelectedGameElementCode('RED_BALL', 'cpp', name);
  // AIVision1 has no model, so the line's first model is searched; it has no RED_BALL and the
  // answer is empty. AIVision2 finds the row in its own model and takes the C++ column.
  expect(['AIVision1', 'AIVision2'].map(code)).toEqual(['', 'redBall']);
});

test.each([
  ['Trundle', [1, 2, 3, 4], ['drivetrain_drive', 'sensing_crash', 'bumper', 'magnet', 'eye']],
  ['Zipster', [4, 1], ['drivetrain_drive', 'sensing_crash']],
  ['Robot Arm', [1, 3, 4], ['motion_spin', 'magnet', 'eye']],
  ['Motor', [1], ['motion_spin']],
  ['Eye', [], ['eye']],
])('Pello: deleting the %s switches off the blocks of its parts', async (type, ports, parts) => {
  await emptyRobot('Pello');
  Pello_ConfigData.init();
  pello.create();
  const device = addDevice(type, ports);
  const blocks = registeredTypes('pello').map((each) => filledBlock(workspace, each));
  // Brings the blocks up to date with the robot, so that those without a device are off already
  // and are not counted as switched off by the deletion.
  Pello_ConfigData.onRerozIonfigChange();
  const running = blocks.filter((block) => block.isEnabled());
  manager.deleteSpecificDevices([device]);
  const off = typesOf(running.filter((block) => !block.isEnabled()));
  const kinds = [
    'drivetrain_drive',
    'sensing_crash',
    'motion_spin',
    'bumper',
    'magnet',
    'eye',
    'control_',
    'when_started',
  ];
  // The result keeps the order of kinds, so the parts in the table must follow it too. The last
  // two kinds appear in no row: blocks that need no device must stay on.
  expect(kinds.filter((kind) => off.some((each) => each.includes(kind)))).toEqual(parts);
});

test('the parts of a preset build count as devices', async () => {
  await emptyRobot('Pello');
  addDevice('Robot Arm', [1, 3, 4]);
  const { isCustomConfig, hasDrivetrain, hasMagnet, getMotorOptions, getMotorDirectionOptions } =
    Pello_ConfigData;
  expect([isCustomConfig(), hasDrivetrain(), hasMagnet()]).toEqual([false, false, true]);
  expect(getMotorOptions().map(([, value]) => value)).toEqual(['arm', 'base']);
  // The position of a row does not tell its direction: here the first one is the reverse. The
  // motor is also found as "Base", although its row holds "base".
  expect(getMotorDirectionOptions('Base')).toEqual([
    ['right', 'rev'],
    ['left', 'fwd'],
  ]);
});

test('a virtual robot offers the devices of its model, in lower case and with their own directions', async () => {
  await emptyRobot('Mibo');
  await appState.setAppState({ targetMode: 'Virtual' });
  // The lists below are read from the current model, so it must be chosen before they are asked
  // for.
  VirtualRCManager.setCurrentModel('lumoraEnhMaze');
  expect(PG_ConfigData.getDistanceSensorList().map(([, value]) => value)).toEqual(
    expect.arrayContaining(['leftdistance', 'rightdistance']),
  );
  // This model has no bumper, so the placeholder row comes back, with two texts here and not
  // three.
  expect(PG_ConfigData.getOptionsList('bumper')).toEqual([['NO OPTIONS', 'NO OPTIONS']]);
  // No motor is configured on the robot, so no names given by a user can hide the model's words or
  // the usual ones.
  VirtualRCManager.setCurrentModel('minster24');
  // Outside the simulator edition only Torra takes a virtual motor's words.
  expect(
    [Torra_ConfigData, Mibo_ConfigData].map((data) => data.getMotorDirectionOptions('armmotor')[0]),
  ).toEqual([
    ['up', 'fwd'],
    ['forward', 'fwd'],
  ]);
});

// @vitest-environment jsdom
import { RerozIonfigManager, VirtualRCManager } from '@pelmora/robot-config';
import { expect, test } from 'vitest';
import { virtualModels } from '../../packages/robot-config/Manager/virtualRobots';
import { everyVariant, paletteTypes } from '../../tests/blocks/everyBlock';
import { configureRobot, emptyRobot } from '../../tests/robots/configured';
import { appState } from '../AppInfo';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { blockSet as kelda } from '../BlockEditor/Blocks/Kelda';
import { blockSet as mibo } from '../BlockEditor/Blocks/Mibo';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { simWindowController } from '../SimWindow/SimWindowController';
import { createPlaygroundMonitor, getAllSensorValues, playgroundSensorLookup } from './playground';

/**
 * Configures every device first and then renames the distance sensors. The capital letter is the
 * point: the rows' keys begin with the name in lower case, so the lookup has to convert what the
 * block holds.
 */
async function namedLikeVirtual(line: 'Kelda' | 'Mibo') {
  await configureRobot(line);
  for (const device of RerozIonfigManager.currentConfiguration) {
    if (device.deviceType.class === 'distance') device.name = 'Distance';
  }
}

// Each case gives the line, a label for the title, the function that sets up the robot, the block
// set and a pattern for the virtual models to go through.
test.each([
  ['Kelda', 'no devices', emptyRobot, kelda, /^(halvard|rendal)/],
  ['Kelda', 'every device', configureRobot, kelda, /^(halvard|rendal)/],
  ['Mibo', 'no devices', emptyRobot, mibo, /^minster/],
  ['Mibo', 'every device', configureRobot, mibo, /^minster/],
  ['Mibo', 'a sensor named like the virtual one', namedLikeVirtual, mibo, /^minster/],
] as const)(
  'every check box of a virtual %s with %s has a row to show',
  async (line, _, robot, set, models) => {
    // Failures are collected over all models and compared at the end, so one run lists them all,
    // and a set keeps repeats out.
    const dead = new Set<string>();
    let boxes = 0;
    for (const robotModel of virtualModels.filter((model) => models.test(model))) {
      await appState.setAppState({ targetMode: 'Virtual', robotModel });
      await robot(line);
      VirtualRCManager.setCurrentModel(robotModel);
      set.create();
      const workspace = new BlockEditor.Workspace();
      // No snapshot is passed: the rows have to exist before a playground has sent its first
      // values.
      const rows = getAllSensorValues(undefined);
      const blocks = BlockEditor.Events.withoutEvents(() =>
        paletteTypes(set.toolbox()).flatMap((type) => everyVariant(workspace, type)),
      );
      // Blocks without a check box can't be chosen for the monitor, so they need no row.
      for (const block of blocks.filter((each) => each.checkboxInFlyout)) {
        boxes++;
        const fields = Object.fromEntries(
          [...block.getFields()].map((field) => [field.name, field.getValue()]),
        );
        const key = playgroundSensorLookup(block.type, fields);
        // Two failures count here: a block that has no key, and a key under which the current
        // robot has no row.
        if (!key || !rows[key]) dead.add(`${block.type} ${key}`);
      }
      workspace.dispose();
    }
    expect([...dead]).toEqual([]);
    // Without this the test would also pass if no check boxes were found, since the set of
    // failures would be empty too.
    expect(boxes).toBeGreaterThan(50);
  },
);

// The mode has to be virtual, otherwise the monitor returns no rows and the timer reads as NaN.
// After the window closes, the snapshot is dropped and the timer falls back from 7 to 0.
test('the last values of a playground go with it', async () => {
  await appState.setAppState({ targetMode: 'Virtual' });
  const monitor = createPlaygroundMonitor();
  const timer = () => Number(monitor.getSensorValues().brainTimer?.value);
  GlobalEventSystem.fireEvent('LumoraWindow.WorldSensors', { timer: 7, devices: {} });
  expect(timer()).toBe(7);
  simWindowController.onWindowClose();
  expect(timer()).toBe(0);
});

// @vitest-environment jsdom
import { RerozIonfigManager } from '@pelmora/robot-config';
import { beforeEach, expect, test, vi } from 'vitest';
import { appState } from '../AppInfo';
import { generationBlocksPort } from '../controls/blockEditor';
import { MODALCONTROL } from '../controls/dialogs';
import { CompatibilityManager } from './CompatibilityManager';

/** The enabled blocks of the program, by type. */
let enabled: Record<string, number> = {};
/**
 * Strictly more than the limit, as the manager expects: with 0 one block is enough, with 3 it
 * takes four. A type that is not listed counts as 0.
 */
const hasMultipleOfBlock = (type: string, most: number) => (enabled[type] ?? 0) > most;
const blocks = {
  hasMultipleOfBlock,
  hasMultipleWhenStarteds: (most: number) => hasMultipleOfBlock('mibo_events_when_started', most),
  hasMiboGen2Blocks: vi.fn(() => false),
  disableMiboGen2Blocks: vi.fn(() => true),
  disableWhenStarteds: vi.fn(() => false),
};
generationBlocksPort.connect(blocks);
const manager = new CompatibilityManager();

/**
 * Gives only the device class and the setting, which is what the manager's own filters read.
 * Without arguments the robot has no devices.
 */
const configure = (...devices: [deviceClass: string, setting: object][]) =>
  vi
    .spyOn(RerozIonfigManager, 'currentConfiguration', 'get')
    .mockReturnValue(
      devices.map(([deviceClass, setting]) => ({ deviceType: { class: deviceClass }, setting })) as never,
    );

// The text test leaves the mode at Text and the switch test leaves the generation at First, so
// both are set again each time.
beforeEach(async () => {
  enabled = {};
  configure();
  await appState.setAppState({ mode: 'Blocks', targetGen: 'Second' });
});

// The expected pair is for First, then Second. Three hats are still within the limit, since 3 > 3
// is false. A smart gyro matters only on the way to Second, whereas the integrated one and a
// controller setting such as Motor1 count in both directions.
test.each([
  ['three start hats', { mibo_events_when_started: 3 }, [], [false, false]],
  ['four start hats', { mibo_events_when_started: 4 }, [], [true, true]],
  ['a brain button block', { mibo_sensing_brain_button_pressed: 1 }, [], [true, true]],
  ['a drivetrain with a gyro', {}, [['smartdrive', { gyroType: 'smart' }]], [false, true]],
  ['a drivetrain on the built-in sensor', {}, [['smartdrive', { gyroType: 'integrated' }]], [true, true]],
  [
    'L3 and R3 in use',
    {},
    [
      ['motor', {}],
      ['controller', { l3r3: 'Motor1' }],
    ],
    [true, true],
  ],
] as const)(
  '%s: whether the first and the second generation need a conversion',
  (_, counts, devices, needed) => {
    enabled = counts;
    configure(...(devices as unknown as [string, object][]));
    expect([manager.conversionNeeded('First'), manager.conversionNeeded('Second')]).toEqual(needed);
  },
);

test('a text project is not judged by its blocks', async () => {
  enabled = { mibo_events_when_started: 9, mibo_events_when_brain_button: 1 };
  await appState.setAppState({ mode: 'Text' });
  expect(manager.conversionNeeded('First')).toBe(false);
  // The flag is worked out by the conversionNeeded call just above, so the order of these two
  // lines matters.
  expect(manager.changingBrainEventButtons).toBe(false);
});

// Four hats make the conversion necessary, so the question is asked both times.
test('a cancelled switch changes nothing; a confirmed one tells what it changed', async () => {
  enabled = { mibo_events_when_started: 4 };
  const ask = vi.spyOn(MODALCONTROL, 'showGenConversion');
  ask.mockImplementationOnce((_message, _link, answer) => answer('cancel'));
  await manager.onSwitchVariant('Second', 'First', 'user');
  expect(appState.getAppState().targetGen).toBe('Second');
  // Has to be checked before the second switch, which does call this mock.
  expect(blocks.disableMiboGen2Blocks).not.toHaveBeenCalled();

  const tell = vi.spyOn(MODALCONTROL, 'showVersionConversionChanges').mockImplementation(() => {});
  ask.mockImplementationOnce((_message, _link, answer) => answer('continue'));
  await manager.onSwitchVariant('Second', 'First', 'user');
  expect(appState.getAppState().targetGen).toBe('First');
  // Only one message is expected, because disableMiboGen2Blocks answers true, disableWhenStarteds
  // answers false and no devices are configured.
  expect(tell).toHaveBeenCalledWith(['Compatibility - Blocks Disabled'], 'Compatibility - Changes');
});

// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { MODALCONTROL } from '../../controls/dialogs';
import type { PelloDibbitInterface } from '../../HardwareInterface/PelloDibbit/PelloDibbitInterface';
import { UpdateNeededOptions } from '../../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../../HardwareInterface/types/RobotInfo';
import { explainNoUpdate, startUpdate } from './smallRobotUpdates';

// Hoisted above the imports, so the product line is already set when the imported modules are
// first evaluated.
vi.hoisted(() => {
  Object.assign(import.meta.env, { VITE_PRODUCT_LINE: 'pello' });
});

const { NeedsUpdate, Unsure } = UpdateNeededOptions;

// The fake changes its own info during the bootloader update: the firmware need goes from
// NeedsUpdate to Unsure. The message about the first part must still come, so the need known at
// the start has to count.
test('old software comes after the bootloader, also when the server is away by then', async () => {
  const info = { robotNeedsBootloaderUpdate: NeedsUpdate, robotNeedsFirmwareUpdate: NeedsUpdate };
  startUpdate({
    getRobotInfo: () => info,
    isBrainConnected: () => true,
    async updateBootloader() {
      info.robotNeedsFirmwareUpdate = Unsure;
      return 0;
    },
  } as unknown as PelloDibbitInterface);
  const shown = () => MODALCONTROL.store.get().dialog!;
  // Presses the last button of the first dialog, which lets the update begin.
  MODALCONTROL.press(shown(), shown().buttons!.at(-1)!);
  // The dialog may be absent or have no buttons for a while, hence the wait for one that can be
  // answered.
  await vi.waitFor(() => expect(shown()?.buttons).toBeDefined());
  expect(shown().message).toMatch(/^The first part is done/);
});

// Both ways of telling are replaced by spies that write to one array, so the order of the answers
// is checked too. The undefined info is what updateRobot passes on when no robot is held.
test('only a brain whose old bootloader takes no update from here is sent to the classroom app', () => {
  const told: string[] = [];
  vi.spyOn(MODALCONTROL, 'showPelloOutOfDate').mockImplementation(() => void told.push('classroom app'));
  vi.spyOn(MODALCONTROL, 'alert').mockImplementation(() => told.push('teacher') as never);
  for (const robotNeedsBootloaderUpdate of [NeedsUpdate, Unsure])
    explainNoUpdate({ canUpdate: false, robotNeedsBootloaderUpdate } as RobotInfo);
  explainNoUpdate(undefined);
  expect(told).toEqual(['classroom app', 'teacher', 'teacher']);
});

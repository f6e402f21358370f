// @vitest-environment jsdom
import { expect, test, vi } from 'vitest';
import { MODALCONTROL } from '../../controls/dialogs';
import { UpdateNeededOptions } from '../../HardwareInterface/types/HWEnums';
import type { RobotInfo } from '../../HardwareInterface/types/RobotInfo';
import { explainNoUpdate } from './smallRobotUpdates';

vi.hoisted(() => {
  Object.assign(import.meta.env, { VITE_PRODUCT_LINE: 'pello' });
});

test('only a brain whose old bootloader takes no update from here is sent to the classroom app', () => {
  const told: string[] = [];
  vi.spyOn(MODALCONTROL, 'showPelloOutOfDate').mockImplementation(() => void told.push('classroom app'));
  vi.spyOn(MODALCONTROL, 'alert').mockImplementation(() => told.push('teacher') as never);
  const { NeedsUpdate, Unsure } = UpdateNeededOptions;
  for (const robotNeedsBootloaderUpdate of [NeedsUpdate, Unsure])
    explainNoUpdate({ canUpdate: false, robotNeedsBootloaderUpdate } as RobotInfo);
  explainNoUpdate(undefined);
  expect(told).toEqual(['classroom app', 'teacher', 'teacher']);
});

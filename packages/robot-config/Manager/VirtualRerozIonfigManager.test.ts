/*
 * Covers how the current playground model decides the Python module a program imports and the
 * devices on offer; the model is module-wide state that outlives a case, so each case sets its own
 * first.
 */
import { expect, it, vi } from 'vitest';
import { VirtualRerozIonfigManager as manager, VirtualRCManager as robot } from './VirtualRerozIonfigManager';

it.each([
  ['rendal26', 'pelmora_halvard'],
  ['minster24', 'pelmora_minster'],
  ['a robot of next year', 'pelmora_lumora'],
])('a program for %s imports %s', (model, module) => {
  robot.setCurrentModel(model);
  expect(manager.getVirtualRobotImport()).toBe(module);
});

it('changes the devices with the robot and tells each listener once', () => {
  const heard = vi.fn();
  manager.addModelChangeListener(heard);
  // The repeated registration must add nothing, or the single change below would be heard twice.
  manager.addModelChangeListener(heard);
  robot.setCurrentModel('lumora');
  manager.removeModelChangeListner(heard);
  expect(heard).toHaveBeenCalledOnce();
  expect(robot.getDevicesOfType('optical').map(({ pyName }) => pyName)).toEqual(['front_eye', 'down_eye']);
  expect(robot.getDevicesOfType('crane')).toEqual([]);
});

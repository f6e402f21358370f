import { type DriveMode, driveModes } from '../Declarations/controllerLayout';
import { configuration, ofClass } from './configuration';
import type { DeviceObject } from './DeviceObject';

/** The buttons that a handheld controller can map to a motor, in the order in which a rename looks at them. */
const buttons = ['left', 'right', 'e', 'f', 'l3r3', 'upDown', 'xB'] as const;

export const getConfiguredControllers = (): DeviceObject[] | null =>
  configuration.devices.length > 0 ? ofClass('controller') : null;

export const isControllerConfigured = (): boolean => ofClass('controller').length > 0;

/** What a handheld controller drives: its joysticks and each pair of buttons. @public */
export function getRemoteControlInfo({ setting }: DeviceObject) {
  const has = (key: (typeof buttons)[number]) => Boolean(setting[key]);
  const flags = {
    hasDrive: setting.drive === undefined || !['none', ''].includes(setting.drive),
    hasRight: has('right'),
    hasLeft: has('left'),
    hasE: has('e'),
    hasF: has('f'),
    hasL3R3: has('l3r3'),
    hasUpDown: has('upDown'),
    hasXB: has('xB'),
  };
  return { ...flags, hasConfig: Object.values(flags).some(Boolean) };
}

export const getJoyTypeIndex = (joyType: string): number =>
  Math.max(0, driveModes.indexOf(joyType as DriveMode));

/** Lets the first handheld controller follow the new name of a motor that it drives. */
export function updateControllerMotorName(oldName: string, newName: string): void {
  const [controller] = ofClass('controller');
  const button = buttons.find((key) => controller?.setting[key] === oldName);
  if (controller && button) controller.setting = { ...controller.setting, [button]: newName };
}

/** Renaming a motor renames it for all its buttons, on both controllers. */
export function updateAllButtons(oldName: string, newName: string): void {
  for (const controller of ofClass('controller')) {
    const moving = buttons.filter((key) => controller.setting[key] === oldName);
    if (moving.length === 0) continue;
    controller.setting = {
      ...controller.setting,
      ...Object.fromEntries(moving.map((key) => [key, newName])),
    };
  }
}

/** What the directions of motors and the cylinders of pneumatics are called on the blocks. */
import { RerozIonfigManager, VirtualRCManager } from '@pelmora/robot-config';
import { blockText, type DeviceRow, itemsOf, type PairRow } from './deviceLists';

export const directionRows = (fwdKey: string, revKey: string): PairRow[] => [
  [blockText(fwdKey), 'fwd'],
  [blockText(revKey), 'rev'],
];

/** The names that the user gave the directions of that motor; nothing when it is not configured. */
export function configuredDirections(motorName: string): PairRow[] | undefined {
  const all = RerozIonfigManager.getMotorDirectionNames() ?? {};
  const names = Object.hasOwn(all, motorName) ? all[motorName] : undefined;
  return (
    names && [
      [names.fwd, 'fwd'],
      [names.rev, 'rev'],
    ]
  );
}

export const getVirtualMotorOptions = (): DeviceRow[] =>
  VirtualRCManager.getDevicesOfType('motor').map(({ name }) => [name, name, name]);

/** Without a name, the motor that a new block shows. Blocks store a virtual motor's name in lower case. */
export function motorDirections(motorName: string | null | undefined, withVirtualMotors: boolean): PairRow[] {
  const virtualMotors = withVirtualMotors ? VirtualRCManager.getDevicesOfType('motor') : [];
  const name =
    motorName || virtualMotors[0]?.name || [...itemsOf('motor_group'), ...itemsOf('motor')][0]?.[0] || '';
  const virtual = virtualMotors.find((motor) => motor.name.toLowerCase() === name.toLowerCase())?.directions;
  return (
    configuredDirections(name) ??
    directionRows(
      virtual?.fwd ?? 'com_options_motor_direction_forward',
      virtual?.rev ?? 'com_options_motor_direction_reverse',
    )
  );
}

/** `unnamed` gives the label of a cylinder whose pneumatic is not configured. */
export function cylinderRows(
  pneumaticName: string | null | undefined,
  count: number,
  unnamed: (cylinder: string) => string,
): PairRow[] {
  const all = Object.entries<Record<string, string>>(RerozIonfigManager.getPneumaticCylinderNames() ?? {});
  const names = all.find(([name]) => !pneumaticName || name === pneumaticName)?.[1];
  return Array.from({ length: count }, (_, index) => {
    const cylinder = `cylinder${index + 1}`;
    return [names?.[cylinder] || unnamed(cylinder), cylinder];
  });
}

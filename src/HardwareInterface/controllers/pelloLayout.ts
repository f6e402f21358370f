/** What sits on the construction kit's four ports, by the project's configuration. Ports count from 0 here. */
import { type DeviceObject, RerozIonfigManager } from '@pelmora/robot-config';
import { gearQuotient } from '@pelmora/robot-config/Pello';

export const PORT_COUNT = 4;

export interface PortDevice {
  kind: 'motor' | 'bumper' | 'magnet';
  /** As blocks name it. */
  name: string;
  port: number;
}

export interface PelloLayout {
  /** `ratio`: turns of the motors for one turn of the wheels. */
  drivetrain?: { left: number; right: number; ratio: number };
  devices: PortDevice[];
  /** Percent. The arm's programs begin with the eye's light at this power. */
  eyePower?: number;
}

export type KitDevice = Pick<DeviceObject, 'name' | 'port' | 'setting'> & { deviceType: { class: string } };

function partOf({ name, port, setting, deviceType }: KitDevice): Partial<PelloLayout> {
  const [first = -1, second = -1, third = -1, fourth = -1] = [port].flat().map((each) => Number(each) - 1);
  const kind = deviceType.class;
  switch (kind) {
    case 'trundle':
      return {
        drivetrain: { left: first, right: fourth, ratio: 1 },
        devices: [
          { kind: 'bumper', name: 'bumper', port: second },
          { kind: 'magnet', name: 'magnet', port: third },
        ],
      };
    case 'arm':
      return {
        devices: [
          { kind: 'motor', name: 'arm', port: first },
          { kind: 'magnet', name: 'magnet', port: second },
          { kind: 'motor', name: 'base', port: third },
        ],
        ...(setting.ledPower !== undefined && { eyePower: Number(setting.ledPower) }),
      };
    case 'zipster':
      return { drivetrain: { left: first, right: second, ratio: 1.5 } };
    case 'smartdrive':
      return { drivetrain: { left: first, right: second, ratio: gearQuotient(setting.gearRatio) } };
    case 'motor':
    case 'bumper':
    case 'magnet':
      return { devices: [{ kind, name, port: first }] };
    default:
      return {};
  }
}

export function pelloLayout(
  configured: readonly KitDevice[] = RerozIonfigManager.currentConfiguration,
): PelloLayout {
  const parts = configured.map(partOf);
  const devices = parts
    .flatMap((part) => part.devices ?? [])
    .filter(({ port }) => port >= 0 && port < PORT_COUNT);
  return Object.assign({}, ...parts, { devices });
}

/** -1 when there is no device of that name. A device of its own comes before a build's part of the same name. */
export function portOf(
  name: unknown,
  configured: readonly KitDevice[] = RerozIonfigManager.currentConfiguration,
): number {
  const named = configured.filter((device) => device.name === name);
  const { devices } = pelloLayout([...named, ...configured]);
  return devices.find((device) => device.name === name)?.port ?? -1;
}

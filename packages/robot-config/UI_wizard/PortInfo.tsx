/** The badges that tell which ports a device is plugged into. */
import { ADIArrayMap, BRAIN_TRIPORT, PortTypes } from '../enumerations';
import type { DeviceObject } from '../Manager/DeviceObject';
import type { Port } from '../Manager/DeviceTypes';
import { typeLabel } from '../Manager/names';
import { isExpanderConfigured, portKinds } from '../Manager/ports';
import { RCSettings, translate as t } from '../settings';
import { DeviceIcon } from './controls';

/** What the open project's program calls the device. */
export const shownName = (device: DeviceObject): string => device.getCodeName(RCSettings.TARGET_LANGUAGE);

/** What people read. A device with a fixed name is shown by what it is. */
export function titleOf(device: DeviceObject): string {
  const { lockedName, allowedInstanceCount } = device.deviceType;
  return lockedName && allowedInstanceCount === 1 ? typeLabel(device.deviceType) : shownName(device);
}

const portText = (port: Port | undefined, isADI: boolean): string =>
  (port && String(isADI ? ADIArrayMap[port] : port)) || '+';

/** A smart port is a socket with a notch for the plug's clip; a 3-wire port has its three pins. */
export const PortInfo = ({ portNum, isADI = false }: { portNum: Port | undefined; isADI?: boolean }) => (
  <span className="rc_port">
    <svg viewBox="0 0 36 36" aria-hidden="true">
      {isADI ? (
        <path d="M7 2h22a4 4 0 0 1 4 4v18a4 4 0 0 1-4 4H7a4 4 0 0 1-4-4V6a4 4 0 0 1 4-4ZM11 28v6M18 28v6M25 28v6" />
      ) : (
        <path d="M6 2h24a4 4 0 0 1 4 4v18a4 4 0 0 1-4 4h-6v6H12v-6H6a4 4 0 0 1-4-4V6a4 4 0 0 1 4-4Z" />
      )}
    </svg>
    <span>{portText(portNum, isADI)}</span>
  </span>
);

/** The places of the device's port list, from `index` on, into which something is plugged. */
const placesOf = (device: DeviceObject, index = 0, count = device.port.length) =>
  portKinds(device).flatMap((kind, place) =>
    kind && place >= index && place < index + count
      ? [{ place, port: device.port[place], isADI: kind === PortTypes.adi }]
      : [],
  );

interface Places {
  device: DeviceObject;
  index?: number;
  count?: number;
}

/** Once there is an expander, a letter alone no longer says where a device is: its source stands before it. */
export function PortBadges({ device, index, count }: Places) {
  const places = placesOf(device, index, count);
  const source = device.triportSourcePort || BRAIN_TRIPORT;
  const marked = isExpanderConfigured() ? places.find(({ isADI }) => isADI) : undefined;
  return (
    <span className="rc_badges">
      {places.map((each) => (
        <span key={each.place} className="rc_badge">
          {each === marked && (
            <span className="rc_source">
              {source === BRAIN_TRIPORT ? <DeviceIcon of="brain" /> : <PortInfo portNum={source} />}
            </span>
          )}
          <PortInfo portNum={each.port} isADI={each.isADI} />
        </span>
      ))}
    </span>
  );
}

/** The same for screen readers: "Port 1, Port 5A". */
export function spokenPorts({ device, index, count }: Places): string {
  const source = device.getExpanderDevice()?.port[0] ?? '';
  return placesOf(device, index, count)
    .map(({ port, isADI }) =>
      port
        ? t('Port {{port}}', { port: `${isADI ? source : ''}${portText(port, isADI)}` })
        : t('No port yet'),
    )
    .join(', ');
}

/** For paper and screen readers: "claw, Motor, Port 4". */
export const deviceInWords = (device: DeviceObject): string =>
  [...new Set([titleOf(device), typeLabel(device.deviceType), spokenPorts({ device })])]
    .filter(Boolean)
    .join(', ');

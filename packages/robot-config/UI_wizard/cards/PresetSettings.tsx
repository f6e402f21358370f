/*
 * Shows, in order of port number, which part of a preset build goes into which port, with an extra
 * row for the eye when the preset lists one. It only reads the preset and reports no settings.
 */
import { presetOf } from '../../Manager/ports';
import { translate as t } from '../../settings';
import { DeviceIcon, Group } from '../controls';
import { PortInfo } from '../PortInfo';
import type { CardProps } from './card';

/** A preset build has nothing to set: its card shows how to plug it together. */
export function PresetSettings({ device }: CardProps) {
  // A device type without a preset, or a preset lacking one of the lists, falls back to empty
  // lists and simply shows fewer rows.
  const { ports = [], parts = [], devices = [] } = presetOf(device.deviceType) ?? {};
  // Parts belong to ports by index, so they are paired before sorting: ports 3, 1 with parts A, B
  // become 1 B, 3 A. The sort works on the new array from map and leaves the preset's own order
  // alone.
  const plugs = ports
    .map((port, index) => ({ port, part: parts[index] ?? '' }))
    .sort((a, b) => a.port - b.port);
  return (
    <Group title={t('Plug it in like this')} className="rc_list">
      {plugs.map(({ port, part }) => (
        <div key={port} className="rc_box rc_row">
          <PortInfo portNum={port} />
          {t(part)}
        </div>
      ))}
      {devices.includes('eye') && (
        <div className="rc_box rc_row">
          <DeviceIcon of="eye" />
          {t('Eye has its own socket')}
        </div>
      )}
    </Group>
  );
}

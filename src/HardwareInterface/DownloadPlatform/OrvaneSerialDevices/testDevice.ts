/** For tests: a line's device, connected to a stand-in. */

import { outcome } from '../../../../tests/clock';
import type { DeskOptions } from '../../../../tests/controllers';
import { setUpDesk } from '../../../../tests/controllers/connected';
import { contentServerAddress } from '../../../../tests/controllers/contentServer';
import { settings } from '../../../settings';
import { OrvaneSerialDesktop } from '../../ORVANESerial/OrvaneSerialDesktop';
import { OrvaneWebSerial } from '../../ORVANESerial/OrvaneWebSerial';
import type { OrvaneSerialDevice } from './OrvaneSerialDevice';
import { OrvaneSerialDeviceKelda } from './OrvaneSerialDeviceKelda';
import { OrvaneSerialDeviceMibo } from './OrvaneSerialDeviceMibo';
import { OrvaneSerialDeviceTorra } from './OrvaneSerialDeviceTorra';

type DeviceClass<Device> = new (...args: ConstructorParameters<typeof OrvaneSerialDevice>) => Device;

export function plugInto<Device extends OrvaneSerialDevice>(
  Device: DeviceClass<Device>,
  options: DeskOptions = {},
) {
  const desk = setUpDesk(options);
  settings.contentServer = options.releases ? contentServerAddress : '';
  const Port = options.desktop ? OrvaneSerialDesktop : OrvaneWebSerial;
  const device = new Device(
    (filters, portType) => new Port(filters.map((filter) => ({ ...filter, portType }))),
  );
  const states: number[] = [];
  const heard = { output: '' };
  device.on('connectionStateChange', (state) => states.push(state));
  const decoder = new TextDecoder();
  device.on('receivedUserData', (bytes) => {
    heard.output += decoder.decode(bytes, { stream: true });
  });
  return { ...desk, device, states, heard };
}

export function plugIn(options: DeskOptions = {}) {
  const { type = 'Kelda' } = options;
  const other = type === 'Kelda' ? OrvaneSerialDeviceKelda : OrvaneSerialDeviceTorra;
  return plugInto<OrvaneSerialDevice>(type.startsWith('Mibo') ? OrvaneSerialDeviceMibo : other, options);
}

export async function connect(options: DeskOptions = {}) {
  const desk = plugIn(options);
  await outcome(desk.device.openConnection());
  return desk;
}

/** Slots that the playground's generators share. */
import { VirtualRCManager } from '@pelmora/robot-config';
import { InvalidDeviceError } from '../../../../codeGenErrors';
import { i18n } from '../../../../i18n';
import { field, input, type Slot } from '../../rows';
import { convertDistanceUnit as unitConstant } from '../Common_Helpers';

export { andWait } from '../../common';

/** Blocks store a virtual device's name in lower case. */
const pythonNameOf =
  (type: string) =>
  (value: string): string => {
    const devices = VirtualRCManager.getDevicesOfType(type);
    const device = devices.find(({ instanceName }) => instanceName.toLowerCase() === value.toLowerCase());
    if (!device) throw new InvalidDeviceError(i18n.t('names.deviceGone', { name: value }));
    return device.pyName;
  };

export const getPythonBumper = pythonNameOf('bumper');
export const getPythonDistance = pythonNameOf('distance');
export const getPythonEye = pythonNameOf('optical');
export const getPythonCamera = pythonNameOf('aivision');

/** The robot's one device of a kind. */
export const onlyDevice =
  (...types: string[]): Slot =>
  (block) => {
    const [device] = types.flatMap(VirtualRCManager.getDevicesOfType);
    if (!device)
      throw new InvalidDeviceError(i18n.t('simulator.cannotDo', { block: block.toStringCustom() }));
    return device.pyName;
  };

export const convertDistanceUnit = (value: string): string => unitConstant(value.toUpperCase());
export const distanceUnit: Slot = field(convertDistanceUnit);

/** A colour block writes "#RRGGBBAA". An empty socket counts as black. */
export const colorInput: Slot = input('NONE', '"#000000FF"');

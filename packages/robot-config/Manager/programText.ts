/** What the configuration adds to a generated program. */
import type { TargetLanguage } from '../settings';
import { configuration, ofClass } from './configuration';
import { getConfiguredControllers } from './controllers';
import { lineDevices, type PelloPreset, type RemoteControllerCode } from './DeviceTypes';

/** The declaration of each device. An expander comes before the devices on its ports. */
export function getConstructorList(lang: TargetLanguage): string[] {
  const expanders = ofClass('triport');
  const others = configuration.devices.filter((device) => !expanders.includes(device));
  return [...expanders, ...others]
    .map((device) => (lang === 'python' ? device.pythonConstructor : device.cppConstructor))
    .filter((text) => text !== '');
}

/** The program parts that let the handheld controller drive the robot; nothing without a controller. */
export function getRemoteControllerCode(lang: TargetLanguage): RemoteControllerCode | undefined {
  const controllers = getConfiguredControllers() ?? [];
  return controllers.length > 0 ? lineDevices()?.remoteControllerCode?.(controllers, lang) : undefined;
}

/** The preset build of that name, while anything is configured. */
export function getConfigPelloPreset(name: string): PelloPreset | null | undefined {
  if (configuration.devices.length === 0) return null;
  return lineDevices()?.presets?.find((preset) => preset.name.toLowerCase() === name.toLowerCase());
}

/** The id of the preset build that is configured; null for a custom build. @public */
export const getPresetFromConfiguration = (): number | null =>
  getConfigPelloPreset(configuration.devices[0]?.deviceType.class ?? '')?.configPreset ?? null;

/** The statements with which a program for the construction kit starts. @public */
export function getDeviceDefaults(): string {
  const type = configuration.devices[0]?.deviceType;
  if (!type?.defaultSettings) return '';
  return type.class === 'arm' ? `eye.setLightPower(${type.defaultSettings.ledPower});\n` : '\n';
}

/** Which card is the settings step of which device type. */
import type { ComponentType } from 'react';
import type { SettingCard } from '../../Manager/DeviceTypes';
import { translate as t } from '../../settings';
import { AIVisionSettings } from './AIVisionSettings';
import { ControllerSettings } from './ControllerSettings';
import type { CardProps } from './card';
import { DrivetrainSettings } from './DrivetrainSettings';
import { GPSSettings } from './GPSSettings';
import { MotorGroupSettings, MotorSettings, RotationSettings } from './MotorSettings';
import { PneumaticSettings, WendalPneumaticSettings } from './PneumaticSettings';
import { PresetSettings } from './PresetSettings';
import { VisionSettings } from './VisionSettings';

/** A device type names its card in `settingComponent`. */
const settingCards: Partial<Record<SettingCard, ComponentType<CardProps>>> = {
  aiVision: AIVisionSettings,
  vision: VisionSettings,
  controller: ControllerSettings,
  drivetrain: DrivetrainSettings,
  gps: GPSSettings,
  motor: MotorSettings,
  motorGroup: MotorGroupSettings,
  pneumatic: PneumaticSettings,
  preset: PresetSettings,
  rotation: RotationSettings,
  wendalPneumatic: WendalPneumaticSettings,
};

/**
 * The card is picked by the settingComponent of the device type, not by its class, so several
 * types can share one card.
 */
export function SettingsStep({ device }: CardProps) {
  const { settingComponent, class: deviceClass } = device.deviceType;
  // A type that names no card is an ordinary case and gets a plain note, unlike the error at the
  // end.
  if (!settingComponent) return <p className="rc_note">{t('Nothing to set')}</p>;
  // The table is partial, so a name that SettingCard allows may still have no entry here. The
  // capital letter is needed: JSX would take a lower-case name for an HTML tag.
  const Card = settingCards[settingComponent];
  if (Card) return <Card device={device} />;
  // Reached when the type names a card that the table lacks; the message gives the device class to
  // help find it.
  return <p className="error_message">{t('No setting component', { deviceClass })}</p>;
}

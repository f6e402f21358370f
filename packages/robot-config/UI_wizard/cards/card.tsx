/** What every settings card is given, and how it reads and reports a setting. */
import type { DeviceObject } from '../../Manager/DeviceObject';
import { type OptionTuple, shownSetting } from '../../Manager/DeviceTypes';
import { getComputedSetting } from '../../RCHelpers';
import { translate as t } from '../../settings';
import { Switch, TextField } from '../controls';
import { TextValidationType } from '../textRules';
import { RC_WIZARD_CONTROL } from '../WizardFlow';

export interface CardProps {
  /** A copy of the device with the flow's changes in it. A card reports its own changes, and never writes to it. */
  device: DeviceObject;
}

export const settingOf = (device: DeviceObject, key: string): string =>
  getComputedSetting(null, device, key, '');

export const hasSetting = ({ deviceType }: DeviceObject, key: string): boolean =>
  key in (deviceType.defaultSettings ?? {});

export const report = (snippet: Record<string, unknown>): void => RC_WIZARD_CONTROL.onSettingsChange(snippet);

export const unitRows = (): OptionTuple[] => [
  [t('inches'), 'in'],
  [t('mm'), 'mm'],
];

type SettingProps = CardProps & { setting: string; label: string };

/** A word that the blocks show, such as a motor's direction. Text projects have no use for it, and only show it. */
export function WordField({ device, setting, label, isEditable }: SettingProps & { isEditable: boolean }) {
  const word = shownSetting(device, setting);
  const usual = device.deviceType.defaultSettings?.[setting] ?? '';
  if (!isEditable) return <strong>{word}</strong>;
  return (
    <TextField
      label={label}
      value={word}
      check={TextValidationType.label}
      size={13}
      maxLength={20}
      onType={(text) => report({ [setting]: text === t(usual) ? usual : text })}
    />
  );
}

/** `label` tells screen readers which part is meant, where there are several. */
export const ReverseSwitch = ({
  device,
  setting,
  label,
}: Omit<SettingProps, 'label'> & { label?: string }) => (
  <Switch
    label={t('Reversed')}
    spokenLabel={label && `${t('Reversed')}: ${label}`}
    isOn={settingOf(device, setting) === 'true'}
    onToggle={(isOn) => report({ [setting]: isOn })}
  />
);

/** What an AI vision sensor has been taught, and the way to its utility. */
import { readAIVisionSettings } from '../../AIVisionUtility/sensorSettings';
import { ConfigSummary } from '../../AIVisionUtility/views/ConfigSummary';
import { openAIVisionUtility } from '../../Manager/vision';
import { translate as t } from '../../settings';
import { DeviceIcon, RCActionButton } from '../controls';
import { type CardProps, report, settingOf } from './card';

/**
 * A falsy result reports nothing, so the stored setting stays as it was. The whole configuration
 * goes into one setting as JSON text: the wizard passes reported values through String, which
 * would turn a plain object into "[object Object]".
 */
const onUpdateConfig = (newConfig: unknown) => newConfig && report({ config: JSON.stringify(newConfig) });

export function AIVisionSettings({ device }: CardProps) {
  // Read anew from the stored text on every render, so the summary below shows what was last
  // reported.
  const settings = readAIVisionSettings(settingOf(device, 'config'));
  return (
    <div className="rc_list">
      <div className="rc_row rc_spread">
        <DeviceIcon of="aivision" />
        <strong>{t('AI Vision Sensor Settings')}</strong>
        <RCActionButton color="blue" onClick={() => openAIVisionUtility(settings, onUpdateConfig)}>
          {t('Configure')}
        </RCActionButton>
      </div>
      <ConfigSummary settings={settings} />
    </div>
  );
}

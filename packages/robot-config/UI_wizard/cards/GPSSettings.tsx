/** Where on the robot a GPS sensor is mounted, and which way it looks. */
import { getOffset } from '../../Declarations/generators';
import { translate as t } from '../../settings';
import { DropDown, Group, TextField } from '../controls';
import { GPSDisplay } from '../pictures/chassis';
import { TextValidationType } from '../textRules';
import { type CardProps, report, settingOf, unitRows } from './card';
import { markerPlace } from './measures';

/** Only texts that read as numbers are stored: the others would end up in the program. */
function OffsetInput({ device, setting, label }: CardProps & { setting: string; label: string }) {
  // The unit is kept under the setting's own key with "Unit" added, so xOffset goes with
  // xOffsetUnit. The two are reported separately: choosing another unit sends the unit key alone,
  // and this component does not convert the number.
  const unitKey = `${setting}Unit`;
  // An empty unit puts the fixed word for degrees in place of the drop-down. The stored value
  // decides this, not which offset is shown.
  const unit = settingOf(device, unitKey);
  return (
    <Group title={label} className="rc_row rc_top">
      <TextField
        label={label}
        value={settingOf(device, setting)}
        check={TextValidationType.float}
        size={4}
        onType={(text) => report({ [setting]: text })}
      />
      {unit ? (
        <DropDown
          label={t('Unit of {{what}}', { what: label })}
          rows={unitRows()}
          value={unit}
          onChoose={(chosen) => report({ [unitKey]: chosen })}
        />
      ) : (
        <span className="rc_beside">{t('degrees')}</span>
      )}
    </Group>
  );
}

/**
 * The picture is drawn from the device's settings and not from the text in the fields, so typing
 * that fails the number check is not reported and leaves the marker where it was.
 */
export function GPSSettings({ device }: CardProps) {
  // markerPlace counts in millimetres, so number and unit have to go through getOffset together.
  // An x of 65 mm then gives 65 / 130 * 150 = 75 percent.
  const offset = (key: string) => getOffset(settingOf(device, key), settingOf(device, `${key}Unit`));
  return (
    <div className="rc_columns">
      <div className="rc_list">
        <OffsetInput device={device} setting="xOffset" label={t('X offset')} />
        <OffsetInput device={device} setting="yOffset" label={t('Y offset')} />
        <OffsetInput device={device} setting="thetaOffset" label={t('Angle offset')} />
      </div>
      <div className="rc_box rc_centred">
        <GPSDisplay {...markerPlace(offset('xOffset'), offset('yOffset'), offset('thetaOffset'))} />
        <small>{t('GPS picture explained')}</small>
      </div>
    </div>
  );
}

/** The measures of a drivetrain, from which the robot works out how far its wheels must turn. */
import { type ReactNode, useState } from 'react';
import { GyroTypes } from '../../enumerations';
import { lineDevices } from '../../Manager/DeviceTypes';
import { RerozIonfigManager } from '../../Manager/RerozIonfigManager';
import { getGyroType } from '../../RCHelpers';
import { translate as t } from '../../settings';
import { Button, DropDown, Group, TextField } from '../controls';
import { ChassisPicture } from '../pictures/chassis';
import { TextValidationType } from '../textRules';
import { type CardProps, hasSetting, ReverseSwitch, report, settingOf, unitRows } from './card';
import { GPSSettings } from './GPSSettings';
import { GearCartridge } from './MotorSettings';
import { convertLength } from './measures';

/**
 * A click opens or closes the explanation, and losing focus closes it. Each button holds its own
 * state, so the explanations open independently of one another.
 */
function ImageToolTipButton({ label, children }: { label: string; children: ReactNode }) {
  const [isShown, show] = useState(false);
  return (
    <span className="rc_tip">
      <Button
        className="rc_plain"
        aria-label={label}
        aria-expanded={isShown}
        onClick={() => show(!isShown)}
        onBlur={() => show(false)}
      >
        ?
      </Button>
      {isShown && <span className="rc_bubble">{children}</span>}
    </span>
  );
}

/**
 * The unit of the width is stored under plain `unit`, that of the wheelbase under its own key, so
 * the two may differ. `as const` keeps the keys as literal types, which Length relies on when it
 * passes them on. The titles serve as text keys too, also with " explained" added.
 */
const lengths = [
  { key: 'width', unitKey: 'unit', title: 'TrackWidth' },
  { key: 'wheelbase', unitKey: 'wheelbaseUnit', title: 'Wheel Base' },
] as const;

function Length({
  device,
  length: { key, unitKey, title },
}: CardProps & { length: (typeof lengths)[number] }) {
  // The text as stored. The field shows it, and a change of unit converts this same text, so both
  // start from one value.
  const value = settingOf(device, key);
  return (
    <Group title={t(title)} className="rc_row rc_top">
      <TextField
        label={t(title)}
        value={value}
        check={TextValidationType.posFloat}
        size={4}
        onType={(text) => report({ [key]: text })}
      />
      <DropDown
        label={t('Unit of {{what}}', { what: t(title) })}
        rows={unitRows()}
        value={settingOf(device, unitKey)}
        // In one change: a number without its new unit would be wrong 25.4 times over.
        onChoose={(unit) => report({ [unitKey]: unit, [key]: convertLength(value, unit) })}
      />
      <ImageToolTipButton label={t('What is {{what}}', { what: t(title) })}>
        <ChassisPicture measure={key} />
        {t(`${title} explained`)}
      </ImageToolTipButton>
    </Group>
  );
}

/**
 * Both numbers live in one setting, as "input:output". Each field therefore writes the whole text
 * again with the other half unchanged: from "2:3", typing 5 as the output reports "2:5".
 */
function GearRatio({ device }: CardProps) {
  // A default fills in only for a part that is absent: "3" reads as 3 to 1, while "3:" keeps its
  // empty output, so a field that has been emptied does not jump back to 1.
  const [input = '1', output = '1'] = settingOf(device, 'gearRatio').split(':');
  // Called as a function, not rendered as a component. A component defined in here would be a new
  // type on every render, and React would mount the text field afresh, losing the focus after a
  // keystroke.
  const field = (label: string, value: string, ratio: (text: string) => string) => (
    <TextField
      label={label}
      value={value}
      check={TextValidationType.posFloat}
      size={4}
      onType={(text) => report({ gearRatio: ratio(text) })}
    />
  );
  return (
    <Group title={t('Gear ratio')} className="rc_row rc_top">
      {field(t('Gear ratio input'), input, (text) => `${text}:${output}`)}
      <span className="rc_beside">:</span>
      {field(t('Gear ratio output'), output, (text) => `${input}:${text}`)}
    </Group>
  );
}

function WheelDropDown({ device }: CardProps) {
  // Only the title depends on the product line; the rows come from the manager either way. With no
  // line known, the title is the one about circumference.
  const title = lineDevices()?.hasLargeParts ? t('Wheel Size') : t('Wheel Size as Circumference');
  return (
    <Group title={title}>
      <DropDown
        label={title}
        rows={RerozIonfigManager.wheelDisplayForDT ?? []}
        value={settingOf(device, 'wheelSize')}
        onChoose={(wheelSize) => report({ wheelSize })}
      />
    </Group>
  );
}

/** The construction kit's drivetrain has only its gear ratio. */
export const DrivetrainSettings = ({ device }: CardProps) => (
  <>
    <div className="rc_columns rc_measures">
      {hasSetting(device, 'wheelSize') && <WheelDropDown device={device} />}
      <GearRatio device={device} />
      {lengths.map(
        (length) =>
          hasSetting(device, length.key) && <Length key={length.key} device={device} length={length} />,
      )}
    </div>
    {hasSetting(device, 'reversed') && <ReverseSwitch device={device} setting="reversed" />}
    <GearCartridge device={device} />
    {getGyroType(device.setting) === GyroTypes.gps && <GPSSettings device={device} />}
  </>
);

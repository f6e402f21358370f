/** The cylinders of a pneumatic: what the blocks call them, and which of them have their hoses the other way round. */
import { RCSettings, translate as t } from '../../settings';
import { CylinderPicture } from '../pictures/motors';
import { type CardProps, ReverseSwitch, settingOf, WordField } from './card';

/**
 * The numbers are part of the setting keys and of the visible labels, so they count from 1 and are
 * not array indexes.
 */
function Cylinders({ device, numbers }: CardProps & { numbers: number[] }) {
  return (
    <div className="rc_columns">
      {numbers.map((number) => {
        // For number 2 the name is stored under cylinder2 and the flag under cylinder2_reversed.
        const key = `cylinder${number}`;
        const label = t('Cylinder {{number}}', { number });
        // The picture reads the same flag that the switch reports, so the hoses cross once the
        // change has come back in through device.
        return (
          <div key={key} className="rc_box rc_centred">
            <span className="rc_label">{label}</span>
            <WordField
              device={device}
              setting={key}
              label={label}
              isEditable={RCSettings.PNEUMATIC_CYLINDER_NAMES_ENABLED}
            />
            <CylinderPicture isReversed={settingOf(device, `${key}_reversed`) === 'true'} />
            <ReverseSwitch device={device} setting={`${key}_reversed`} label={label} />
          </div>
        );
      })}
    </div>
  );
}

export const PneumaticSettings = ({ device }: CardProps) => <Cylinders device={device} numbers={[1, 2]} />;

/**
 * The same layout with four cylinders, which reads and reports the keys cylinder1 to cylinder4 and
 * their _reversed flags.
 */
export const WendalPneumaticSettings = ({ device }: CardProps) => (
  <Cylinders device={device} numbers={[1, 2, 3, 4]} />
);

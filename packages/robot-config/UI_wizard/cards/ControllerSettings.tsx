/** What the sticks and buttons of a handheld controller do. A click on the picture steps through the choices below it. */
import { type ButtonPair, driveModes, flipKey } from '../../Declarations/controllerLayout';
import { ofClass } from '../../Manager/configuration';
import { hasGenerations, lineDevices, type OptionTuple, shownSetting } from '../../Manager/DeviceTypes';
import { RerozIonfigManager as manager } from '../../Manager/RerozIonfigManager';
import { RCSettings, translate as t } from '../../settings';
import { Choice, DeviceIcon, DropDown } from '../controls';
import { shownName } from '../PortInfo';
import { ControllerPicture } from '../pictures/controller';
import { type CardProps, report, settingOf } from './card';

/**
 * Wraps from the last value to the first: for ['', 'a', 'b'], 'b' is at 2, and 3 % 3 gives ''. A
 * value that is not in the list has index -1 and so leads to the first one.
 */
const after = (values: readonly string[], current: string) =>
  values[(values.indexOf(current) + 1) % values.length];

const buttonName = (button: string): string => t(`button.${button}`);

/**
 * One pair of buttons drives one motor. The motor's name is stored under the pair's key, the
 * direction under flipKey of that key, so choosing another motor leaves the direction as it was.
 */
function PairRow({ device, pair, motors }: CardProps & { pair: ButtonPair; motors: OptionTuple[] }) {
  const { key, up, down } = pair;
  // When the stored name finds no motor, the list falls back to the "No motor" row and the
  // direction switch is not drawn. The stored name itself is not cleared here.
  const motor = manager.getMotorDeviceByName(settingOf(device, key));
  // Settings are kept as texts, so the boolean reported below comes back as 'true' or 'false' and
  // has to be compared as a text.
  const isFlipped = settingOf(device, flipKey(key)) === 'true';
  // The first word belongs to the upper button, the second to the lower one; flipping swaps them.
  // The words are looked up for this motor, since motors may name their directions differently.
  const [upWord, downWord] = (isFlipped ? ['rev', 'fwd'] : ['fwd', 'rev']).map(
    (each) => motor && shownSetting(motor, each),
  );
  const label = `${buttonName(up)} / ${buttonName(down)}`;
  return (
    <div className="rc_mapping">
      <strong>{label}</strong>
      <DropDown
        label={t('Buttons {{buttons}}', { buttons: label })}
        rows={motors}
        value={motor?.name ?? ''}
        onChoose={(name) => report({ [key]: name })}
      />
      {motor && (
        <Choice
          className="rc_flip"
          aria-label={t('Swap {{buttons}}', { buttons: label })}
          isChosen={isFlipped}
          onClick={() => report({ [flipKey(key)]: !isFlipped })}
        >
          <DeviceIcon of="controller_setting_flip" />
          <small>
            {buttonName(up)}: {upWord}
            <br />
            {buttonName(down)}: {downWord}
          </small>
        </Choice>
      )}
    </div>
  );
}

export function ControllerSettings({ device }: CardProps) {
  // The sticks of a first generation cannot be pressed.
  const hasStickPresses = !hasGenerations() || RCSettings.TARGET_GENERATION === 'Second';
  // Without a controller entry for the product line there are no pairs. The pair l3r3 is only left
  // out of the view; what is stored for it stays.
  const pairs = (lineDevices()?.controller?.pairs ?? []).filter(
    ({ key }) => hasStickPresses || key !== 'l3r3',
  );
  const configured = manager.getConfiguredMotors() ?? [];
  // Each row is the text to show, then the value to store. The empty value comes first, so
  // stepping through the names also passes "No motor".
  const motors: OptionTuple[] = [
    [t('No motor'), ''],
    ...configured.map((motor): OptionTuple => [shownName(motor), motor.name]),
  ];
  const hasDrivetrain = ofClass('smartdrive').length > 0;
  // Without a drivetrain the stored drive mode is ignored, not overwritten: the card shows the
  // first mode.
  const driveIndex = hasDrivetrain ? manager.getJoyTypeIndex(settingOf(device, 'drive')) : 0;
  // With this single mode, a click on the sticks leads back to the same one, as (0 + 1) % 1 is 0.
  const modes = hasDrivetrain ? driveModes : driveModes.slice(0, 1);
  const drive = driveModes[driveIndex] ?? 'none';
  // In the order of the drop-down, so clicks on the picture and the list below it walk the same
  // choices.
  const names = motors.map(([, name]) => name);
  return (
    <>
      <ControllerPicture
        pairs={pairs}
        assigned={pairs
          .filter(({ key }) => manager.getMotorDeviceByName(settingOf(device, key)))
          .map(({ key }) => key)}
        optionInd={driveIndex - 1}
        onPair={(key) => report({ [key]: after(names, settingOf(device, key)) })}
        onSticks={() => report({ drive: after(modes, drive) })}
      />
      {!hasDrivetrain && configured.length === 0 && (
        <p className="rc_note">{t('Controller needs devices')}</p>
      )}
      <div className="rc_mappings">
        <div className="rc_mapping rc_wide">
          <strong>{t('Joysticks')}</strong>
          <DropDown
            label={t('Joysticks')}
            rows={modes.map((mode) => [t(`drive.${mode}`), mode])}
            value={drive}
            onChoose={(mode) => report({ drive: mode })}
          />
        </div>
        {pairs.map((pair) => (
          <PairRow key={pair.key} device={device} pair={pair} motors={motors} />
        ))}
      </div>
    </>
  );
}

/** The cards of things that turn: motors, groups of two, and the rotation sensor. */
import { RCSettings, translate as t } from '../../settings';
import { Choice, Group } from '../controls';
import { PortInfo } from '../PortInfo';
import { MotorDirectionGraphic } from '../pictures/motors';
import { type CardProps, hasSetting, ReverseSwitch, report, settingOf, WordField } from './card';

/**
 * Each gear string does three jobs: it is the stored setting, the class that colours the dot here,
 * and the class of the cartridge stripe in MotorDirectionGraphic. Renaming one means changing the
 * saved values and the style sheet with it.
 */
const cartridges = [
  { gear: 'ratio36_1', ratio: '36:1', rpm: 100 },
  { gear: 'ratio18_1', ratio: '18:1', rpm: 200 },
  { gear: 'ratio6_1', ratio: '6:1', rpm: 600 },
];

export function GearCartridge({ device }: CardProps) {
  // This asks the device type's default settings, not the values stored on the device, so a type
  // without a gear default shows no cartridge choice.
  if (!hasSetting(device, 'gear')) return null;
  return (
    <Group title={t('Gear cartridge')} className="rc_tabs">
      {cartridges.map(({ gear, ratio, rpm }) => (
        <Choice key={gear} isChosen={settingOf(device, 'gear') === gear} onClick={() => report({ gear })}>
          <span className="rc_row">
            <span className={`rc_dot cartridge_color ${gear}`} />
            {ratio}
          </span>
          <small>{t('{{rpm}} rpm', { rpm })}</small>
        </Choice>
      ))}
    </Group>
  );
}

/**
 * The key is the setting that holds the direction's name, and Directions also compares it with
 * 'rev' to find which way the motors turn. The titles are text keys that go through t.
 */
const directions = [
  { key: 'fwd', title: 'Forward is called' },
  { key: 'rev', title: 'Reverse is called' },
];

/** The two directions side by side: their names, and under each how every motor turns. */
function Directions({ device, reversedKeys }: CardProps & { reversedKeys: string[] }) {
  // A motor turns clockwise when exactly one of two things holds: the column is 'rev', or the
  // motor's own flag is 'true'. So unreversed gives counterclockwise under 'fwd' and clockwise
  // under 'rev', and reversing swaps both. The keys in reversedKeys must stand in the order of
  // device.port, because the port badge is looked up by index; with a single key the badge is left
  // out.
  return (
    <div className="rc_columns">
      {directions.map(({ key, title }) => (
        <div key={key} className="rc_box rc_centred">
          <span className="rc_label">{t(title)}</span>
          <WordField
            device={device}
            setting={key}
            label={t(title)}
            isEditable={RCSettings.MOTOR_DIRECTION_NAMES_ENABLED}
          />
          {reversedKeys.map((reversed, index) => (
            <div key={reversed} className="rc_turning">
              {reversedKeys.length > 1 && <PortInfo portNum={device.port[index]} />}
              <MotorDirectionGraphic
                isClockwise={(key === 'rev') !== (settingOf(device, reversed) === 'true')}
                gear={settingOf(device, 'gear')}
              />
            </div>
          ))}
        </div>
      ))}
    </div>
  );
}

/**
 * The direction names and picture are drawn in any case, while the switch needs a 'reversed'
 * default and the cartridges a 'gear' default.
 */
export const MotorSettings = ({ device }: CardProps) => (
  <>
    <Directions device={device} reversedKeys={['reversed']} />
    {hasSetting(device, 'reversed') && <ReverseSwitch device={device} setting="reversed" />}
    <GearCartridge device={device} />
  </>
);

/**
 * The order carries meaning: index 0 goes with device.port[0] and the words "First Motor", index 1
 * with the second port.
 */
const members = ['motor_a_reversed', 'motor_b_reversed'];

/**
 * Each switch reports its own key, so one motor can be flipped without the other, and its picture
 * changes in both direction columns. The label goes only to screen readers; on the screen the port
 * badge tells the switches apart.
 */
export const MotorGroupSettings = ({ device }: CardProps) => (
  <>
    <Directions device={device} reversedKeys={members} />
    <div className="rc_columns">
      {members.map((setting, index) => (
        <div key={setting} className="rc_row">
          <PortInfo portNum={device.port[index]} />
          <ReverseSwitch
            device={device}
            setting={setting}
            label={index === 0 ? t('First Motor') : t('Second Motor')}
          />
        </div>
      ))}
    </div>
    <GearCartridge device={device} />
  </>
);

/**
 * Unreversed shows counterclockwise, as 'fwd' does for an unreversed motor. isBare leaves out the
 * motor body even on lines that have large parts.
 */
export const RotationSettings = ({ device }: CardProps) => (
  <>
    <div className="rc_box rc_centred">
      <span className="rc_label">{t('Counts up this way')}</span>
      <MotorDirectionGraphic isClockwise={settingOf(device, 'reversed') === 'true'} isBare />
    </div>
    <ReverseSwitch device={device} setting="reversed" />
  </>
);

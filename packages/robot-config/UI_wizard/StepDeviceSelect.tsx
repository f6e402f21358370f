/*
 * Draws the tiles from which a new device's type is picked, in up to three titled groups taken
 * from the manager's lists. A press both selects the type and moves the wizard on, so no separate
 * "next" is needed. Types that cannot be used are removed before empty groups are dropped, so no
 * title stands over nothing.
 */
import { type DeviceType, lineDevices } from '../Manager/DeviceTypes';
import { typeLabel } from '../Manager/names';
import { canAdd } from '../Manager/ports';
import { RerozIonfigManager as manager } from '../Manager/RerozIonfigManager';
import { RCSettings, translate as t } from '../settings';
import { DeviceIcon, DeviceOptionButton, Group } from './controls';
import { RC_WIZARD_CONTROL as wizard } from './WizardFlow';

function choose(type: DeviceType): void {
  wizard.onDeviceSelect(type);
  wizard.toNextConfig();
}

/** Every device type of the line that the project can use. Those that the robot has no room for are dimmed. */
export function StepDeviceSelect() {
  // The exclusions count only in the Blocks mode; in any other mode, or without a list, nothing is
  // hidden.
  const unusable = (RCSettings.TARGET_MODE === 'Blocks' && lineDevices()?.withoutBlocks) || [];
  const isKit = manager.pelloDeviceTypeList.length > 0;
  const lists: [title: string, types: DeviceType[]][] = [
    [isKit ? t('Ready-made robots') : t('Smart devices'), manager.deviceTypeList],
    [t('Single parts'), manager.pelloDeviceTypeList],
    [t('3-wire devices'), manager.adiDeviceTypeList],
  ];
  return lists
    .map(([title, types]) => [title, types.filter(({ name }) => !unusable.includes(name))] as const)
    .filter(([, types]) => types.length > 0)
    .map(([title, types]) => (
      <Group key={title} title={title} className="rc_tiles">
        {types.map((type) => (
          <DeviceOptionButton
            key={type.label ?? type.name}
            icon={<DeviceIcon of={type.class} />}
            label={typeLabel(type)}
            isEnabled={canAdd(type)}
            onClickCallback={() => choose(type)}
          />
        ))}
      </Group>
    ));
}

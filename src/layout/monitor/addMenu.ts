/*
 * Builds the monitor's add menu from what is watched at the moment of the call. Sensor rows come
 * from `monitorLine`, variable and list rows from the program, and choosing one hands its id to
 * `monitorDataManager`. The result is a snapshot, so it has to be built again after a value is
 * added.
 */
import { i18n } from '../../i18n';
import { monitorDataManager, monitorLine, programVariables } from '../../MonitorSystem';
import type { MonitorGroup } from '../../MonitorSystem/rows';
import type { MenuOption } from '../../widget/DropdownMenu';

const option = (id: string, label: string, callback: () => void): MenuOption => ({
  id,
  label,
  rule: false,
  callback,
});

/** Every value that can be watched and is not yet, by the groups of the monitor. */
export function addMenuOptions(): MenuOption[] {
  const { t } = i18n;
  const { sensorList, variableList, complexVarList } = monitorDataManager;

  // The key serves as row id and is what `sensorList` holds; the unit shows only in the label, so
  // "Speed" with unit "%" reads "Speed (%)".
  const sensors = (group: MonitorGroup) =>
    Object.entries(monitorLine.getSensorValues())
      .filter(([key, row]) => row.group === group && !sensorList.includes(key))
      .map(([key, { label, unit }]) =>
        option(key, unit ? `${label} (${unit})` : label, () => monitorDataManager.addAnItemToSensor(key)),
      );
  const variables = programVariables('variable')
    .filter(({ id }) => !variableList.includes(id))
    .map(({ id, name }) => option(id, name, () => monitorDataManager.addAnItemToVariables(id)));
  const lists = programVariables('list')
    .filter(({ id }) => !complexVarList.includes(id))
    .map(({ id, name }) => option(id, name, () => monitorDataManager.addAnItemToComplexVariables(id)));

  const groups: MenuOption[] = [
    { id: 'monitor_robot', label: t('Robot'), icon: 'robot', submenu: sensors('robot') },
    { id: 'monitor_sensors', label: t('Sensors'), icon: 'eye', submenu: sensors('sensors') },
    { id: 'monitor_variables', label: t('Variables'), icon: 'variable', submenu: variables },
    { id: 'monitor_lists', label: t('Lists'), icon: 'list', submenu: lists },
  ];
  // A group with nothing left to add drops out, so the result is empty once everything is watched.
  return groups
    .filter(({ submenu }) => submenu && submenu.length > 0)
    .map((group) => ({ ...group, rule: false }));
}

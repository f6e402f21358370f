/*
 * Registers Torra's sensing blocks and holds the set that describes this controller to the
 * builders it shares with its twin. The motion, event and drivetrain blocks are built from the
 * same set, so a change to it reaches them too.
 */
import { isVirtualMode } from '../../../AppInfo';
import { Torra_ConfigData } from '../../ConfigData/Torra_ConfigData';
import { cameraVariables } from '../Controllers/cameras';
import { defineLineBlocks, type TwinSet } from '../Controllers/controllerSet';
import { controllerSwitchRow } from '../Controllers/sensing';
import { twinSensingRows } from '../Controllers/twinSensing';
import { torraOptions } from '../controllerOptions';
import { dropdown, numberInput, row } from '../defineBlocks';
import { Torra_Dropdowns as lists } from './Torra_Dropdowns';

const { statement, number, boolean } = row;

/**
 * The check box is given as the function isVirtualMode, so the mode can be asked when it matters
 * and not when the module loads. The set must stand above the camera getters, which are made from
 * it at load.
 */
export const torraSet: TwinSet = {
  prefix: 'torra',
  lists,
  bumpers: lists.bumperSwitchList,
  controllerField: [],
  config: Torra_ConfigData,
  watch: { checkboxInFlyout: isVirtualMode, monitor: () => false },
  elementRefresh: { always: true, afterCreation: 10 },
  digitalLevels: torraOptions.digitalLevel,
};

/** @public */
export const { getVisionIndexVars, getAIVisionIndexVars, getVisionVars, getAIVisionVars } =
  cameraVariables(torraSet);

export function createSensingBlocks(): void {
  // This list is not among Torra's own entries; it comes from the spread of twinDropdowns.
  const objectSensor = dropdown('OBJECT_SENSOR', lists.objectSensorList);
  defineLineBlocks('torra', 'sensing', [
    ...twinSensingRows(torraSet),
    controllerSwitchRow(torraSet),
    boolean('sensing_brain_button_pressed', dropdown('BUTTON', lists.brainButtons)),
    number('sensing_object_sensor_reflectivity', objectSensor),
    boolean('sensing_object_sensor_detects_object', objectSensor),
    statement('sensing_object_sensor_set_threshold', objectSensor, numberInput('VALUE')),
  ]);
}

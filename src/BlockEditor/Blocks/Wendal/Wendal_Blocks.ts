/** The blocks of the workcell: its six-axis arm, its signal tower and its cylinders. */
import { Wendal_ConfigData } from '../../ConfigData/Wendal_ConfigData';
import { defineLineAliases } from '../Common/Common_Blocks';
import { defineLineBlocks, styled } from '../Controllers/controllerSet';
import { printTargets } from '../Controllers/dropdowns';
import { cylinderRow } from '../Controllers/motion';
import { wendalOptions } from '../controllerOptions';
import { type BlockRow, choice, dontWaitToggle, dropdown, numberInput, row } from '../defineBlocks';
import { type DeveloperVariable, precisionVariable } from '../developerVariables';
import { Wendal_Dropdowns as lists } from './Wendal_Dropdowns';

const { statement, number, boolean, hat } = row;

/**
 * These fields are made once and shared by the rows below, so a change to one reaches every block
 * that uses it.
 */
const arm = dropdown('ARM', lists.armList);
const tower = dropdown('TOWER', lists.signalTowerList);
const units = dropdown('UNITS', lists.distanceUnits);
/**
 * Stored under "AXIS", the field name that the position block uses for its x, y and z. What the
 * field holds, such as "pitch" or "xaxis", therefore depends on the block.
 */
const orientation = choice('AXIS', wendalOptions.orientation);
/** No word may stand between the last number and its unit: the teach pendant sets the first field after it. */
const place = [...['X', 'Y', 'Z'].map(numberInput), units];
const angle = [orientation, numberInput('DISTANCE')];

/**
 * The four move blocks end with the toggle for not waiting; the settings after them have none.
 */
function createArmBlocks(): void {
  defineLineBlocks('wendal', 'arm', [
    statement('arm_move_to_position', arm, ...place, dontWaitToggle),
    statement('arm_move_for', arm, ...place, dontWaitToggle),
    statement('arm_move_end_effector_orientation_to', arm, ...angle, dontWaitToggle),
    statement('arm_move_end_effector_orientation_inc', arm, ...angle, dontWaitToggle),
    statement('arm_set_move_speed', arm, numberInput('SPEED')),
    statement('arm_set_control_stop', arm),
    statement('arm_set_magnet', arm, choice('SET_MAGNET', wendalOptions.magnet)),
    statement('arm_set_end_effector', arm, choice('END_EFFECTOR', wendalOptions.endEffector)),
    statement('arm_set_pen_offset', arm, numberInput('PEN_OFFSET'), units),
  ]);
}

/**
 * Answers with a copy, so the row passed in keeps its own settings.
 */
const monitored = (each: BlockRow): BlockRow => ({ ...each, monitor: () => true });

/**
 * Position, orientation and the done state are monitored; the reach questions, which take target
 * numbers, are not. The style is laid over the whole list at the end.
 */
function createSensingBlocks(): void {
  const rows = [
    monitored(number('sensing_arm_position', arm, dropdown('AXIS', lists.axisList), units)),
    monitored(number('sensing_arm_orientation', arm, orientation)),
    monitored(boolean('sensing_arm_is_done', arm)),
    boolean('sensing_arm_reach_to', arm, ...place),
    boolean('sensing_arm_reach_inc', arm, ...place),
    boolean('sensing_end_effector_reach_to', arm, ...angle),
    boolean('sensing_end_effector_reach_inc', arm, ...angle),
  ];
  defineLineBlocks('wendal', 'sensing', styled('arm_sensing_blocks', rows));
}

/**
 * Asks for the console target as well, and ties each variable to "Brain".
 */
export const getPrintPrecisionVars = (): DeveloperVariable[] =>
  printTargets(true).map((target) => precisionVariable(target, 'Brain'));

function createLooksBlocks(): void {
  const color = choice('SET_COLOR', wendalOptions.towerColor);
  const pattern = choice('SET_LIGHT_PATTERN', wendalOptions.lightPattern);
  defineLineBlocks('wendal', 'looks', [
    {
      ...statement('looks_signalTower_set_light', tower, color, pattern),
      developerVariables: getPrintPrecisionVars,
    },
  ]);
}

/** The common blocks are registered by now. */
export function createWendalBaseBlocks(): void {
  // Aliases such as "wendal_console_print" point at common blocks, which is why those have to be
  // registered first.
  defineLineAliases('wendal');
  createArmBlocks();
  createLooksBlocks();
  createSensingBlocks();
  // The cylinders to choose from depend on the pneumatic device, so they are looked up by the name
  // that the row passes in.
  defineLineBlocks('wendal', 'motion', [
    cylinderRow('pneumatics_cylinder', lists.pneumaticList, (name) =>
      Wendal_ConfigData.getPneumaticCylinderOptions(name),
    ),
  ]);
  // The tower and arm hats use the same device fields as the statements, so they list the same
  // devices.
  defineLineBlocks('wendal', 'event', [
    hat('events_when_signalTower_bumper_pressed', tower),
    hat('events_when_control_stopped', arm),
  ]);
}

/** The whole block set of the education controller. */
import { createCommonBlocks } from '../Common/Common_Blocks';
import { defineLineBlocks } from '../Controllers/controllerSet';
import { pressedOrReleased, twinEventRows } from '../Controllers/events';
import { drivetrainRows, motorRows, spinRow, threeWireMotorRows } from '../Controllers/motion';
import { dropdown, row, value } from '../defineBlocks';
import { createWendalBaseBlocks } from '../Wendal/Wendal_Blocks';
import { Torra_Dropdowns } from './Torra_Dropdowns';
import { createLooksBlocks } from './Torra_Looks';
import { createSensingBlocks, torraSet } from './Torra_Sensing';
import { checkTargetIsWendal, createTorraVariableBlocks } from './Torra_Variables';

const createDrivetrainBlocks = (): void => defineLineBlocks('torra', 'drivetrain', drivetrainRows(torraSet));

function createMotionBlocks(): void {
  const { quellorList } = Torra_Dropdowns;
  defineLineBlocks('torra', 'motion', [
    ...motorRows(torraSet),
    spinRow(torraSet, 'motion_spin_quellor', quellorList),
    row.statement('motion_set_quellor_motor_velocity', dropdown('MOTOR', quellorList), value('VELOCITY')),
    ...threeWireMotorRows(torraSet),
  ]);
}

function createEventsBlocks(): void {
  defineLineBlocks('torra', 'event', [
    ...twinEventRows(torraSet),
    row.hat('events_when_brain_button', dropdown('BUTTON', Torra_Dropdowns.brainButtons), pressedOrReleased),
  ]);
}

/**
 * Registers every type and the variable hooks; done again, it replaces them. The workcell's blocks are always among them: a
 * controller can drive an arm, and a program is read before its target is known.
 */
export function createTorraBlocks(): void {
  createCommonBlocks('torra', { watchVariables: checkTargetIsWendal() });
  createWendalBaseBlocks();
  createDrivetrainBlocks();
  createEventsBlocks();
  createLooksBlocks();
  createMotionBlocks();
  createSensingBlocks();
  createTorraVariableBlocks();
}

/** The whole block set of the competition controller. */
import type { OptionRow } from '../../BlockEditorAccess';
import { Kelda_ConfigData } from '../../ConfigData/Kelda_ConfigData';
import { variablesPrefixOf } from '../aliases';
import { createCommonBlocks } from '../Common/Common_Blocks';
import { setVariableHooks } from '../Common/variableHooks';
import { defineLineBlocks } from '../Controllers/controllerSet';
import { pressedOrReleased, twinEventRows } from '../Controllers/events';
import { drivetrainRows, motorRows, spinRow, threeWireMotorRows } from '../Controllers/motion';
import { keldaOptions } from '../controllerOptions';
import { blockText, choice, dropdown, listOf, naming, numberInput, row, value } from '../defineBlocks';
import { createArmBlocks } from './Kelda_Arm';
import { createControllerBlocks } from './Kelda_Controller';
import { Kelda_Dropdowns } from './Kelda_Dropdowns';
import { createSensingBlocks, keldaSet } from './Kelda_Sensing';

const { statement, hat } = row;

/**
 * The rows come from the shared drivetrain helper. What sets this controller apart reaches them
 * through keldaSet.
 */
const createDrivetrainBlocks = (): void => defineLineBlocks('kelda', 'drivetrain', drivetrainRows(keldaSet));

function createMotionBlocks(): void {
  const { motorKeshList } = Kelda_Dropdowns;
  const smallMotor = dropdown('MOTOR', motorKeshList);
  // The small motors reuse spinRow with their own device list, and the voltage variant only adds
  // an input at the end. Their stop, velocity and stopping rows share the one smallMotor argument,
  // so a change to it reaches all three.
  defineLineBlocks('kelda', 'motion', [
    ...motorRows(keldaSet),
    spinRow(keldaSet, 'motion_spin_motorkesh', motorKeshList),
    spinRow(keldaSet, 'motion_spin_motorkesh_at_voltage', motorKeshList, numberInput('VOLTAGE')),
    statement('motion_stop_motorkesh', smallMotor),
    statement('motion_set_motorkesh_velocity', smallMotor, value('VELOCITY')),
    statement('motion_set_motorkesh_stopping', smallMotor, choice('MODE', keldaOptions.motorKeshBrakeMode)),
    ...threeWireMotorRows(keldaSet),
  ]);
}

function createEventsBlocks(): void {
  // The three hats are Kelda's own, and twinEventRows adds the rest from keldaSet.
  defineLineBlocks('kelda', 'event', [
    hat('events_when_autonomous'),
    hat('events_when_driver'),
    hat('events_when_brain_screen', pressedOrReleased),
    ...twinEventRows(keldaSet),
  ]);
}

/** A drop-down needs a row: a project whose sounds were all removed still has the siren. */
function sounds(): OptionRow[] {
  // With no sounds the list is one row, the siren's translated label with the stored value
  // 'siren2'. With two sounds it is just those two rows, without the siren.
  const rows = Kelda_ConfigData.getKeldaSoundOptions();
  return rows.length > 0 ? rows : [[blockText('com_sounds_siren'), 'siren2']];
}

/**
 * The function sounds is passed, not its result, so the project's sounds need not be known when
 * the block is defined. The field name SOUND must stay the same as the one things() gives in
 * index.ts.
 */
const createSoundsBlocks = (): void =>
  defineLineBlocks('kelda', 'sound', [
    statement('sounds_play_sound', dropdown('SOUND', naming('thing', listOf(sounds)))),
  ]);

/**
 * Kept apart from createKeldaBlocks so that the variable hooks can be set again without
 * registering the types.
 */
export const createKeldaVariableBlocks = (): void => setVariableHooks(variablesPrefixOf('kelda'));

/** Registers every type and the variable hooks. Done again, it replaces them. */
export function createKeldaBlocks(): void {
  // The variable watch setting comes from keldaSet, the same set that feeds the drivetrain,
  // motion, event and sensing rows. The controller section is filled by two of the calls below:
  // createControllerBlocks, and createSensingBlocks, which adds the controller switch.
  createCommonBlocks('kelda', { watchVariables: keldaSet.watch.checkboxInFlyout() });
  createArmBlocks();
  createControllerBlocks();
  createDrivetrainBlocks();
  createEventsBlocks();
  createMotionBlocks();
  createSensingBlocks();
  createSoundsBlocks();
  createKeldaVariableBlocks();
}

/** The whole block set of the classroom controller, for both of its generations. */
import { Mibo_ConfigData } from '../../ConfigData/Mibo_ConfigData';
import { variablesPrefixOf } from '../aliases';
import { createCommonBlocks } from '../Common/Common_Blocks';
import { setVariableHooks } from '../Common/variableHooks';
import { defineLineBlocks, withText } from '../Controllers/controllerSet';
import { eventRows, pressedOrReleased } from '../Controllers/events';
import { cylinderRow, drivetrainRows, motorRows } from '../Controllers/motion';
import { miboOptions } from '../controllerOptions';
import { choice, dropdown, row } from '../defineBlocks';
import { Mibo_Dropdowns as lists } from './Mibo_Dropdowns';
import { createLooksBlocks } from './Mibo_Looks';
import { createSensingBlocks, miboSet, touchLED } from './Mibo_Sensing';

const { statement, hat } = row;

function createMotionBlocks(): void {
  // One argument for the compressor row; cylinderRow gets the bare list instead and makes its own.
  const pneumatic = dropdown('PNEUMATIC', lists.pneumaticList);
  defineLineBlocks('mibo', 'drivetrain', drivetrainRows(miboSet));
  // The shared motor rows are taken as they are, except that spin to position gets Mibo's own
  // text. It is found by its exact type, so renaming the type in motorRows would quietly bring
  // back the shared text. The spread makes a copy and leaves the shared row alone. The cylinder
  // choices are looked up by the name of the pneumatic device.
  defineLineBlocks('mibo', 'motion', [
    ...motorRows(miboSet).map((each) =>
      each.type === 'motion_spin_to_position' ? { ...each, textKey: 'mibo_motion_spin to position' } : each,
    ),
    cylinderRow('motion_pneumatics_cylinder', lists.pneumaticList, (name) =>
      Mibo_ConfigData.getPneumaticCylinderOptions(name),
    ),
    statement('motion_pneumatics_compressor', pneumatic, choice('STATE', miboOptions.onOff)),
  ]);
}

function createEventsBlocks(): void {
  const bumper = dropdown('BUMPER', lists.bumperList);
  // The arrow passes on only the name, so includeBuiltIn stays false and a physical robot's
  // built-in inertial sensor is not offered for this event.
  const gyro = dropdown('GYRO', (name) => lists.gyroList(name));
  const button = dropdown('BUTTON', lists.controllerButtons);
  // The rows inside withText carry their wording here, and %1 stands for the argument. The other
  // hats written here have no text of their own in this list.
  defineLineBlocks('mibo', 'event', [
    ...eventRows(miboSet),
    withText('when %1 pressed', hat('events_bumper_pressed', bumper)),
    withText('when %1 released', hat('events_bumper_released', bumper)),
    hat('events_when_touchled', touchLED, pressedOrReleased),
    hat('events_when_brain_button', dropdown('BUTTON', lists.brainButtons), pressedOrReleased),
    hat('events_gyro_changed', gyro),
    withText('when controller button %1 pressed', hat('events_buttonpressed', button)),
  ]);
}

/**
 * Can be called alone to set the variable hooks again without registering the types.
 */
export const createMiboVariableBlocks = (): void => setVariableHooks(variablesPrefixOf('mibo'));

/** Registers every type and the variable hooks. Done again, it replaces them. */
export function createMiboBlocks(): void {
  // Variables get their watch setting from miboSet, as the sensing rows do through marksOf.
  // createLooksBlocks reads the console setting as it runs, so a change of that setting needs
  // another call.
  createCommonBlocks('mibo', { watchVariables: miboSet.watch.checkboxInFlyout() });
  createEventsBlocks();
  createLooksBlocks();
  createMotionBlocks();
  createSensingBlocks();
  createMiboVariableBlocks();
}

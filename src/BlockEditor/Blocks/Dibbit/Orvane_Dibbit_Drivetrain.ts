import { BlockEditor } from '../../BlockEditorAccess';
import { blockText, defineBlocks, dropdown, followNumber, numberInput as number, row } from '../defineBlocks';
import { brakeMode, driveUnits, obstacles, spinDirection, turnDirection } from './Orvane_Dibbit_Dropdown';

const { statement } = row;
const direction = dropdown('DIRECTION', spinDirection);
const side = dropdown('TURNDIRECTION', turnDirection);

/** "1 step", but "2 steps": the unit's word follows the number that is typed before it. */
function countSteps(type: string): void {
  const definition = BlockEditor.Blocks[type]!;
  const { init } = definition;
  definition.init = function () {
    init.call(this);
    const unit = this.getField('UNITS')!;
    followNumber(
      unit,
      () => this.getInput('AMOUNT'),
      (typed) =>
        typed === 1 && unit.getValue() === 'step' ? blockText('com_options_distance_units_step') : undefined,
    );
    unit.getAriaValue = unit.getText;
  };
}

export function createDrivetrainBlocks(): void {
  defineBlocks('drivetrain', [
    statement('dibbit_drivetrain_drive', direction),
    statement('dibbit_drivetrain_drive_for', direction, number('AMOUNT'), dropdown('UNITS', driveUnits)),
    statement('dibbit_drivetrain_drive_until', direction, dropdown('OBSTACLES', obstacles)),
    statement('dibbit_drivetrain_turn', side),
    statement('dibbit_drivetrain_turn_for', side, number('AMOUNT')),
    statement('dibbit_drivetrain_turn_to_heading', number('HEADING')),
    statement('dibbit_drivetrain_stop_driving'),
    statement('dibbit_drivetrain_set_drive_velocity', number('VELOCITY')),
    statement('dibbit_drivetrain_set_turn_velocity', number('VELOCITY')),
    statement('dibbit_drivetrain_set_drive_timeout', number('TIMEOUT')),
    statement('dibbit_drivetrain_set_drive_heading', number('HEADING')),
    statement('dibbit_drivetrain_set_drive_stopping', dropdown('MODE', brakeMode)),
  ]);
  countSteps('dibbit_drivetrain_drive_for');
}

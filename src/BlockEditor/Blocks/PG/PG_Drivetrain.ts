/*
 * Defines the playground's drivetrain blocks in a single `defineBlocks` call. The arguments are
 * built first and shared between rows, so a change to one reaches each block that uses it. Their
 * input names are also what the palette fills with starting numbers, so the two have to agree.
 */
import { defineBlocks, dontWaitToggle, dropdown, numberInput, row } from '../defineBlocks';
import { PG_Dropdown as lists } from './PG_Dropdown';

const { statement } = row;

export function createDrivetrainBlocks(): void {
  // Passing the name alone leaves `forwardOnly` at false, so the full list of directions is
  // offered.
  const direction = dropdown('DIRECTION', (name) => lists.spinDirection(name));
  const side = dropdown('TURNDIRECTION', lists.turnDirection);
  // With `false` the list is minerals, enemy and base; obstacle and hazard are left out.
  const object = dropdown('OBJECT', (name) => lists.seeables(name, false));
  const velocity = [numberInput('VELOCITY'), dropdown('UNITS', lists.velocityUnits)];
  const amount = numberInput('AMOUNT');
  // `pg_drivetrain_set_drive_rotation` takes this input too, so its number sits under `HEADING`,
  // while `pg_drivetrain_turn_to_rotation` has `ROTATION`.
  const heading = numberInput('HEADING');
  const obstacle = dropdown('OBSTACLES', lists.driveUntilUnits);
  defineBlocks('drivetrain', [
    statement('pg_drivetrain_drive', direction),
    statement(
      'pg_drivetrain_drive_for',
      direction,
      amount,
      dropdown('UNITS', lists.driveUnits),
      dontWaitToggle,
    ),
    statement('pg_drivetrain_drive_until', direction, obstacle, dontWaitToggle),
    statement('pg_drivetrain_drive_to_object', object, dontWaitToggle),
    statement('pg_drivetrain_turn', side),
    statement('pg_drivetrain_turn_for', side, amount, dontWaitToggle),
    statement('pg_drivetrain_turn_to_object', object, dontWaitToggle),
    statement('pg_drivetrain_turn_to_heading', heading, dontWaitToggle),
    statement('pg_drivetrain_turn_to_rotation', numberInput('ROTATION'), dontWaitToggle),
    statement('pg_drivetrain_go_to_object', object, dontWaitToggle),
    statement('pg_drivetrain_stop_driving'),
    statement('pg_drivetrain_set_drive_velocity', ...velocity),
    statement('pg_drivetrain_set_turn_velocity', ...velocity),
    statement('pg_drivetrain_set_drive_heading', heading),
    statement('pg_drivetrain_set_drive_rotation', heading),
    statement('pg_drivetrain_set_drive_timeout', numberInput('TIMEOUT')),
  ]);
}

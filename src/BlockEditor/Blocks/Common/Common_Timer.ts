import { defineBlocks, row } from '../defineBlocks';

/** The program timer of the floor robot, real or in a playground. */
export function createTimerBlocks(): void {
  defineBlocks('sensing', [
    row.statement('dibbit_sensing_reset_timer'),
    row.watchedNumber('dibbit_sensing_timer_value'),
  ]);
}

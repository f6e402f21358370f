/** How a request to a robot ends. Silence is neither yes nor no: the robot may have done it all the same. */

import { RequestRefusedError } from '@pelmora/device-vocabulary';
import { getLogger } from '../../logger';
import { CommandRefusedError } from './HWErrors';

const log = getLogger('Answer');
log.setHistoryLogger('Hardware');

export type Answer = 'yes' | 'no' | 'unknown';

/** Never fails. False and a refusal are a no; anything else that goes wrong may have reached the robot first. */
export async function answerTo(request: Promise<unknown>): Promise<Answer> {
  try {
    return (await request) === false ? 'no' : 'yes';
  } catch (error) {
    log.warn('a robot has not said yes:', error);
    return error instanceof RequestRefusedError || error instanceof CommandRefusedError ? 'no' : 'unknown';
  }
}

import { DuplicateVariablesError } from '../codeGenErrors';
import { MODALCONTROL } from '../controls/dialogs';
import { Actions } from '../flux';
import { AlertTypes } from '../globals';
import { getLogger } from '../logger';

const log = getLogger('codeGen');

/**
 * Asks a product line for its program. Answers the text, or nothing when there is none; then the reason has been shown.
 * Never fails.
 */
export function runGenerator(generate: () => string | undefined): string | undefined {
  try {
    return generate();
  } catch (error) {
    log.error('no program could be generated', error);
    if (error instanceof DuplicateVariablesError) MODALCONTROL.showDuplicateVariablesError(error.data);
    else Actions.showAlertMessage(error instanceof Error ? error.message : String(error), AlertTypes.error);
    return undefined;
  }
}

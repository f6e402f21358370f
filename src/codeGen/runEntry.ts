import { DuplicateVariablesError, PlatformTypeError } from '../codeGenErrors';
import { MODALCONTROL } from '../controls/dialogs';
import { checkNames } from '../ErrorProcessor/checkNames';
import { Actions } from '../flux';
import { AlertTypes } from '../globals';
import { i18n } from '../i18n';
import { currentLine } from '../lines';
import type { LineId } from '../lines/types';
import { getLogger } from '../logger';
import type { TextKey } from '../textKeys';

/** A program is for the robot of this line. The key is of what people are told otherwise. */
export function refuseOtherLine(robot: LineId, key: TextKey): void {
  if (currentLine.robots.brain.id !== robot) throw new PlatformTypeError(i18n.t(key));
}

const log = getLogger('codeGen');

/** Why there is no program, for people. What generators say to engineers is a key of the catalogue where people can meet it. */
export const reasonInWords = (error: unknown): string =>
  i18n.nameOf(error instanceof Error ? error.message : String(error));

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
    else Actions.showAlertMessage(reasonInWords(error), AlertTypes.error);
    return undefined;
  }
}

/** The same for blocks that are about to run. */
export const runBlocks = (generate: () => string | undefined): string | undefined =>
  runGenerator(() => {
    checkNames();
    return generate();
  });

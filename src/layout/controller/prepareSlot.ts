/** Start and Run begin what is in the chosen slot. Where that is another program than the open one, people decide. */
import { MODALCONTROL } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import { currentTargetName } from '../../targetPlatform';
import { sendToSlot, whenDownloadIsOver } from './download';
import { currentSlot } from './program';
import { forgetMistakes } from './programWatch';
import { holdsOpenProgram, lookAtOpenProgram, lookAtSlot, originIn, situationOf } from './slotPrograms';

const questions = { older: 'download.isOlder', unknown: 'download.mayDiffer' } as const;

async function ask(slot: number, signal: AbortSignal): Promise<'send' | 'older' | undefined> {
  const origin = originIn(slot);
  // There is nothing to choose from.
  if (origin === 'empty') return 'send';
  const message = i18n.t(questions[origin], { robot: currentTargetName, slot: slot + 1 });
  return new Promise((resolve) => {
    const dialog = MODALCONTROL.showOlderProgram(message, resolve);
    signal.addEventListener('abort', () => MODALCONTROL.close(dialog));
  });
}

/** People chose to run the slot's program instead of the open one. They are asked again when either has changed. */
let knowinglyOlder = '';

/** The slot's program did not start, so people are asked again the next time. */
export function askAgain(): void {
  knowinglyOlder = '';
}

/** Answers whether the slot can be started. */
export async function prepareSlot(signal: AbortSignal): Promise<boolean> {
  await whenDownloadIsOver(signal);
  const slot = currentSlot();
  await Promise.all([lookAtOpenProgram(), lookAtSlot(slot)]);
  if (signal.aborted) return false;
  const situation = situationOf(slot);
  const isMeant = holdsOpenProgram(slot) || situation === knowinglyOlder;
  const choice = isMeant ? 'older' : await ask(slot, signal);
  // What is wrong with a program that is sent now stays marked while it runs.
  if (choice === 'send') return sendToSlot();
  if (!choice) return false;
  if (!isMeant) knowinglyOlder = situation;
  forgetMistakes();
  return true;
}

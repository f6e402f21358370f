import { missingNames } from '../BlockEditor/Core/namesInUse';
import { InvalidDeviceError, InvalidSignatureError } from '../codeGenErrors';
import { printNotice, showConsole } from '../controls/console';
import { i18n } from '../i18n';
import { showFindings } from './showFindings';

/**
 * Before blocks run: says which of them name nothing that exists, and why. Throws where the program would do something else
 * without them.
 */
export function checkNames(): void {
  const missing = missingNames();
  const needed = missing.filter(({ isLeftOut }) => !isLeftOut);
  showFindings(
    needed.map(({ block, words }) => ({
      line: 0,
      column: 0,
      type: 'error',
      message: words,
      blockId: block.id,
    })),
  );
  const [first] = needed;
  if (first) throw new (first.isOff ? InvalidDeviceError : InvalidSignatureError)(first.words);
  if (missing.length === 0) return;
  const notice = missing.map(({ block, words }) =>
    i18n.t('names.leftOut', { block: block.toStringCustom(), why: words }),
  );
  printNotice(notice);
  showConsole(notice);
}

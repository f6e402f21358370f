/** The entries of a block's menu that turn it into Python. */
import { appState } from '../../AppInfo';
import { MODALCONTROL } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import { robotFor } from '../../lines';
import { getLogger } from '../../logger';
import { isSwitchSupportedOnDevice } from '../../platformInfo';
import { BlockEditor, type Blockly } from '../BlockEditorAccess';
import { obstacleTo } from './blockLanguages';
import { type Conversion, convert, fitsAsCode } from './mixedModeConversions';

const log = getLogger('blockEditorMixedMode');

type Block = Blockly.Block;
type Status = 'enabled' | 'disabled' | 'hidden';

const isWrapper = (shape: 'isCShape' | 'isEShape' | 'isCEShape') => (block: Block) =>
  block.canConvertSubBlocks && block[shape];

/** A block with an output is a value, whatever its marks say. */
export const conversionItems: [
  id: string,
  how: Conversion,
  textKey: string,
  applies: (block: Block) => unknown,
][] = [
  [
    'mixedModeConvertSingle',
    'single',
    'single',
    (block) => !block.canConvertSubBlocks && !block.outputConnection,
  ],
  ['mixedModeConvertOutput', 'output', 'single', (block) => block.outputConnection],
  ['mixedModeConvertCWrapperContents', 'oneSlot', 'header', isWrapper('isCShape')],
  ['mixedModeConvertEWrapperContents', 'severalSlots', 'header', isWrapper('isEShape')],
  ['mixedModeConvertCEWrapperContents', 'severalSlots', 'header', isWrapper('isCEShape')],
  ['mixedModeConvertStack', 'stack', 'stack', (block) => block.canConvertStack && block.getNextBlock()],
];

function enabledOnConversionAllowed(): Status {
  if (!isSwitchSupportedOnDevice || !robotFor(appState.getAppState()).text) return 'hidden';
  return obstacleTo('python') ? 'disabled' : 'enabled';
}

export function conversionStatus(block: Block, applies: (block: Block) => unknown): Status {
  const isFree = !block.isInFlyout && !block.isShadow() && block.isDeletable();
  const status = isFree && block.canConvertBlock && applies(block) ? enabledOnConversionAllowed() : 'hidden';
  return status === 'enabled' && (block.isConvertDummy || !fitsAsCode(block)) ? 'disabled' : status;
}

async function convertFromMenu(block: Block, how: Conversion): Promise<void> {
  try {
    (await robotFor(appState.getAppState()).text?.())?.setUp();
    if (block.isDeadOrDying()) return;
    const converted = convert(block, how) as Blockly.BlockSvg;
    // In a moment the library gives the old block's focus to a neighbour.
    setTimeout(() => {
      if (!converted.isDeadOrDying()) BlockEditor.focus(converted);
    });
  } catch (error) {
    log.error('a block was not converted', error);
    // The id of a block in a stack is for the log; people are told what is wrong with it.
    const fault = (error instanceof Error && error.cause) || error;
    const reason = fault instanceof Error ? fault.message : String(fault);
    MODALCONTROL.alert(i18n.t('text.blockNotConverted', { reason }));
  }
}

/** After the entries for reading aloud and for help. */
const firstWeight = 20;

export function addConversionEntries(): void {
  for (const [index, [id, how, textKey, applies]] of conversionItems.entries()) {
    BlockEditor.ContextMenu.addBlockEntry({
      id,
      weight: firstWeight + index,
      displayText: () => i18n.t(`blockeditor:mixed_convert_${textKey}`),
      preconditionFn: (block) => conversionStatus(block, applies),
      callback: (block) => void convertFromMenu(block, how),
    });
  }
}

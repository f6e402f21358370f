/**
 * Help that is put together from what is known of a block anyway: its tooltip, its fields and sockets, and what the robot's
 * library says about its command. So a new block has its page as soon as it has its row.
 */
import { appState } from '../../AppInfo';
import { BlockEditor, type Blockly } from '../../BlockEditor/BlockEditorAccess';
import { ownTooltip } from '../../BlockEditor/Blocks/defineBlocks';
import { obstacleTo } from '../../BlockEditor/Core/blockLanguages';
import { i18n } from '../../i18n';
import { robotFor } from '../../lines';
import type { HelpSource, TextSupport } from '../../lines/types';
import { getLogger } from '../../logger';
import { fenced } from '../helpTexts';
import { currentPalette, type Palette, toProgram } from '../programs';
import { pictureOf } from '../shapedBlocks';
import { commandOf } from './command';
import { exampleOf } from './examples';
import { describeInputs } from './inputs';

const log = getLogger('composedHelp');

/** Looks at a block as the palette offers it, in a workspace that nobody sees. */
function withBlock<T>(type: string, palette: Palette, look: (block: Blockly.Block) => T): T {
  return BlockEditor.Events.withoutEvents(() => {
    const workspace = new BlockEditor.Workspace();
    try {
      BlockEditor.Xml.domToWorkspace(toProgram([[pictureOf(type)]], palette), workspace);
      const [block] = workspace.getTopBlocks(false);
      if (!block) throw new Error(`The block "${type}" cannot be made.`);
      return look(block);
    } finally {
      workspace.dispose();
    }
  });
}

function commandFor(block: Blockly.Block, text?: TextSupport): ReturnType<typeof commandOf> {
  if (!text || obstacleTo('python')) return;
  try {
    text.setUp();
    return commandOf(block, text.api());
  } catch (error) {
    // As when the block's device was removed. The page helps without its Python.
    log.info('no command for', block.type, error);
    return undefined;
  }
}

export const help: HelpSource = {
  async entry(type, common) {
    if (!BlockEditor.Blocks[type]) return;
    const [palette, text] = await Promise.all([currentPalette(), robotFor(appState.getAppState()).text?.()]);
    return withBlock(type, palette, (block) => {
      const command = common || type.includes('mixed_') ? undefined : commandFor(block, text);
      const sentence = common ? ownTooltip(type) : block.getTooltip() || (command?.help ?? '');
      const example = exampleOf(block, palette);
      const tryIt = example ? [`## ${i18n.t('help.tryIt')}`, i18n.t(`help.example.${example.kind}`)] : [];
      const inPython = command && [
        `## ${i18n.t('help.inPython')}`,
        fenced('', command.line),
        ...(command.help === sentence ? [] : [command.help]),
      ];
      return {
        sentence,
        choices: common?.choices ? '' : describeInputs(block),
        sections: [tryIt, ...(inPython ? [inPython] : [])].map((section) => section.join('\n\n')),
      };
    });
  },
  example: (type, palette) => withBlock(type, palette, (block) => exampleOf(block, palette)?.scripts ?? []),
};

/** The program's own entries in the menu of a block: reading it aloud and its help. */
import type { Blockly } from '@pelmora/blockeditor-component';
import { speechPort } from '../../controls/speech';
import { sendGAEvent } from '../../GA';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import { getLogger } from '../../logger';
import { PlatformIsAndroid } from '../../platformInfo';
import { BlockEditor } from '../BlockEditorAccess';

const log = getLogger('blockEditorMixedMode');

interface MenuItem {
  displayText(): string;
  preconditionFn(block: Blockly.BlockSvg): 'enabled' | 'disabled' | 'hidden';
  callback(block: Blockly.BlockSvg): void;
}

const text = (key: string) => i18n.t(`blockeditor:${key}`);

/** Reads the block aloud, or stops the speech that is playing. */
function readBlock(block: Blockly.BlockSvg): void {
  const speech = speechPort.current;
  if (!speech) return;
  if (speech.isSpeaking()) {
    speech.stop();
    return;
  }
  sendGAEvent('Read Block', 'BlockEditor Actions');
  speech.speak(block.toStringCustom(speech.correctFieldStrings));
}

/** Waits until the menu has closed and given the focus back. */
export function contextGetBlockHelp(block: Blockly.BlockSvg): void {
  setTimeout(() => {
    try {
      GlobalEventSystem.fireEvent('HelpSystemManager.setAndOpenBlocksHelp', block.workspace.id, block.id);
    } catch (error) {
      log.error('could not find help for', block.type, 'due to:', error);
    }
  }, 0);
}

/** A developer's switch that prints the type of each block whose menu opens, for the authors of help pages. */
const printsTypes = () => (globalThis as { enablePrintCommandID?: boolean }).enablePrintCommandID === true;

export const contextMenuItems: Record<string, MenuItem> = {
  readBlock: {
    displayText: () =>
      speechPort.current?.isSpeaking() ? `${text('stop_read_block')} (Esc)` : text('read_block'),
    preconditionFn: () => (speechPort.current?.isSupported() && !PlatformIsAndroid ? 'enabled' : 'hidden'),
    callback: readBlock,
  },
  getBlockHelp: {
    displayText: () => text('block_help'),
    preconditionFn(block) {
      if (printsTypes()) console.log('Block ID:', block.type);
      return 'enabled';
    },
    callback: contextGetBlockHelp,
  },
};

/** After the library's own entries. */
const firstWeight = 10;

export function addBlockMenuEntries(): void {
  Object.entries(contextMenuItems).forEach(([id, item], index) => {
    BlockEditor.ContextMenu.addBlockEntry({ id, weight: firstWeight + index, ...item });
  });
}

/** What the blocks that print have in common. */
import { getTargetLang } from '../../BlockEditorAccess';
import { type BlockRow, dropdown, wordsInput } from '../defineBlocks';
import { brainTarget, consoleTarget, type NameRow, precisionVariable } from '../developerVariables';
import { printPrecisions } from './Common_Dropdowns';

export const printable = wordsInput('DATA', ['Number', 'String', 'Boolean', 'ColorName']);
export const printableButColors = wordsInput('DATA', ['Number', 'String', 'Boolean']);
export const precision = dropdown('PRECISION', printPrecisions);

const declaring =
  (target: NameRow) =>
  (row: BlockRow): BlockRow => ({
    ...row,
    ownVariables: ({ type }) => {
      // A JavaScript program declares its one precision itself.
      if (getTargetLang() === 'js') return [];
      // An arm has no screen: its console is what it calls its brain.
      return [
        type.startsWith('wendal_') ? precisionVariable(brainTarget, 'Brain') : precisionVariable(target),
      ];
    },
  });

/** For a block that reads or sets the precision of numbers there. */
export const onConsole = declaring(consoleTarget);
export const onScreen = declaring(brainTarget);

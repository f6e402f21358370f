/** Dibbit's help is written by hand, block by block, for children who have just learnt to read. */
import type { HelpSource } from '../../lines/types';
import { helpFiles } from '../helpFiles';
import { makeExamples } from './examples';

export const dibbitTexts = helpFiles(
  import.meta.glob<string>('../../../webapp/help/*/dibbit/*.md', { query: '?raw', import: 'default' }),
);

export const help: HelpSource = {
  entry: dibbitTexts.find,
  example: (type) => makeExamples()[type] ?? [],
};

/** The built-in help of a block: what its line says about it, with what all lines say about the common block behind it. */
import { appState } from '../AppInfo';
import { commonTypeOf } from '../BlockEditor/Blocks/aliases';
import { i18n } from '../i18n';
import { playLabel } from '../layout/toolbar/playLabel';
import { robotFor } from '../lines';
import { helpFiles } from './helpFiles';
import { type BlockHelp, pageOf } from './helpTexts';

const commonHelp = helpFiles(
  import.meta.glob<string>('../../webapp/help/*/*.md', { query: '?raw', import: 'default' }),
);

/** The common blocks' texts, in the present language. */
export const getBlocksData = (): Promise<BlockHelp> => commonHelp.inLanguage();

/** The help text of a block type, or a word of apology where there is none. */
export async function findMarkdownByID(id: string): Promise<string> {
  const [source, common] = await Promise.all([
    robotFor(appState.getAppState()).help(),
    commonHelp.find(commonTypeOf(id)),
  ]);
  const own = await source.entry(id, common);
  return own
    ? pageOf(id, own, common).replaceAll('{{play}}', i18n.t(playLabel))
    : i18n.t('Help not implemented', { blockId: id });
}

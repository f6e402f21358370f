// @vitest-environment jsdom
/**
 * Reads every block of the palettes as a sentence, with the choices of its fields: "when [pressed|released]". Who translates
 * gets the sentences of all languages to read aloud: `BLOCKS_ALOUD=/tmp/aloud npx vitest run blocksAloud`.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { AppStateRecord } from '../src/AppInfo';
import type { Blockly } from '../src/BlockEditor/BlockEditorAccess';
import type { LineId } from '../src/lines/types';
import { switchLine } from './switchLine';

/**
 * Lines that are missing here, such as dibbit or lumora, go without configureRobot.
 */
const configurable = { kelda: 'Kelda', torra: 'Torra', mibo: 'Mibo', pello: 'Pello' } as const;

const robots: [LineId, Partial<AppStateRecord>][] = [
  ['dibbit', {}],
  ['pello', {}],
  ['kelda', {}],
  ['kelda', { targetMode: 'Virtual', robotModel: 'rendal26' }],
  ['torra', {}],
  ['torra', { targetMode: 'Virtual' }],
  ['torra', { hardwareTarget: 'arm' }],
  ['mibo', {}],
  ['mibo', { targetGen: 'First' }],
  ['mibo', { targetMode: 'Virtual', robotModel: 'minster26' }],
  ['sarvik', {}],
  ['flenn', {}],
  ['lumora', { robotModel: 'lumoraAdv' }],
  ['lumora', { robotModel: 'lumoraEnhMaze' }],
  ['lumora', { robotModel: 'dustrun' }],
  ['lumora', { robotModel: 'rir24' }],
];

const wordsOf = (field: Blockly.Field): string => {
  // Variable fields are drop-downs too, but their rows are the user's names, so they are read as
  // plain text.
  if (!('getOptions' in field) || field.referencesVariables()) return field.getText();
  const labels = (field as Blockly.FieldDropdown)
    .getOptions(false)
    .flatMap((row) => (row === 'separator' ? [] : [row[0]]))
    .map((label) => (typeof label === 'string' ? label : 'alt' in label ? label.alt : ''));
  return `[${labels.join('|')}]`;
};

const sentenceOf = (block: Blockly.Block): string =>
  block.inputList
    .flatMap(({ fieldRow, connection }) => {
      const inside = connection?.targetBlock();
      // A block inside a socket is read in round brackets by the same function, and an empty
      // socket gives "()". An input without a connection adds an empty string, which the filter
      // below removes.
      return [...fieldRow.map(wordsOf), inside ? `(${sentenceOf(inside)})` : connection ? '()' : ''];
    })
    .filter((words) => words.trim())
    .join(' ');

/** Devices and colours that people name have capitals. Functions are called so in every language. */
const englishWords =
  /(?<![\w"(])(?!abs|floor|ceiling|sqrt|a?sin|a?cos|a?tan|log|negate|in-lb)[a-z]{3,}(?![\w(])/;

test.each(robots)('no block of %s %j speaks English to others', async (line, state) => {
  switchLine(line);
  const { appState } = await import('../src/AppInfo');
  // The state is set before the robot is configured and its blocks are created, since robotFor
  // chooses by it.
  await appState.setAppState(state);
  const { RCSettings, RerozIonfigManager, VirtualRCManager } = await import('@pelmora/robot-config');
  const devices = configurable[line as keyof typeof configurable];
  if (devices) {
    const { configureRobot } = await import('./robots/configured');
    await configureRobot(devices, { generation: state.targetGen });
  }
  if (state.hardwareTarget === 'arm') RerozIonfigManager.loadDevices([]);
  if (state.robotModel) VirtualRCManager.setCurrentModel(state.robotModel);
  const { BlockEditor } = await import('../src/BlockEditor/BlockEditorAccess');
  const { currentPalette } = await import('../src/HelpSystem/programs');
  const { i18n } = await import('../src/i18n');
  const { currentLine, robotFor } = await import('../src/lines');
  RCSettings.i18n = i18n;
  // The block types have to be registered before sentencesIn can turn palette entries into blocks.
  (await robotFor(appState.getAppState()).blocks!()).create();

  async function sentencesIn(language: string): Promise<string[]> {
    // The language changes before the palette is read, so each call builds its sentences anew, and
    // the check in Arabic does not depend on which languages were written before it.
    await i18n.changeLanguage(language);
    const { entries } = await currentPalette();
    const workspace = new BlockEditor.Workspace();
    return BlockEditor.Events.withoutEvents(() =>
      [...entries].map(
        ([type, entry]) => `${type}: ${sentenceOf(BlockEditor.Xml.domToBlock(entry, workspace))}`,
      ),
    );
  }

  const folder = process.env.BLOCKS_ALOUD;
  if (folder) {
    mkdirSync(folder, { recursive: true });
    for (const language of currentLine.languages) {
      // The state's values keep the rows of one line apart: torra with targetMode Virtual writes
      // files that begin with "torra-Virtual-", and plain torra files that begin with "torra-" and
      // the language.
      const name = [line, ...Object.values(state), language].join('-');
      writeFileSync(`${folder}/${name}.txt`, `${(await sentencesIn(language)).join('\n')}\n`);
    }
  }
  // Arabic shares no letter with English. Blocks that hold Python are left out.
  const spoken = (await sentencesIn('ar')).filter((sentence) => !/^\w*mixed_/.test(sentence));
  // An empty or nearly empty palette would pass the next check without a single sentence having
  // been tested.
  expect(spoken.length).toBeGreaterThan(50);
  // The type in front of each sentence is made of English words and is cut off for the test only,
  // so a failure still names the block. The pattern has no g flag, so test keeps no position from
  // one sentence to the next.
  expect(spoken.filter((sentence) => englishWords.test(sentence.replace(/^\w+: /, '')))).toEqual([]);
});

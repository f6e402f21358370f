/**
 * Help texts as they are written, each file a few blocks. A block's text begins with its type as a heading. Below it stand
 * one or two sentences, a list of its choices, and sections.
 *
 * webapp/help/<language>/*.md has the common blocks under their common names, in words that fit every line: "{{play}}" stands
 * for the word on the button that starts a program. A line adds what is its own, beginning with the section "Try it".
 */
export interface HelpEntry {
  sentence: string;
  choices: string;
  /** Each with its heading. The first is "Try it"; it is empty where there is nothing to try. */
  sections: string[];
}
export type BlockHelp = Record<string, HelpEntry>;

/** Fenced passages that stand for drawings: the block itself, and the program of its "Try it". */
export const blockFence = 'block';
export const exampleFence = 'example';
export const fenced = (fence: string, text: string) => `\`\`\`${fence}\n${text}\n\`\`\``;

/** A block's page. The block is drawn after its first sentences, the example below "Try it". */
export function pageOf(type: string, own: HelpEntry, common?: HelpEntry): string {
  const [tryIt, ...sections] = own.sections;
  return [
    own.sentence || common?.sentence,
    fenced(blockFence, type),
    own.choices || common?.choices,
    tryIt,
    tryIt && fenced(exampleFence, type),
    ...sections,
    ...(common?.sections ?? []),
  ]
    .filter(Boolean)
    .join('\n\n');
}

function readEntry(text: string): HelpEntry {
  const [about = '', ...sections] = text.split(/\n(?=## )/).map((part) => part.trim());
  const [sentence = '', ...choices] = about.split(/(?:^|\n)(?=- )/);
  return about.startsWith('- ')
    ? { sentence: '', choices: about, sections }
    : { sentence: sentence.trim(), choices: choices.join('\n'), sections };
}

export function readHelpFile(text: string): BlockHelp {
  const help: BlockHelp = {};
  for (const part of text.split(/^# /m).slice(1)) {
    const end = part.indexOf('\n');
    help[part.slice(0, end).trim()] = readEntry(part.slice(end));
  }
  return help;
}

/**
 * Help texts as they are written: webapp/help/<language>/*.md, each file a few blocks. A block's text begins with its type
 * as a heading. Below it stand one or two sentences and the choices, then "Try it" and "Tip".
 */
export interface HelpEntry {
  /** The block's type. */
  name: string;
  markdown: string;
}
export type BlockHelp = Record<string, HelpEntry>;

/** Fenced passages that stand for drawings: the block itself, and the program of its "Try it". */
export const blockFence = 'block';
export const exampleFence = 'example';
const drawing = (fence: string, type: string) => `\`\`\`${fence}\n${type}\n\`\`\``;

/** Puts the drawings between the words: the block after its first sentences, the example below "Try it". */
function withDrawings(type: string, text: string): string {
  const [about = '', tryIt, ...rest] = text.trim().split(/\n(?=## )/);
  const [sentence = '', ...choices] = about.trim().split(/\n\n/);
  return [
    sentence,
    drawing(blockFence, type),
    ...choices,
    ...(tryIt ? [tryIt.trim(), drawing(exampleFence, type)] : []),
    ...rest,
  ].join('\n\n');
}

export function readHelpFile(text: string): BlockHelp {
  const help: BlockHelp = {};
  for (const part of text.split(/^# /m).slice(1)) {
    const end = part.indexOf('\n');
    const name = part.slice(0, end).trim();
    help[name] = { name, markdown: withDrawings(name, part.slice(end)) };
  }
  return help;
}

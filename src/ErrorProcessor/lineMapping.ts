/** Which block a line of a generated program came from. */

import { getLogger } from '../logger';
import type { Finding } from './Finding';

const log = getLogger('lineMapping');
log.setHistoryLogger('ErrorProcessing');

/** The block that made each line of a program, the first line first. Lines of the frame have none. */
export type BlockIds = readonly (string | undefined)[];

/** Which of its block's lines a line is, counted from 0; nothing where it is not the block's. */
export const blockLineOf = (line: number, blockId?: string, blockIds: BlockIds = []): number | undefined =>
  blockId !== undefined && blockIds[line - 1] === blockId ? line - 1 - blockIds.indexOf(blockId) : undefined;

/** The same line of the block in another program, from 1. Its first line when the block has fewer there; 0 when it is not there. */
export function lineOfBlock(blockId: string, blockIds: BlockIds, blockLine = 0): number {
  const first = blockIds.indexOf(blockId);
  return 1 + (blockIds[first + blockLine] === blockId ? first + blockLine : first);
}

/** Names with each finding the block of its line. A finding that has its block keeps it. */
export function adjustLineNumbers<Found extends Finding>(
  findings: readonly Found[],
  blockIds: BlockIds = [],
) {
  return findings.map((finding): Found => {
    const blockId = finding.blockId ?? blockIds[finding.line - 1];
    log.debug('line', finding.line, 'is block', blockId);
    if (blockId === undefined) return finding;
    return { ...finding, blockId, blockLine: blockLineOf(finding.line, blockId, blockIds) };
  });
}

/** The block of the innermost frame of a traceback that belongs to one. */
export function checkErrorBlockID(allData: readonly string[], blockIds: BlockIds = []): string | undefined {
  const blocks = allData.map((text) => blockIds[Number(/^ {2}(?:File .*?)?line (\d+)/.exec(text)?.[1]) - 1]);
  return blocks.findLast((blockId) => blockId !== undefined);
}

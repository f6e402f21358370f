/** Which block a line of a generated program came from. */

import { getLogger } from '../logger';
import type { Finding } from './Finding';

const log = getLogger('lineMapping');
log.setHistoryLogger('ErrorProcessing');

/** The block that made each line of a program, the first line first. Lines of the frame have none. */
export type BlockIds = readonly (string | undefined)[];

/** Names with each finding the block of its line. A finding that has its block keeps it. */
export function adjustLineNumbers<Found extends Finding>(
  findings: readonly Found[],
  blockIds: BlockIds = [],
) {
  return findings.map((finding): Found => {
    const blockId = finding.blockId ?? blockIds[finding.line - 1];
    log.debug('line', finding.line, 'is block', blockId);
    return blockId === undefined ? finding : { ...finding, blockId };
  });
}

/** The block of the innermost frame of a traceback that belongs to one. */
export function checkErrorBlockID(allData: readonly string[], blockIds: BlockIds = []): string | undefined {
  const blocks = allData.map((text) => blockIds[Number(/^ {2}(?:File .*?)?line (\d+)/.exec(text)?.[1]) - 1]);
  return blocks.findLast((blockId) => blockId !== undefined);
}

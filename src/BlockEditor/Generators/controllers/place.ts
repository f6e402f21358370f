import { appState, isVirtualMode } from '../../../AppInfo';
import { currentLine } from '../../../lines';
import type { Block, Generator } from '../rows';

export type Line = 'kelda' | 'torra' | 'mibo';

export const KELDA: readonly Line[] = ['kelda'];
export const TORRA: readonly Line[] = ['torra'];
export const MIBO: readonly Line[] = ['mibo'];
/** The two with 3-wire ports. */
export const TWINS: readonly Line[] = ['kelda', 'torra'];

/** The block that is being written, and for what. */
export interface Place {
  block: Block;
  line: Line;
  generator: Generator;
  isPython: boolean;
}

/** The text for a name in a template. It throws where the block cannot be written. */
export type Word = (place: Place, name: string) => string;
export type Words = Readonly<Record<string, Word>>;

/** Only Python runs on a virtual robot. The simulator edition has none that uses Torra's blocks. */
export const isForVirtualRobot = ({ line, isPython }: Place): boolean =>
  isPython && (isVirtualMode() || (currentLine.virtualOnly === true && line !== 'torra'));

export const robotModel = (): string => appState.getAppState().robotModel ?? '';

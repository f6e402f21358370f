/**
 * Block descriptors: how every block of the program is declared. A block type's `init` hands one to `jsonInit` for each
 * new block, so texts, pictures and option lists are those of the moment in which the block is made.
 */
import type { Blockly } from './library';

export type ValueCheck = string | string[];

/** What a drop-down row shows: words, or a picture with the words that stand for it where the block is read as text. */
export type OptionLabel = string | { src: string; alt: string; width: number; height: number };

/** [label, stored value, value in another language]. Device rows carry the third; the block keeps the second. */
export type OptionRow = [label: OptionLabel, value: string, other?: string];

/** A device of the robot, or a thing that the user has made: a taught colour, a sound. */
export type Naming = 'device' | 'thing';

export type BlockArgument =
  | {
      type: 'input_value';
      name: string;
      check?: ValueCheck;
      align?: Alignment;
      /** What is typed there is shown, joined or sent as it stands, also when it looks like a number. */
      keepsWords?: boolean;
    }
  | { type: 'input_statement'; name: string; check?: ValueCheck }
  | { type: 'input_dummy'; name?: string; align?: Alignment }
  | {
      type: 'field_dropdown';
      name: string;
      options: OptionRow[] | (() => OptionRow[]);
      /** Whether its rows are names that can go while a block still has them. */
      names?: Naming;
    }
  | {
      type: 'field_image';
      name?: string;
      src: string;
      width: number;
      height: number;
      alt?: string;
      flip_rtl?: boolean;
    }
  | {
      type: 'field_variable';
      name: string;
      variable?: string | null;
      variableTypes?: string[];
      defaultType?: string;
    }
  | {
      type: 'field_variable_getter';
      name: string;
      text?: string;
      variableTypes?: string[];
      defaultType?: string;
    }
  | { type: 'field_mutatortoggle'; name: string; expandedText: string }
  | {
      type: 'field_multilinetext';
      name: string;
      text?: string;
      useCustomEditor?: boolean;
      useMonospaceFont?: boolean;
    }
  | { type: 'field_input'; name: string; text?: string; spellcheck?: boolean }
  | { type: 'field_codeline'; name: string; text?: string; maxLength?: number; spellcheck?: boolean }
  | { type: 'field_number'; name: string; value?: number; min?: number; max?: number; precision?: number }
  | { type: 'field_label'; name?: string; text: string }
  | { type: 'field_label_serializable'; name: string; text: string };

export type Alignment = 'LEFT' | 'CENTRE' | 'RIGHT';

/** Rows are numbered from 0; `message1` is drawn below `message0`. */
export interface BlockDescriptor {
  /** "%1", "%2" … stand for the arguments of the row, in order. */
  message0?: string;
  message1?: string;
  message2?: string;
  message3?: string;
  args0?: BlockArgument[];
  args1?: BlockArgument[];
  args2?: BlockArgument[];
  args3?: BlockArgument[];
  lastDummyAlign0?: Alignment;
  lastDummyAlign1?: Alignment;
  lastDummyAlign2?: Alignment;
  lastDummyAlign3?: Alignment;
  inputsInline?: boolean;
  output?: ValueCheck;
  category?: string;
  style: string;
  extensions?: string[];
  mutator?: string;
  checkboxInFlyout?: boolean;
}

const rows = [0, 1, 2, 3] as const;

/** Whether the text names each of its arguments exactly once. The library throws where it doesn't. */
function namesEveryArgument(message: string, count: number): boolean {
  const named = [...message.matchAll(/%(\d+)/g)].map((match) => Number(match[1])).sort((a, b) => a - b);
  return named.length === count && named.every((number, index) => number === index + 1);
}

/** One bad translation must not cost the block: its inputs show after the type's name instead. */
export function safeMessage(type: string, message: string | undefined, count: number): string {
  const text = message ?? '';
  if (namesEveryArgument(text, count)) return text;
  return [type, ...Array.from({ length: count }, (_, index) => `%${index + 1}`)].join(' ');
}

/** The descriptor in the library's own form. */
export function toLibraryForm(block: Blockly.Block, descriptor: BlockDescriptor): Record<string, unknown> {
  const { category: _category, checkboxInFlyout: _checkbox, ...form } = descriptor;
  const made: Record<string, unknown> = { ...form };
  for (const row of rows) {
    const args = descriptor[`args${row}`];
    const message = descriptor[`message${row}`];
    if (message === undefined && !args?.length) continue;
    made[`message${row}`] = safeMessage(block.type, message, args?.length ?? 0);
    // The library has another name for pictures that are mirrored where people read from right to left.
    made[`args${row}`] = args?.map((each) =>
      each.type === 'field_image' ? { ...each, flipRtl: each.flip_rtl } : each,
    );
  }
  return made;
}

/**
 * The signature of a My Block: its words and inputs in order. Projects store it as a mutation whose "proccode" is the text
 * of the block with a sign for each input, such as "jump %n times".
 */
import { Blockly } from '../library';

/** "n" takes a number or words, "b" a yes or no. */
export type InputKind = 'n' | 'b';
export interface MyBlockInput {
  kind: InputKind;
  id: string;
  name: string;
}
export type SignaturePart = { kind: 'label'; text: string } | MyBlockInput;
export type Signature = SignaturePart[];

const defaults = { n: 0, b: false };

export const inputsOf = (signature: Signature): MyBlockInput[] =>
  signature.filter((part): part is MyBlockInput => part.kind !== 'label');

/** The words of the block, without its inputs: its name. */
export const wordsOf = (signature: Signature): string =>
  signature
    .map((part) => (part.kind === 'label' ? part.text : ''))
    .join(' ')
    .replace(/\s+/g, ' ')
    .trim();

/** A percent sign that people type is doubled, so that it is no input. */
export const toProcCode = (signature: Signature): string =>
  signature
    .map((part) => (part.kind === 'label' ? part.text.trim().replaceAll('%', '%%') : `%${part.kind}`))
    .join(' ');

export function toMutation(signature: Signature): Element {
  const inputs = inputsOf(signature);
  const element = Blockly.utils.xml.createElement('mutation');
  const attributes = {
    proccode: toProcCode(signature),
    argumentids: JSON.stringify(inputs.map(({ id }) => id)),
    argumentnames: JSON.stringify(inputs.map(({ name }) => name)),
    argumentdefaults: JSON.stringify(inputs.map(({ kind }) => defaults[kind])),
    warp: 'false',
  };
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, value);
  return element;
}

function listOf(element: Element, attribute: string): string[] {
  try {
    const list: unknown = JSON.parse(element.getAttribute(attribute) ?? '[]');
    return Array.isArray(list) ? list.map(String) : [];
  } catch {
    return [];
  }
}

/** Programs of other versions write an input for words as "%s". */
export function fromMutation(element: Element): Signature {
  const ids = listOf(element, 'argumentids');
  const names = listOf(element, 'argumentnames');
  let index = 0;
  return (element.getAttribute('proccode') ?? '')
    .replace(/(^|[^%])(%[nbs])(?!\S)/g, '$1\0$2\0')
    .split('\0')
    .flatMap((token): Signature => {
      const kind = /^%([nbs])$/.exec(token)?.[1];
      if (!kind) return token.trim() ? [{ kind: 'label', text: token.trim().replaceAll('%%', '%') }] : [];
      const position = index++;
      return [
        {
          kind: kind === 'b' ? 'b' : 'n',
          id: ids[position] ?? `input${position}`,
          name: names[position] ?? `input ${position + 1}`,
        },
      ];
    });
}

/** The same block under a name that is free, and with inputs that can be told apart. */
export function withFreeNames(signature: Signature, takenProcCodes: ReadonlySet<string>): Signature {
  const names = new Set<string>();
  const apart = signature.map((part): SignaturePart => {
    if (part.kind === 'label') return part;
    const base = part.name.trim() || part.kind;
    let name = base;
    for (let number = 2; names.has(name); number += 1) name = `${base} ${number}`;
    names.add(name);
    return { ...part, name };
  });
  let free = apart;
  for (let number = 2; takenProcCodes.has(toProcCode(free)); number += 1) {
    free = [...apart, { kind: 'label', text: String(number) }];
  }
  return free;
}

/*
 * Turns mutation records into XML text and back, each way recursing through the children. Values
 * come back as texts, so numbers and booleans lose their type.
 */
import { xmlEscape } from '../util/xml-escape';
import type { MutationRecord } from './types';

export function mutationToXML({ tagName, children, ...attributes }: MutationRecord): string {
  const written = Object.entries(attributes)
    .filter(([, value]) => value !== undefined)
    .map(([name, value]) => {
      // String would turn a plain object into [object Object]; JSON keeps its content.
      const text = name === 'blockInfo' ? JSON.stringify(value) : String(value);
      return ` ${name}="${xmlEscape(text)}"`;
    });
  return `<${tagName}${written.join('')}>${children.map(mutationToXML).join('')}</${tagName}>`;
}

/** Reads a mutation. Every attribute becomes a text. */
export function mutationFromXML(source: Element | string): MutationRecord {
  // Only the outermost call may parse a text; children arrive as elements.
  const element =
    typeof source === 'string' ? new DOMParser().parseFromString(source, 'text/xml').documentElement : source;
  return {
    tagName: element.tagName,
    children: [...element.children].map(mutationFromXML),
    ...Object.fromEntries([...element.attributes].map(({ name, value }) => [name, value])),
  };
}

/** Reads and changes the block workspace of a stored project, without the block editor. */
import { parseProgramText } from '@pelmora/program-text';
import { DamagedProjectError } from '../ProjectData/ProjectRecord';

export const parseWorkspace = (text: string): XMLDocument => parseProgramText(text, DamagedProjectError);

export const getChildrenElementsByTag = (parent: Element, tag: string): Element[] =>
  [...parent.children].filter((child) => child.localName === tag);

export const getElementByTagAndAttribute = (
  parent: Element,
  tag: string,
  attribute: string,
  value: string,
): Element | undefined =>
  getChildrenElementsByTag(parent, tag).find((child) => child.getAttribute(attribute) === value);

export const getTopBlocks = (document: XMLDocument): Element[] =>
  getChildrenElementsByTag(document.documentElement, 'block');

/** Calls the handler on each block that hangs directly on this one: in its inputs, in its branches, and below it. */
export function updateConnectedBlockElements(block: Element, handler: (block: Element) => void): void {
  for (const holder of ['value', 'statement', 'next'].flatMap((tag) =>
    getChildrenElementsByTag(block, tag),
  )) {
    for (const held of holder.children) {
      if (held.localName === 'block' || held.localName === 'shadow') handler(held);
    }
  }
}

export function forEachBlock(document: XMLDocument, action: (block: Element) => void): void {
  const visit = (block: Element) => {
    action(block);
    updateConnectedBlockElements(block, visit);
  };
  getTopBlocks(document).forEach(visit);
}

/** New elements need the namespace of the program around them, or they would not be read as part of it. */
export function addBlockField(block: Element, name: string, value: string): void {
  const field = block.ownerDocument.createElementNS(block.namespaceURI, 'field');
  field.setAttribute('name', name);
  field.textContent = value;
  block.append(field);
}

/** Turns a value input into a field that holds the text of the input's shadow block. */
export function convertInputBlockToFieldInput(block: Element, inputName: string, fieldName: string): void {
  const input = getElementByTagAndAttribute(block, 'value', 'name', inputName);
  if (!input) return;
  const shadow = getChildrenElementsByTag(input, 'shadow')[0];
  const text = (shadow && getChildrenElementsByTag(shadow, 'field')[0]?.textContent) ?? '';
  input.remove();
  const field = getElementByTagAndAttribute(block, 'field', 'name', fieldName);
  if (field) field.textContent = text;
  else addBlockField(block, fieldName, text);
}

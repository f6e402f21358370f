/** Turns a line's palette text into the library's toolbox definition. */
import { Blockly } from '../library';

type Item = Record<string, unknown> & { kind: string };

export interface ToolboxDefinition {
  kind: 'categoryToolbox';
  contents: Item[];
}

/** Closes elements that close themselves: read as a web page, such a label would hold all the blocks after it. */
const expandElements = (text: string): string => text.replace(/<(\w+)([^<>]*)\/>/g, '<$1$2></$1>');

const attributesOf = (element: Element): Record<string, string> =>
  Object.fromEntries([...element.attributes].map(({ name, value }) => [name, value]));

/** A heading with a `custom` attribute stands for blocks that are made when the category opens; it shows no words. */
function toItem(element: Element): Item {
  const kind = element.nodeName.toLowerCase();
  const attributes = attributesOf(element);
  if (kind === 'block') return { kind, blockxml: element, ...(attributes.gap && { gap: attributes.gap }) };
  if (kind === 'label' && attributes.custom) return { kind: 'sep', gap: '24', custom: attributes.custom };
  if (kind !== 'category') return { ...attributes, kind };
  const { id, categoryStyle = attributes.categorystyle, custom, ...rest } = attributes;
  return {
    ...rest,
    kind,
    toolboxitemid: id,
    categorystyle: categoryStyle,
    contents: custom ? [{ kind: 'sep', gap: '24', custom }] : [...element.children].map(toItem),
  };
}

export function toToolboxDefinition(text: string): ToolboxDefinition {
  const root = Blockly.utils.xml.textToDom(expandElements(text));
  const items = [...root.children].map(toItem);
  const ids = new Set<unknown>();
  for (const item of items) {
    // Two sections of the logic category may carry one id; the library needs them apart.
    while (ids.has(item.toolboxitemid)) item.toolboxitemid = `${item.toolboxitemid}_`;
    ids.add(item.toolboxitemid);
  }
  return { kind: 'categoryToolbox', contents: items };
}

/** An extension as a palette would show it: its colours, and a block editor's definitions of its blocks, menus and fields. */
import { log } from '../util/log';
import { maybeFormatMessage } from '../util/maybe-format-message';
import { xmlEscape } from '../util/xml-escape';
import {
  ArgumentType,
  BlockType,
  type ExtensionArgument,
  type ExtensionLooks,
  type MenuItem,
  type MenuPair,
  type PreparedBlock,
  type PreparedExtensionInfo,
  SEPARATOR,
} from './types';

/**
 * Of these, the code below gives boolean blocks the hexagonal shape, reporters and menus that
 * accept reporters the round one, and other menus the square one.
 */
const OutputShape = { hexagonal: 1, round: 2, square: 3 } as const;

interface Definition {
  type: string;
  [member: string]: unknown;
}

/** What fills the slot of an argument. */
interface SlotInfo {
  /**
   * The block that sits in the slot until another covers it, and the field of that block which
   * holds the typed or chosen value.
   */
  shadow?: { type: string; fieldName: string };
  check?: string;
}

export interface Category extends Omit<ExtensionLooks, 'customFieldTypes'> {
  id: string;
  name: string;
  /** A block has its definition; a separator or a button has its XML. */
  blocks: { info: PreparedBlock | typeof SEPARATOR; json?: Definition; xml?: string }[];
  menus: { json: Definition }[];
  customFieldTypes: Record<
    string,
    {
      fieldName: string;
      extendedName: string;
      argumentTypeInfo: SlotInfo;
      json: Definition;
      fieldImplementation: unknown;
    }
  >;
}

/**
 * Used as a set, and only when an extension names no `color1`.
 */
const defaultColors = { color1: '#0f766e', color2: '#0d655e', color3: '#0b544e' };

const shadow = (type: string, fieldName: string): SlotInfo => ({ shadow: { type, fieldName } });

/**
 * Boolean has a check and no shadow, so its slot stays empty until a block is dropped in. IMAGE is
 * absent because `argument` turns it into a picture before it looks here.
 */
export const ArgumentTypeMap: Record<string, SlotInfo> = {
  [ArgumentType.ANGLE]: shadow('math_angle', 'NUM'),
  [ArgumentType.COLOR]: shadow('colour_picker', 'COLOUR'),
  [ArgumentType.NUMBER]: shadow('math_number', 'NUM'),
  [ArgumentType.STRING]: shadow('text', 'TEXT'),
  [ArgumentType.BOOLEAN]: { check: 'Boolean' },
  [ArgumentType.MATRIX]: shadow('matrix', 'MATRIX'),
  [ArgumentType.NOTE]: shadow('note', 'NOTE'),
};

/**
 * Null puts no limit on what may connect above or below.
 */
const statement = { previousStatement: null, nextStatement: null };

/**
 * Types that are absent here, namely commands, conditionals and loops, fall back to `statement`.
 * Hats and events have no `previousStatement`, so nothing can be attached above them.
 */
const shapes: Partial<Record<BlockType, object>> = {
  [BlockType.BOOLEAN]: { output: 'Boolean', outputShape: OutputShape.hexagonal },
  [BlockType.REPORTER]: { output: 'String', outputShape: OutputShape.round },
  [BlockType.HAT]: { nextStatement: null },
  [BlockType.EVENT]: { nextStatement: null },
};

const buttonActions = ['MAKE_A_LIST', 'MAKE_A_PROCEDURE', 'MAKE_A_VARIABLE'];

/**
 * Answers a label and a value. An item that is the text 'left' after formatting serves as both,
 * giving ['left', 'left']; an object keeps its `value` as it is and has only its `text` formatted.
 */
export function toMenuPair(given: MenuItem): MenuPair {
  const item = maybeFormatMessage(given);
  if (typeof item === 'string') return [item, item];
  // The second test is needed because `typeof null` is 'object' too.
  if (typeof item !== 'object' || !item)
    throw new Error(`Can't interpret menu item: ${JSON.stringify(item)}`);
  return [maybeFormatMessage(item.text), item.value];
}

function button({ text, callbackKey = '' }: PreparedBlock): string {
  // An unknown action is only logged; the button is still made and carries that key.
  if (!buttonActions.includes(callbackKey))
    log.error(`Custom button callbacks not supported yet: ${callbackKey}`);
  return `<button text="${xmlEscape(maybeFormatMessage(text ?? ''))}" callbackKey="${xmlEscape(callbackKey)}"></button>`;
}

function inlineImage({ dataURI, flipRTL = false }: ExtensionArgument): object {
  if (!dataURI) log.warn('Missing data URI in extension block with argument type IMAGE');
  return { type: 'field_image', src: dataURI ?? '', width: 24, height: 24, flip_rtl: flipRTL };
}

export function toCategory(extension: PreparedExtensionInfo): Category {
  const { id, name, showStatusButton, blockIconURI, menuIconURI } = extension;
  // `color1` alone decides for all three, so an extension's colours are never mixed with the
  // default ones.
  const { color1, color2, color3 } = extension.color1 ? extension : defaultColors;
  const looks = { inputsInline: true, colour: color1, colourSecondary: color2, colourTertiary: color3 };
  const ofOneField = (type: string, output: string, outputShape: number, field: object): Definition => ({
    ...{ type, message0: '%1', args0: [field], output, outputShape },
    ...looks,
  });
  // The menu blocks and the slots that refer to them must both build the name here, or a slot
  // would point to a block that does not exist. Menu 'size' of extension 'pen' becomes
  // 'pen_menu_size'.
  const menuId = (menu: string) => `${id}_menu_${menu}`;

  const menus = Object.entries(extension.menus).map(([menu, { items, acceptReporters }]) => {
    // A function is handed on uncalled, so that its items are worked out when the options are
    // asked for and not now. Fixed items are turned into pairs at once.
    const options = typeof items === 'function' ? items : items.map(toMenuPair);
    const shape = acceptReporters ? OutputShape.round : OutputShape.square;
    return {
      json: ofOneField(menuId(menu), 'String', shape, { type: 'field_dropdown', name: menu, options }),
    };
  });

  // Must be filled before the blocks are mapped below, because `argument` looks up custom types in
  // it.
  const customFieldTypes: Category['customFieldTypes'] = {};
  for (const [fieldName, { output, outputShape, implementation }] of Object.entries(
    extension.customFieldTypes ?? {},
  )) {
    const extendedName = `${id}_${fieldName}`;
    const field = `field_${extendedName}`;
    customFieldTypes[fieldName] = {
      ...{
        fieldName,
        extendedName,
        argumentTypeInfo: shadow(extendedName, field),
        fieldImplementation: implementation,
      },
      json: ofOneField(extendedName, output, outputShape, { name: field, type: field }),
    };
  }

  // The default covers a name that stands in the block's text but is missing from its `arguments`:
  // it gets a text slot.
  function argument(argumentName: string, info: ExtensionArgument = { type: ArgumentType.STRING }): object {
    if (info.type === ArgumentType.IMAGE) return inlineImage(info);
    // A menu wins over the argument's type. A type found in neither table leaves `slot` undefined,
    // and the input then has no shadow and no check.
    const slot = info.menu
      ? shadow(menuId(info.menu), info.menu)
      : (ArgumentTypeMap[info.type] ?? customFieldTypes[info.type]?.argumentTypeInfo);
    return { type: 'input_value', name: argumentName, ...slot };
  }

  /** In a block's words "[NAME]" stands for the argument of that name. */
  function definition({ opcode, blockType, text = opcode, arguments: args = {} }: PreparedBlock): Definition {
    const args0: object[] = [];
    // `push` answers the new length, which is exactly the argument's number counted from 1. "go
    // [STEPS] to [X]" becomes "go %1 to %2", with STEPS and X in `args0` in that order.
    const message0 = text.replace(
      /\[(\w+)\]/g,
      (_, each: string) => `%${args0.push(argument(each, args[each]))}`,
    );
    // These two types get a second row that holds the branch.
    const hasBranch = blockType === BlockType.LOOP || blockType === BlockType.CONDITIONAL;
    return {
      ...{ type: `${id}_${opcode}`, message0, args0, ...looks, ...(shapes[blockType] ?? statement) },
      ...(hasBranch && { message1: '%1', args1: [{ type: 'input_statement', name: 'SUBSTACK' }] }),
    };
  }

  const blocks = extension.blocks.map((info) => {
    if (info === SEPARATOR) return { info, xml: '<sep gap="36"></sep>' };
    return info.blockType === BlockType.BUTTON
      ? { info, xml: button(info) }
      : { info, json: definition(info) };
  });
  return {
    id,
    name,
    showStatusButton,
    blockIconURI,
    menuIconURI,
    color1,
    color2,
    color3,
    blocks,
    menus,
    customFieldTypes,
  };
}

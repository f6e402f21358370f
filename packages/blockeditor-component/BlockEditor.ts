/** The block library as this program uses it: everyone else reaches it through this object. */
import './patches';
import './block';
import './extensions';
import { OptionField } from './fields';
import './variables';
import './variableMenu';
import type { BlockDefinition } from './block';
import * as constants from './constants';
import { ContextMenu } from './contextMenu';
import { Events } from './events';
import { registerExtension, registerMutator } from './extensions';
import { CPP, JavaScript, Python } from './generators';
import { Blockly } from './library';
import { moveWithParent } from './moveWithParent';
import { Procedures } from './myBlocks';
import { gap } from './pasting';
import * as programXml from './programXml';
import { defineTheme, Themes } from './themes';
import { VariablesTyped } from './toolbox';

/** A line's palette as XML text, built anew from the settings of the moment. */
export type ToolboxBuilder = () => string;

const { createElement, textToDom } = Blockly.utils.xml;

export const BlockEditor = {
  ...constants,
  /** Every block type by its name. */
  Blocks: Blockly.Blocks as Record<string, BlockDefinition>,
  Extensions: { register: registerExtension, registerMutator },
  Themes,
  defineTheme,
  /** A workspace without a view. Its `getAll` answers every workspace of the page, those of dialogs and palettes included. */
  Workspace: Object.assign(Blockly.Workspace, { getAll: Blockly.common.getAllWorkspaces }),
  Gesture: Blockly.Gesture,
  warningIcon: Blockly.icons.IconType.WARNING,
  /** The workspace that has the focus, or had it last; undefined before the first one. */
  getMainWorkspace: () => Blockly.common.getMainWorkspace() as Blockly.WorkspaceSvg | undefined,
  focus: (block: Blockly.BlockSvg) => Blockly.getFocusManager().focusNode(block),
  /** A block follows the arrow keys, until Enter puts it down. */
  isMovedByKeys: () => Blockly.KeyboardMover.mover.isMoving(),
  makeField: (descriptor: { type: string }) => Blockly.fieldRegistry.fromJson(descriptor) as Blockly.Field,
  hideChaff: () => Blockly.hideChaff(),
  Events,
  CPP,
  JavaScript,
  Python,
  VariablesTyped,
  Procedures,
  ContextMenu,
  /** The library's own texts, in the language of the page. */
  Msg: Blockly.Msg as Record<string, string>,
  Xml: { ...Blockly.Xml, ...programXml, createElement, textToDom },
  moveWithParent,
  gap,
  /** By a person. What a block lacks also keeps it from running, and says so by itself. */
  isSwitchedOff: (block: Blockly.Block) => block.hasDisabledReason(Blockly.constants.MANUALLY_DISABLED),
  /** The fields in which the block names devices, and things that the user has made. */
  namingFields: (block: Blockly.Block) =>
    [...block.getFields()].filter((field) => field instanceof OptionField && field.names) as OptionField[],
  /** The addresses of the pictures on the block and in its drop-downs. */
  picturesOf: (block: Blockly.Block): string[] =>
    [...block.getFields()].flatMap((field) => {
      if (field instanceof Blockly.FieldImage) return field.getValue() ?? [];
      if (!(field instanceof OptionField)) return [];
      return field.getRows().flatMap(([label]) => (typeof label === 'string' ? [] : label.src));
    }),
  asImage: (field: Blockly.Field | null | undefined) =>
    field instanceof Blockly.FieldImage ? field : undefined,
};

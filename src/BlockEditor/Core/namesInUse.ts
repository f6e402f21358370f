/**
 * What blocks name and the user can change: devices, and things such as taught colours and sounds. Blocks follow a new name.
 * One that is gone is marked on its blocks until it is back. That is worked out from what the drop-downs offer, so it holds
 * after Undo and for another robot, too.
 */
import type { Blockly } from '@pelmora/blockeditor-component';
import { appState } from '../../AppInfo';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import type { NamedThings } from '../../lines/types';
import { BlockEditor } from '../BlockEditorAccess';
import { currentBlockSet } from '../blockSet';
import { isPlaceholder } from './placeholders';
import { onMainWorkspace } from './programListeners';
import { getMainWorkspace, programBlocks } from './registry';

type Block = Blockly.Block;
type NamingField = ReturnType<typeof BlockEditor.namingFields>[number];

/** Blocks of a device of which there is only one have no field for it. */
export interface Need {
  isNeededBy(block: Block): boolean;
  isThere(): boolean;
}

let needs: readonly Need[] = [];
export const setNeeds = (given: readonly Need[]): void => {
  needs = given;
};

/** Whether the robot or the project has what the field names. */
const isUsable = (field: NamingField): boolean =>
  !isPlaceholder(field.getValue()) && field.getRows().some(([, value]) => value === field.getValue());

interface Missing {
  block: Block;
  words: string;
  /** Without its device a block is off. The editor itself sees to calls without a definition. */
  isOff: boolean;
  /** The program can do without the block. Without an answer or a thing that it looks for, it would do something else. */
  isLeftOut: boolean;
}

function missingOn(block: Block): Missing | undefined {
  const undefinedName = BlockEditor.Procedures.undefinedName(block);
  if (undefinedName !== undefined)
    return {
      block,
      words: i18n.t('names.myBlockGone', { name: undefinedName }),
      isOff: false,
      isLeftOut: true,
    };
  const lost = BlockEditor.namingFields(block).filter((field) => !isUsable(field));
  // What a camera knows goes with it.
  const field = lost.find(({ names }) => names === 'device') ?? lost[0];
  if (!field && needs.every((need) => need.isThere() || !need.isNeededBy(block))) return undefined;
  const kind = field?.names ?? 'device';
  const isNamed = field && !isPlaceholder(field.getValue());
  const words = isNamed
    ? i18n.t(`names.${kind}Gone`, { name: field.getText() })
    : i18n.t(`names.${kind}Missing`);
  const isOff = kind === 'device';
  return { block, words, isOff, isLeftOut: isOff && !block.outputConnection };
}

const reasonMissing = 'NAME_MISSING';

/** A sign's bubble is as wide as its longest line. */
export const wrapped = (words: string): string => words.replace(/(?=.{49})(.{1,48}) /g, '$1\n');

function mark(block: Block): void {
  if (block.isShadow()) return;
  const missing = missingOn(block);
  const isOff = missing?.isOff ?? false;
  if (block.hasDisabledReason(reasonMissing) !== isOff) {
    block.setDisabledReason(isOff, reasonMissing);
    block.describeAgain();
  }
  if (missing || block.getIcon(BlockEditor.warningIcon))
    block.setWarningText(missing ? wrapped(missing.words) : null, reasonMissing);
}

/** No step to undo, and no change of the project: what is marked follows from the rest. */
const markBlocks = (blocks: readonly Block[]): void => {
  if (blocks.length > 0 && appState.getAppState().mode !== 'Text')
    BlockEditor.Events.withoutEvents(() => blocks.forEach(mark));
};

/** New names by the old ones. They change all at once, so two things can swap theirs. */
type NewNames = ReadonlyMap<string, string>;

interface Renaming {
  newNames: NewNames;
  fields: readonly string[];
  /** Only on blocks of this camera. */
  camera?: string;
}

/** As the library stores blocks, with others inside. */
type Stored = Record<string, unknown>;

/** Undo brings back what was there, under the names of today. */
function renameInHistory(workspace: Blockly.Workspace, { newNames, fields, camera }: Renaming): void {
  const isOfCamera = (name: unknown) => camera === undefined || name === camera;
  const renamed = (value: unknown) => newNames.get(String(value)) ?? value;
  const inStored = (key: string, value: Stored) =>
    key === 'fields' && isOfCamera(value.VISION)
      ? Object.fromEntries(
          Object.entries(value).map(([field, name]) => [
            field,
            fields.includes(field) ? renamed(name) : name,
          ]),
        )
      : value;
  for (const event of [...workspace.getUndoStack(), ...workspace.getRedoStack()]) {
    const record = event as unknown as Stored;
    for (const member of ['json', 'oldJson']) {
      if (record[member]) record[member] = JSON.parse(JSON.stringify(record[member]), inStored);
    }
    if (record.element !== 'field' || !fields.includes(String(record.name))) continue;
    const block = workspace.getBlockById(String(record.blockId));
    if (block && !isOfCamera(block.getFieldValue('VISION'))) continue;
    for (const member of ['oldValue', 'newValue']) record[member] = renamed(record[member]);
  }
}

export function followNames(renaming: Renaming): void {
  const workspace = getMainWorkspace();
  if (!workspace || renaming.newNames.size === 0) return;
  const { newNames, fields, camera } = renaming;
  BlockEditor.Events.withoutEvents(() => {
    for (const block of programBlocks()) {
      if (camera !== undefined && block.getFieldValue('VISION') !== camera) continue;
      for (const field of BlockEditor.namingFields(block)) {
        const name = fields.includes(field.name ?? '') && newNames.get(String(field.getValue()));
        if (!name) continue;
        field.setValue(name);
        block.describeAgain();
      }
    }
  });
  renameInHistory(workspace, renaming);
}

/** The names that the things of a project or a camera had when they were last looked at, by the field that names them. */
const knownNames = new WeakMap<object, Record<string, Map<string, string>>>();

function followThings({ owner, field, names, camera }: NamedThings): void {
  const { [field]: known, ...others } = knownNames.get(owner) ?? {};
  knownNames.set(owner, { ...others, [field]: new Map(names) });
  const newNames = new Map(
    names.flatMap(([id, name]) => {
      const old = known?.get(id);
      return old === undefined || old === name ? [] : [[old, name]];
    }),
  );
  followNames({ newNames, fields: [field], camera });
}

/** Called whenever the palette may offer something else than before. */
export function settleNames(): void {
  for (const things of currentBlockSet()?.things?.() ?? []) followThings(things);
  markBlocks(programBlocks());
}

/** A block that is given another camera takes the first thing that this one knows. */
function chooseThings(block: Block, group: string): void {
  const { Events } = BlockEditor;
  const outer = Events.getGroup();
  Events.setGroup(group);
  for (const field of BlockEditor.namingFields(block)) {
    const [first] = field.getRows();
    if (field.names === 'thing' && first && !isUsable(field)) field.setValue(first[1]);
  }
  Events.setGroup(outer);
}

interface LibraryEvent extends Blockly.Events.Abstract {
  blockId?: string;
  ids?: string[];
  element?: string;
  name?: string;
}

/** Called once. Every new main workspace is watched. */
export function watchNames(): void {
  for (const change of ['ProjectManager.ProjectLoad', 'ProjectData.AIVisionConfigUpdate'] as const)
    GlobalEventSystem.on(change, settleNames);
  onMainWorkspace(() => {
    const workspace = getMainWorkspace();
    workspace?.addChangeListener((event) => {
      const { type, blockId, ids, element, name, recordUndo, group } = event as LibraryEvent;
      if (type === 'finished_loading') settleNames();
      // The definition of a My Block may have come or gone.
      if (type === 'create' || type === 'delete' || element === 'mutation')
        markBlocks(workspace.getBlocksByType('procedures_call', false));
      if (type !== 'create' && element !== 'field') return;
      const blocks = (ids ?? [blockId ?? '']).flatMap((id) => workspace.getBlockById(id) ?? []);
      const [changed] = blocks;
      const isDevice =
        element === 'field' &&
        changed &&
        BlockEditor.namingFields(changed).some((field) => field.name === name && field.names === 'device');
      if (isDevice && recordUndo) chooseThings(changed, group);
      markBlocks(blocks);
    });
  });
}

/** Nothing above the block is off, and it hangs under a start. */
function isLive(block: Block): boolean {
  const root = block.getRootBlock();
  return root.isHatBlock() && (root === block || root.isEnabled()) && !block.getInheritedDisabled();
}

/** What a run would miss. Blocks that a person has switched off are left out on purpose. */
export function missingNames(): Missing[] {
  settleNames();
  return programBlocks()
    .filter((block) => !block.isShadow() && isLive(block))
    .filter((block) => !BlockEditor.isSwitchedOff(block))
    .flatMap((block) => missingOn(block) ?? []);
}

/**
 * What is in the slots of the connected robot, as it has said or taken it on this link: between two links somebody else may use
 * it. It tells checksums, and this window knows the programs that it has sent by theirs. Whether a slot has the open program
 * is found by comparing, so nothing has to be taken back when somebody changes a program, a slot or the robot.
 */
import { topMenuStore } from '../../controls/topMenu';
import type { BlockIds } from '../../ErrorProcessor/lineMapping';
import { projectManager } from '../../FileSys/ProjectManager';
import { getLogger } from '../../logger';
import { createStore } from '../../store';
import { controllerStore } from './controllerLink';
import { currentSlot, readOpenText } from './program';

const log = getLogger('slotPrograms');

interface SentProgram {
  /** All that went to the robot, so that two programs can be compared. */
  text: string;
  project?: string;
  blockIds: BlockIds;
}

/** A checksum, or null for an empty slot. "changing" from the start of a download until all of it has arrived. */
type SlotContent = number | null | 'changing';

interface SlotState {
  /** By checksum. */
  sent: ReadonlyMap<number, SentProgram>;
  /** By link and slot. */
  held: ReadonlyMap<string, SlotContent>;
  /** What Download would send now. It is read only while there is something to compare it with. */
  openText?: string;
}

/** Outlasts a reload: the robot tells its checksums again, and the programs behind them are found here. */
const sentKey = 'SentPrograms';
const mostKept = 8;

function readSent(): SlotState['sent'] {
  try {
    // A line without a block is undefined, of which JSON has made null.
    return new Map(JSON.parse(sessionStorage.getItem(sentKey) ?? '[]', (_, value) => value ?? undefined));
  } catch (error) {
    log.info('what was sent before is not known:', error);
    return new Map();
  }
}

function keepSent(): void {
  try {
    sessionStorage.setItem(sentKey, JSON.stringify([...slotStore.get().sent].slice(-mostKept)));
  } catch (error) {
    log.info('what was sent is known until the next reload:', error);
  }
}

export const slotStore = createStore<SlotState>({ sent: readSent(), held: new Map() });

/** The slot of the robot that is connected now. It stays that robot's, whatever is plugged in later. */
export const slotHere = (slot: number): string => `link ${controllerStore.get().arrivals}, slot ${slot}`;

/** Nothing when the slot's content is not known. */
function note(place: string, content?: SlotContent): void {
  const held = new Map(slotStore.get().held);
  if (content === undefined) held.delete(place);
  else held.set(place, content);
  slotStore.set({ held });
}

/** A download to the slot begins. Answers its end, whether or not it has arrived. */
export function changeSlot(place: string): () => void {
  note(place, 'changing');
  return () => slotStore.get().held.get(place) === 'changing' && note(place);
}

/** What the robot lets us know. During a download to the slot it is about the program before. */
function hear(place: string, content?: SlotContent): void {
  if (slotStore.get().held.get(place) !== 'changing') note(place, content);
}

export function noteProgram(place: string, checksum: number, program: SentProgram): void {
  const others = [...slotStore.get().sent].filter(([each]) => each !== checksum);
  slotStore.set({ sent: new Map([...others, [checksum, program]]) });
  keepSent();
  note(place, checksum);
}

const heldIn = (slot: number) =>
  controllerStore.get().brainConnected ? slotStore.get().held.get(slotHere(slot)) : undefined;

/** Whether the connected robot is known to have a program in that slot, of whomever. */
export const isFilled = (slot: number): boolean => typeof heldIn(slot) === 'number';

function programIn(slot: number): SentProgram | undefined {
  const content = heldIn(slot);
  return typeof content === 'number' ? slotStore.get().sent.get(content) : undefined;
}

/** What the open project sent before, nothing, or what another project or somebody else may have put there. */
export function originIn(slot: number): 'older' | 'empty' | 'unknown' {
  if (heldIn(slot) === null) return 'empty';
  return programIn(slot)?.project === projectManager.currentProject?.UUID ? 'older' : 'unknown';
}

/** Whether the connected robot has the open program in that slot, just as it is. */
export function holdsOpenProgram(slot: number): boolean {
  const program = programIn(slot);
  return program !== undefined && program.text === slotStore.get().openText;
}

/** The open program has gone out just as it is, to whatever robot. */
export function wasOpenProgramSent(): boolean {
  const { sent, openText } = slotStore.get();
  return [...sent.values()].some(({ text }) => text === openText);
}

/** Changes with the slot's program and with the open one. Where a robot does not tell, a new link may bring another. */
export const situationOf = (slot: number): string =>
  `slot ${slot}, ${heldIn(slot) ?? slotHere(slot)}: ${slotStore.get().openText}`;

/**
 * The blocks behind the lines of the slot's program, or those lines themselves, if somebody has written them. What the program of
 * another project reports belongs to no line here.
 */
export function linesOfSlot(slot: number): { blockIds: BlockIds; source?: string } | undefined {
  const program = programIn(slot);
  const isOurs = program?.project === projectManager.currentProject?.UUID || holdsOpenProgram(slot);
  if (!program || !isOurs) return undefined;
  const { blockIds, text } = program;
  // Its first line names the language.
  return { blockIds, source: blockIds.length > 0 ? undefined : text.slice(text.indexOf('\n') + 1) };
}

/** Asks the robot. Where it does not say, what is known of this link stands. */
export async function lookAtSlot(slot: number): Promise<void> {
  const place = slotHere(slot);
  const checksum = await controllerStore
    .get()
    .platform?.readSlot(slot)
    .catch((error: unknown) => void log.info('the slot cannot be read:', error));
  if (checksum !== undefined) hear(place, checksum);
}

/** The robot has not started what should be there. */
export function doubtSlot(slot: number): Promise<void> {
  hear(slotHere(slot));
  return lookAtSlot(slot);
}

let looks = 0;
let latestSeen = 0;

/** Reads the open program again. Afterwards the store has it as it was at the call, or later. */
export async function lookAtOpenProgram(): Promise<void> {
  const look = ++looks;
  const openText = await readOpenText();
  if (look < latestSeen) return;
  latestSeen = look;
  slotStore.set({ openText });
}

/** A block that is dragged or typed into changes many times a second. */
const readAfter = 150;

/** Called once. */
export function followSlots(): void {
  let timer: ReturnType<typeof setTimeout> | undefined;
  projectManager.on('projectChanged', () => {
    if (slotStore.get().sent.size === 0) return;
    clearTimeout(timer);
    timer = setTimeout(() => {
      lookAtOpenProgram().catch((error: unknown) => log.warn('the open program cannot be read:', error));
    }, readAfter);
  });

  let latestPlace = '';
  const followChosen = () => {
    const place = slotHere(currentSlot());
    if (!controllerStore.get().brainConnected || place === latestPlace) return;
    latestPlace = place;
    void lookAtSlot(currentSlot());
  };
  controllerStore.subscribe(followChosen);
  topMenuStore.subscribe(followChosen);
}

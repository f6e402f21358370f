/**
 * What is in the slots of the robots, as far as this window knows: it has sent it there. Whether that is the open program is
 * found by comparing the two, so nothing has to be taken back when somebody changes a program, a slot or the robot.
 */
import { hex8 } from '@pelmora/device-link';
import type { BlockIds } from '../../ErrorProcessor/lineMapping';
import { projectManager } from '../../FileSys/ProjectManager';
import { getLogger } from '../../logger';
import { createStore } from '../../store';
import { controllerStore } from './controllerLink';
import { readOpenText } from './program';

const log = getLogger('slotPrograms');

interface SentProgram {
  /** All that went to the robot, so that two programs can be compared. */
  text: string;
  project?: string;
  blockIds: BlockIds;
}

interface SlotState {
  /** By robot and slot. */
  sent: ReadonlyMap<string, SentProgram>;
  /** What Download would send now. It is read only while there is something to compare it with. */
  openText?: string;
}

export const slotStore = createStore<SlotState>({ sent: new Map() });

/**
 * The slot of the robot that is connected now. It stays that robot's, whatever is plugged in later. First-generation brains
 * have no number, and a lost answer leaves any brain without one: the next connection may then bring another.
 */
export function slotHere(slot: number): string {
  const { brainData, arrivals } = controllerStore.get();
  const { serial = 0 } = brainData ?? {};
  // A cable tells the number, Bluetooth its hexadecimal digits.
  const digits = typeof serial === 'number' ? hex8(serial) : serial;
  return `${/[^0]/.test(digits) ? digits : `connection ${arrivals}`}, slot ${slot}`;
}

/** Nothing when the slot's content is not known, as from the start of a download until all of it has arrived. */
export function noteProgram(slotOfRobot: string, program?: SentProgram): void {
  const sent = new Map(slotStore.get().sent);
  if (program) sent.set(slotOfRobot, program);
  else sent.delete(slotOfRobot);
  slotStore.set({ sent });
}

const sentTo = (slot: number): SentProgram | undefined => slotStore.get().sent.get(slotHere(slot));

/** Something was sent there from here. */
export const isKnown = (slot: number): boolean => sentTo(slot) !== undefined;

/** Whether the connected robot has the open program in that slot, just as it is. */
export function holdsOpenProgram(slot: number): boolean {
  const program = sentTo(slot);
  return program !== undefined && program.text === slotStore.get().openText;
}

/** The blocks behind the lines of the slot's program. What the program of another project reports belongs to no line here. */
export function blocksOfSlot(slot: number): BlockIds | undefined {
  const program = sentTo(slot);
  return program?.project === projectManager.currentProject?.UUID ? program?.blockIds : undefined;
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
}

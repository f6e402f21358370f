/** Runs the blocks of the open project live on the connected robot. */
import { after, setMessageFormatter, setVMLog } from '@pelmora/blockvm';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { highlightManager } from '../HighlightManager';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import type { LiveLine } from './liveLine';
import { type RunEnd, VMDriver } from './VMDriver';

export { type RunEnd, VMInterpreterStateEnum } from './VMDriver';

const { Events, Workspace, Xml } = BlockEditor;

let liveLine: LiveLine | undefined;
let headless: InstanceType<typeof Workspace> | undefined;

const driver = new VMDriver({
  get line() {
    return liveLine;
  },
  highlighter: highlightManager,
  loadProgram(code) {
    const program = Xml.textToProgram(code);
    headless ??= new Workspace();
    const workspace = headless;
    Events.withoutEvents(() => {
      workspace.clear();
      Xml.domToWorkspace(program, workspace);
    });
    return workspace;
  },
});

/** A build has one robot at most that runs blocks live. Its runner names it, once. */
export function startBlockVM(line: LiveLine): void {
  liveLine = line;
  setVMLog(getLogger('BlockVM'));
  setMessageFormatter(({ id, default: words }, args, lng) =>
    i18n.exists(id) ? i18n.t(id, { ...args, lng }) : words,
  );
  driver.start();
}

/** What keeps time for running programs comes as a file of its own. */
export const loadClock = (): Promise<void> => new Promise((resolve) => void after(0, resolve));

/** What the program does right now, for the buttons that start and stop it. */
export const vmRunStore = driver.store;

export const VMControls = {
  /** Loads a program, given as the block workspace's XML text. Fails when the text is no program or cannot be installed. */
  setVMCode: (code: string): Promise<void> => driver.setVMCode(code),
  /** Runs the loaded program, or lets a stepped one run on. */
  startVM: (): void => driver.startVM(),
  /** Runs the loaded program one block further. */
  stepVM: (): void => driver.stepVM(),
  /** Ends the run and stops the robot. */
  stopVM: (): void => driver.stopVM(),
  isCodeLoaded: (): boolean => driver.isCodeLoaded(),
  /** Calls the listener whenever a run has ended, with the reason. Answers the end of the listening. */
  onRunEnded: (listener: (end: RunEnd) => void): (() => void) => driver.onRunEnded(listener),
};

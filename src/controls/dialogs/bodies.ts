/** What a dialog can hold between its message and its buttons. Each kind is drawn by one row in widget/dialogs/bodies. */
import type { AIVisionUpdate } from '@pelmora/robot-config';
import type { AIVisionSerialInterface } from '@pelmora/robot-config/AIVisionUtility';
import type { ReconnectRequest, UpdateProgress } from '../../HardwareInterface/types/FirmwareUpdate';
import type { Store } from '../../store';
import type { TextKey } from '../../textKeys';
import type { ChangeLogEntry } from '../../updater/changelogs';

export interface DuplicateVariable {
  name: string;
  /** Translation keys of the kinds of variable that share the name. */
  sources: TextKey[];
}

/**
 * Answers null when a text can be taken, else what is wrong with it, in words for the person who types it. The empty
 * text refuses without a word: nothing is wrong yet, such as when nothing has been changed.
 */
export type TextCheck = (text: string) => string | null;

/** A number field beside a name: how many items, or rows and columns. */
export interface SizeEntry {
  key: 'length' | 'width';
  label: string;
  start: number;
  /** The least is 1. */
  most: number;
}

export interface NamedSizes {
  name: string;
  length: number;
  width: number;
}

/** How far an operation is: a fraction, below 0 while that is not known, and the step under way in words. */
export interface ProgressReport {
  fraction: number;
  step?: string;
}

export type { ReconnectRequest, UpdateProgress };

/** What a firmware update's dialog shows. It is kept from the moment the dialog is asked for, drawn or not. */
export interface UpdateState extends UpdateProgress {
  /** The question that waits for its answer. */
  request?: ReconnectRequest;
}

/** Calls the listener with every report until the answered operation is called. */
export type Follow<Report> = (listener: (report: Report) => void) => () => void;

/** A list of robots to choose from. */
export interface ScanListBody {
  onClose?: (connected: boolean) => void;
  /** Takes what is to happen when the list goes without a choice: the search has to end too. */
  setCancel: (cancel: () => void) => void;
}

/** A project that can be begun. */
export interface ProjectChoice {
  kind: 'blocks' | 'cpp' | 'python';
  hardwareTarget: 'brain' | 'arm';
  template?: string;
  /** The keys of the generations and of the hardware that it is for, on a line that has several. */
  generations?: string[];
  hardware?: TextKey[];
}

export type DialogBody =
  | { view: 'newProject'; choices: ProjectChoice[]; onChoose: (choice: ProjectChoice) => void }
  | { view: 'lines'; lines: string[]; isList?: boolean }
  | { view: 'errorCode'; code: string | number }
  /** The dialog stays open when a link is followed. */
  | { view: 'link'; label: string; address: string }
  | { view: 'duplicates'; records: DuplicateVariable[] }
  | { view: 'loading' }
  | {
      view: 'textPrompt';
      label: string;
      start: string;
      check: TextCheck;
      /** Turns what is typed into what is taken. */
      shape?: (text: string) => string;
      onAccept: (text: string) => void;
    }
  | {
      view: 'sizePrompt';
      label: string;
      start: string;
      sizes: SizeEntry[];
      onAccept: (answer: NamedSizes) => void;
    }
  | { view: 'askAgain'; onAnswer: (yes: boolean, showAgain: boolean) => void }
  | { view: 'progress'; follow: Follow<ProgressReport>; note?: string }
  | {
      view: 'updateProgress';
      device: 'brain' | 'controller' | 'arm';
      store: Store<UpdateState>;
      onReconnect: (goOn: boolean) => void;
      /** The article on connecting, where it helps. */
      helpAddress: string;
      /** The step that means the update is over. */
      doneState: number;
    }
  | { view: 'firmwareHelp'; address: string }
  | { view: 'keyChord'; chord: string; after: string }
  | { view: 'myBlocks'; data: unknown; rtl: boolean; onDone: (mutation: Element | null) => void }
  | { view: 'updateNotice'; currentVersion: string; newVersion: string; changeLogs: ChangeLogEntry[] }
  | { view: 'desktopUpdate' }
  | { view: 'aiVision'; port: AIVisionSerialInterface; config: unknown; onAccept: AIVisionUpdate }
  | { view: 'credits' }
  | { view: 'keldaSounds' }
  /** The choice is a file of the person's own, or the address of one that comes with the program. */
  | { view: 'mediaPicker'; kind: 'image' | 'sound'; uploadCallback: (source: Blob | string) => void }
  | { view: 'developerMenu' }
  | { view: 'feedback' }
  | { view: 'speechSettings' }
  | ({ view: 'brainScanList' } & ScanListBody)
  | ({ view: 'desktopBrainScanList' } & ScanListBody);

export type DialogView = DialogBody['view'];
export type BodyOf<View extends DialogView> = Extract<DialogBody, { view: View }>;

export type { ChangeLogEntry };

/*
 * Keeps a block program and its monitor lists in step with the block editor, and turns them back
 * into the text of a file. The stored program goes into the editor through loadData, and the live
 * one comes back through readProgram whenever it is saved or the project leaves the editors. The
 * flag isShown decides whose program the editor holds: while it is false, the text in wrkspace
 * counts and editor events are ignored. Program edits reach makeDirty through onProgramChange, and
 * monitor edits through setMonitorList. Since loading waits for the editor, isReplaced is asked
 * again after each wait.
 */
import { blockEditorPort, type ProgramChangeEvent } from '../../controls/blockEditor';
import { MODALCONTROL } from '../../controls/dialogs';
import { monitorProjectLink } from '../../controls/monitor';
import { MAIN_PANEL_CONTROL, RIGHT_PANEL_CONTROL } from '../../controls/panels';
import { i18n } from '../../i18n';
import { parseWorkspace } from '../ConversionManager/workspaceXml';
import { limitedEvents, mostOfLimitedEvent } from './limitedEvents';
import { type DirtyCallback, ProjectData, pick } from './ProjectData';
import { DamagedProjectError, type MonitorLists, type ProjectRecord } from './ProjectRecord';

const emptyWorkspace = '<xml></xml>';

const without = (list: string[], id: string) => list.filter((each) => each !== id);

/** A project whose program is made of blocks. */
export class BlocksProjectData extends ProjectData {
  readonly mode = 'Blocks';
  readonly kind = 'blocks';
  /** The program as the file held it, or as it was when another project took this one's place. */
  wrkspace: string | undefined;
  cpp: string | undefined;
  cppStatus: unknown;
  monitorList: MonitorLists = { sensorList: [], variableList: [], complexVarList: [] };
  /** The program right after it was shown: the editor's notices of showing it are no changes of the project. */
  private shownProgram: string | undefined;
  /**
   * Does nothing until the editor is ready and updateListeners has subscribed, so release may call
   * it at any time.
   */
  private stopListening = () => {};
  /**
   * Set by checkProgram and read at the end of loadData, which tells the user when values were
   * lost.
   */
  private isWhole = true;

  constructor(record: ProjectRecord, dirtyCallback: DirtyCallback) {
    super(record, dirtyCallback);
    // Field initializers of this class run after super returns. Parsing in the base constructor
    // would let them overwrite what was read, for example putting the empty lists back into
    // monitorList.
    this.parseData();
  }

  override parseData(): void {
    super.parseData();
    const { workspace, wrkspace, monitorList, aiVisionSettings } = this.rawData;
    // When a record has both names, workspace wins. Saving writes only workspace, because the base
    // class leaves wrkspace out of the record.
    this.wrkspace = workspace ?? wrkspace;
    // Replaces the default settings that super.parseData filled in, so a record without any leaves
    // this field undefined.
    this.aiVisionSettings = aiVisionSettings;
    Object.assign(this, pick(this.rawData, ['cpp', 'cppStatus'] as const));
    // A list missing from the record keeps its present value: a record with only sensorList still
    // gets two arrays for the others.
    this.monitorList = { ...this.monitorList, ...monitorList };
  }

  /** Fails when the stored program is damaged. */
  checkProgram(): void {
    if (this.wrkspace === undefined) throw new DamagedProjectError('The project holds no blocks.');
    // The result is not used; the call is here for the error it throws on a text it cannot parse.
    parseWorkspace(this.wrkspace);
    try {
      // With no editor connected yet there is nothing to ask, and the program counts as whole.
      this.isWhole = blockEditorPort.current?.checkProgram(this.wrkspace) ?? true;
    } catch (error) {
      throw new DamagedProjectError(String(error));
    }
  }

  protected editorState() {
    return { mode: 'Blocks', lang: null } as const;
  }

  /** While the window builds a new workspace there is none to read: the text read last then counts. */
  private readProgram(): string | undefined {
    // Before isShown is set the editor may hold another project's blocks, and reading them would
    // overwrite this program.
    const live = this.isShown ? blockEditorPort.current?.getWorkspaceContents() : undefined;
    this.wrkspace = live ?? this.wrkspace;
    return this.wrkspace;
  }

  override updateListeners(): void {
    super.updateListeners();
    // The monitor gets a copy, so changes it makes to its lists cannot reach the project except
    // through the callbacks.
    monitorProjectLink.showMonitorList?.(structuredClone(this.monitorList));
    this.addMonitorSystemDataListeners();
    void blockEditorPort.ready().then((editor) => {
      // A second call would otherwise leave two subscriptions and handle each event twice. The
      // project may also have been released during the wait, and then it must not subscribe at
      // all.
      this.stopListening();
      if (!this.isReplaced)
        this.stopListening = editor.onProgramChange((event) => this.onProgramChange(event));
    });
  }

  /** Waits for the main workspace, which may be drawn later than the first project is loaded. */
  async loadData(): Promise<void> {
    // Must come first: it saves edits and devices when the same project is loaded again, and it
    // lowers isShown, so events fired during loading are ignored.
    this.takeFromEditors();
    this.loadRerozIonfig();
    const editor = await blockEditorPort.ready();
    if (this.isReplaced) return;
    await editor.loadProgram(this.wrkspace ?? emptyWorkspace);
    if (this.isReplaced) return;
    this.isShown = true;
    // Read back from the editor and not taken from wrkspace, because isAsShown compares it with
    // text that the editor itself writes.
    this.shownProgram = editor.getWorkspaceContents();
    if (!this.isWhole) MODALCONTROL.alert(i18n.t('project.valuesLost'));
  }

  protected override takeFromEditors(): void {
    // Has to precede the base method, which lowers isShown; after that the live program would no
    // longer be read.
    this.readProgram();
    super.takeFromEditors();
  }

  override release(): void {
    this.stopListening();
    this.removeMonitorSystemDataListeners();
    super.release();
  }

  private onProgramChange(event: ProgramChangeEvent): void {
    if (!this.isShown) return;
    // The limit and My Blocks are handled even for events that do not change the program or arrive
    // while it is still as shown.
    this.preventCompeitionEvents(event);
    this.onProcedureChange(event);
    if (!event.changesProgram || this.isAsShown(event)) return;
    // After the first real change the comparison is dropped, so later changes mark the project at
    // once, even one that restores the shown text.
    this.shownProgram = undefined;
    this.makeDirty();
  }

  private isAsShown({ blockId }: ProgramChangeEvent): boolean {
    if (this.shownProgram === undefined) return false;
    // Looking for one stack spares writing out the whole program. If the shown text is
    // "<xml><a/><b/></xml>" and the stack reads "<a/>", nothing has changed. Without a stack, as
    // when the event names no block, the whole programs are compared.
    const stack = blockId && blockEditorPort.current?.getStackContents(blockId);
    return stack ? this.shownProgram.includes(stack) : this.shownProgram === this.readProgram();
  }

  /** Each script of these hats takes memory on the robot, which ends at some point: one too many is taken back. */
  preventCompeitionEvents({ type, blockType }: ProgramChangeEvent): void {
    if (type !== 'endDrag' || !blockType || !limitedEvents.test(blockType)) return;
    // The dropped block is already counted: with a limit of 3, the third stays and the fourth is
    // undone. Disabled blocks count too.
    if (this.countEvents(blockType) <= mostOfLimitedEvent) return;
    blockEditorPort.current?.undo();
    MODALCONTROL.alert(i18n.t('LimitedEvent'));
  }

  countEvents(type: string, countDisabled = true): number {
    return blockEditorPort.current?.getBlockCount(countDisabled)[type] ?? 0;
  }

  /** Keeps toolbox and argument blocks in step with My Blocks. */
  onProcedureChange({ type, blockId, blockType, element }: ProgramChangeEvent): void {
    const editor = blockEditorPort.current;
    if (!editor || !blockId || !blockType) return;
    const isRedefined =
      type === 'change' &&
      element === 'mutation' &&
      ['procedures_prototype', 'procedures_definition', 'procedures_call'].includes(blockType);
    if (isRedefined) editor.updateToolboxAfterMyBlockUpdate();
    if (type === 'move' || type === 'endDrag') editor.updateMyBlockArgumentVariableBlock(blockId);
  }

  addMonitorSystemDataListeners(): void {
    // The uuid marks whose callbacks these are, so that removeMonitorSystemDataListeners leaves
    // those of another project in place.
    monitorProjectLink.monitorDataCallbacks = {
      uuid: this.UUID,
      // A sensor that is added again moves to the end, as the monitor shows it; a variable keeps its place.
      onAddSensor: (id) =>
        this.setMonitorList('sensorList', [...without(this.monitorList.sensorList, id), id]),
      onRemoveSensor: (id) => this.dropFromMonitor('sensorList', id),
      onAddVariable: (id) => this.addToMonitor('variableList', id),
      onRemoveVariable: (id) => this.dropFromMonitor('variableList', id),
      onAddComplex: (id) => this.addToMonitor('complexVarList', id),
      onRemoveComplex: (id) => this.dropFromMonitor('complexVarList', id),
    };
  }

  removeMonitorSystemDataListeners(): void {
    if (monitorProjectLink.monitorDataCallbacks?.uuid === this.UUID)
      monitorProjectLink.monitorDataCallbacks = null;
  }

  private addToMonitor(list: keyof MonitorLists, id: string): void {
    const known = this.monitorList[list];
    if (!known.includes(id)) this.setMonitorList(list, [...known, id]);
  }

  private dropFromMonitor(list: keyof MonitorLists, id: string): void {
    this.setMonitorList(list, without(this.monitorList[list], id));
  }

  private setMonitorList(list: keyof MonitorLists, ids: string[]): void {
    // An unchanged list must not mark the project as changed. Order counts as a change.
    if (ids.join() === this.monitorList[list].join()) return;
    this.monitorList = { ...this.monitorList, [list]: ids };
    this.makeDirty();
  }

  openMonitorTab(): void {
    RIGHT_PANEL_CONTROL.openMonitorTab();
    MAIN_PANEL_CONTROL.setState({ sidePanelActive: true });
  }

  /**
   * The default also applies when undefined is passed, so getFileContentString falls back to
   * readProgram when it got no text. These fields come after the base record and replace its raw
   * values.
   */
  protected override toRecord(workspace = this.readProgram()): ProjectRecord {
    const { cpp, cppStatus, monitorList } = this;
    return { ...super.toRecord(), workspace, monitorList, cpp, cppStatus };
  }

  /**
   * The base class holds this as a field, so it is replaced by a field; a method on the prototype
   * would be hidden by the base's own.
   */
  override getFileContentString = async (): Promise<string> => {
    const read = this.isShown ? await blockEditorPort.current?.readContents() : undefined;
    this.wrkspace = read ?? this.wrkspace;
    return JSON.stringify(this.toRecord(read));
  };

  /**
   * Uses the path without waiting, which reads the live program through toRecord.
   */
  getShareFileContentString = async (): Promise<string> => this.toText();
}

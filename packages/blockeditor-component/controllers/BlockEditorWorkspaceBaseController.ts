import { dropEmptySteps } from '../emptySteps';
import { Blockly } from '../library';
import '../monitorIcon';
import { offerNotes } from '../notes';
import { giveWayToFinger } from '../patches/gesture';
import { programPieces, programToText, stackToText } from '../programXml';
import { renderer } from '../renderer';
import { undoAloud } from '../stepsAloud';
import { Themes } from '../themes';
import { offerVariables, type ToolboxDefinition } from '../toolbox';

export type WorkspaceListener = (workspace: Blockly.WorkspaceSvg) => void;

/** What the controllers tell about their work. The program around them gives them a real logger. */
export interface ControllerLog {
  debug(...values: unknown[]): void;
  info(...values: unknown[]): void;
  error(...values: unknown[]): void;
}

const silent = () => {};
let log: ControllerLog = { debug: silent, info: silent, error: silent };

export const setControllerLog = (given: ControllerLog): void => {
  log = given;
};
export const getControllerLog = (): ControllerLog => log;

/** Reading a program holds the page for this long at a time: less than a picture takes. In milliseconds. */
const READING_STEP_MS = 8;

/** Settles when the library has reported all changes so far. It does so with the next animation frame; a hidden page has none. */
const changesTold = () =>
  new Promise<void>((resolve) => {
    if (document.hidden) return resolve();
    const waits = new AbortController();
    const settle = () => {
      waits.abort();
      resolve();
    };
    requestAnimationFrame(() => setTimeout(settle));
    document.addEventListener('visibilitychange', settle, { signal: waits.signal });
  });

/** Long enough for the panels around the workspace to come to rest. */
const POST_RESIZE_DELAY_MS = 150;

const stackEvents: string[] = [
  Blockly.Events.BLOCK_CREATE,
  Blockly.Events.BLOCK_DELETE,
  Blockly.Events.BLOCK_MOVE,
  Blockly.Events.FINISHED_LOADING,
];

/**
 * The library tells screen readers what each block says and how many stacks there are, but looks at that anew only when they
 * get the keyboard.
 */
function describeChanges(workspace: Blockly.WorkspaceSvg): void {
  workspace.addChangeListener((event) => {
    if (stackEvents.includes(event.type)) workspace.onTreeFocus(workspace, null);
    if (event.isUiEvent) return;
    const { blockId, oldParentId } = event as Blockly.Events.BlockMove;
    for (const id of [blockId, oldParentId]) if (id) workspace.getBlockById(id)?.describeAgain();
    if (event.type !== Blockly.Events.VAR_RENAME) return;
    const { varId = '' } = event as Blockly.Events.VarRename;
    for (const block of Blockly.Variables.getVariableUsesById(workspace, varId)) block.describeAgain();
  });
}

/**
 * With every new workspace, the library puts its layer for what is typed into the page again. Whoever types there would lose
 * the keyboard, so it stays where it is then.
 */
function injectBesideTyping(container: HTMLElement, options: Blockly.BlocklyOptions): Blockly.WorkspaceSvg {
  const layer = document.activeElement?.closest('.blocklyWidgetDiv');
  const host = layer?.parentElement;
  if (!host) return Blockly.inject(container, options);
  host.appendChild = (child) => {
    if (!child.isSameNode(layer)) Node.prototype.appendChild.call(host, child);
    return child;
  };
  try {
    return Blockly.inject(container, options);
  } finally {
    Reflect.deleteProperty(host, 'appendChild');
  }
}

/**
 * The library moves its layers for lists and typed text into whichever workspace uses them. Until the first use they would lie beside
 * the window, where a dialog switches them off, and its own blocks could not be typed into.
 */
function takePopups(workspace: Blockly.WorkspaceSvg): void {
  const layers = document.querySelectorAll('body > :is(.blocklyWidgetDiv, .blocklyDropDownDiv)');
  workspace.getInjectionDiv().append(...layers);
}

/**
 * Menus and dialogs switch off what lies around such parts one by one, and only hide a drawing: switched off with the whole editor,
 * every block would be styled again. So what the editor says is heard meanwhile, and its layer for what is typed can move into a dialog.
 */
function keepInReach(): void {
  for (const part of document.querySelectorAll('#blocklyAriaAnnounce, .blocklyWidgetDiv'))
    part.setAttribute('data-live-announcer', 'true');
}

/** Creates a block workspace inside a page element and drives it. */
export class BlockEditorWorkspaceBaseController {
  /** The name of the theme that a workspace starts with. */
  static readonly THEME: string = 'Pelmora';

  toolbox: ToolboxDefinition | undefined;
  workspace: Blockly.WorkspaceSvg | undefined;
  blockEditorWorkspaceID = '';
  isWorkspaceReady = false;
  isResizingWorkspaceVar = false;
  /** The theme of the next injection. */
  theme = BlockEditorWorkspaceBaseController.THEME;

  private readonly readyListeners = new Set<WorkspaceListener>();
  private waiting: (() => void)[] = [];
  private postResizeTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    readonly mediaPath: string,
    readonly startScale: number,
    readonly monitor = false,
    readonly allowScale = true,
    readonly resizeEnabled = true,
    readonly supportWorkspaceNotes = true,
  ) {
    this.toolbox = this.getDummyToolbox();
  }

  /** The injected workspace, under the name by which the rest of the program knows it. */
  get blockEditorWorkspace(): Blockly.WorkspaceSvg | undefined {
    return this.workspace;
  }

  injectBlockEditor(container: HTMLElement, rtlEnabled: boolean): void {
    this.disposeWorkspace();
    const workspace = injectBesideTyping(container, this.getInjectOptions(rtlEnabled));
    this.workspace = workspace;
    takePopups(workspace);
    keepInReach();
    this.blockEditorWorkspaceID = workspace.id;
    Object.assign(workspace.zoomControls_ ?? {}, zoomButtons);
    nameZoomButtons(workspace);
    zoomOnClick(workspace);
    undoInTurn(workspace);
    dropEmptySteps(workspace);
    keepKeyboardOnBlocks(workspace);
    offerMenuToKeys(workspace);
    document.addEventListener('pointerdown', endKeyboardFrames, true);
    document.addEventListener('pointerdown', giveWayToFinger, true);
    hideIdleScrollbars(workspace);
    describeChanges(workspace);
    if (rtlEnabled) startAtRight(workspace);
    Blockly.common.svgResize(workspace);
    if (this.supportWorkspaceNotes) offerNotes(workspace);
    offerVariables(workspace);
    if (this.monitor) workspace.showMonitorIcon();
    this.isWorkspaceReady = true;
    this.fireEvent('workspaceReady', workspace);
    for (const settle of this.waiting.splice(0)) settle();
  }

  /** Says in the library's present language what the workspace and its buttons are. */
  nameParts(): void {
    if (!this.workspace) return;
    this.workspace.setInitialAriaContext();
    nameZoomButtons(this.workspace);
  }

  getInjectOptions(rtlEnabled: boolean): Blockly.BlocklyOptions & { monitor: boolean } {
    return {
      media: this.mediaPath,
      toolbox: this.toolbox as unknown as Blockly.BlocklyOptions['toolbox'],
      grid: { spacing: 20, length: 3, colour: '#ccc', snap: true },
      zoom: {
        controls: this.allowScale,
        wheel: this.allowScale,
        startScale: this.startScale,
        maxScale: 3,
        minScale: 0.3,
        scaleSpeed: 1.2,
      },
      move: { drag: true, wheel: true, scrollbars: true },
      rtl: rtlEnabled,
      renderer,
      theme: Themes[this.theme] ?? Themes[BlockEditorWorkspaceBaseController.THEME],
      monitor: this.monitor,
      trashcan: false,
    };
  }

  /** A toolbox with categories must be there from the start: the library can't add one to a workspace later. */
  getDummyToolbox(): ToolboxDefinition | undefined {
    const category = (name: string, type: string) => ({
      kind: 'category',
      name,
      contents: [{ kind: 'block', type }],
    });
    return {
      kind: 'categoryToolbox',
      contents: [category('Events', 'event_started'), category('Operators', 'logic_boolean')],
    };
  }

  disposeWorkspace(): void {
    this.isWorkspaceReady = false;
    clearTimeout(this.postResizeTimer);
    this.workspace?.dispose();
    this.workspace = undefined;
    // The library goes on with the workspace that had the focus last, even when it is gone.
    const left = BlockEditorWorkspaceBaseController.shown();
    if (left) Blockly.common.setMainWorkspace(left);
  }

  /** The newest workspace that is still shown. */
  private static shown(): Blockly.WorkspaceSvg | undefined {
    return Blockly.common
      .getAllWorkspaces()
      .filter((each): each is Blockly.WorkspaceSvg => each instanceof Blockly.WorkspaceSvg)
      .findLast((each) => !each.isFlyout && !each.options.parentWorkspace);
  }

  resizeWorkspace(): void {
    const { workspace } = this;
    if (!this.resizeEnabled || !workspace) return;
    log.info('resizing workspace', this.blockEditorWorkspaceID);
    this.isResizingWorkspaceVar = true;
    Blockly.common.svgResize(workspace);
    // The palette fits itself to the room that there is now.
    const flyout = workspace.getFlyout();
    if (flyout?.isVisible()) flyout.reflow();
    this.clearResizeFlag();
    this.setPostResizeTimer();
    log.info('workspace resized', this.blockEditorWorkspaceID);
  }

  protected clearResizeFlag(): void {
    this.isResizingWorkspaceVar = false;
  }

  protected setPostResizeTimer(): void {
    clearTimeout(this.postResizeTimer);
    this.postResizeTimer = setTimeout(() => {
      if (this.workspace) this.postResizeFunc();
    }, POST_RESIZE_DELAY_MS);
  }

  /** Runs once a resize has settled. */
  postResizeFunc(): void {}

  /** Settles when the workspace is there. If the editor is closed before that, this waits until it is opened again. */
  waitForWorkspaceReady(): Promise<void> {
    if (this.isWorkspaceReady) return Promise.resolve();
    return new Promise((resolve) => this.waiting.push(resolve));
  }

  getWorkspaceContents(): string {
    return this.workspace ? programToText(this.workspace) : '';
  }

  /** The part of the same text that holds the block; undefined when the block is gone. */
  getStackContents(blockId: string): string | undefined {
    const stack = this.workspace?.getBlockById(blockId)?.getRootBlock();
    return stack && stackToText(stack);
  }

  /**
   * The same text, read in steps while the page goes on. Undefined when the program has changed meanwhile, or the page was hidden
   * and may be gone soon: then it has to be read at once.
   */
  async readContents(): Promise<string | undefined> {
    const { workspace } = this;
    if (!workspace) return undefined;
    const stacks = workspace.getTopBlocks(false);
    let isChanged = false;
    const onChange = ({ isUiEvent }: Blockly.Events.Abstract) => {
      isChanged ||= !isUiEvent;
    };
    const isOvertaken = async () => {
      await changesTold();
      return isChanged || document.hidden || stacks.some((stack) => stack.isDeadOrDying());
    };
    workspace.addChangeListener(onChange);
    try {
      const pieces: string[] = [];
      let begin = performance.now();
      let steps = 1;
      for (const piece of programPieces(workspace)) {
        pieces.push(piece);
        if (performance.now() < begin + READING_STEP_MS) continue;
        if (await isOvertaken()) return undefined;
        begin = performance.now();
        steps += 1;
      }
      return steps > 1 && (await isOvertaken()) ? undefined : pieces.join('');
    } finally {
      workspace.removeChangeListener(onChange);
    }
  }

  /** Whether blocks lie outside every script: they never run. */
  hasOrphanBlocks(): boolean {
    return (this.workspace?.getTopBlocks(false) ?? []).some((block) => !block.isHatBlock());
  }

  on(_event: 'workspaceReady', listener: WorkspaceListener): void {
    this.readyListeners.add(listener);
  }

  off(_event: 'workspaceReady', listener: WorkspaceListener): void {
    this.readyListeners.delete(listener);
  }

  fireEvent(_event: 'workspaceReady', workspace: Blockly.WorkspaceSvg): void {
    for (const listener of [...this.readyListeners]) listener(workspace);
  }
}

/** The library's zoom buttons are small for fingers. The stylesheet draws them in this size. */
const zoomButtons = { WIDTH: 44, HEIGHT: 44, SMALL_SPACING: 8, LARGE_SPACING: 8 };

/** The buttons' style classes, and the library's texts for them. */
const zoomButtonNames = {
  blocklyZoomIn: 'ZOOM_IN',
  blocklyZoomOut: 'ZOOM_OUT',
  blocklyZoomReset: 'RESET_ZOOM',
};

/** For screen readers, and beside the mouse. */
function nameZoomButtons(workspace: Blockly.WorkspaceSvg): void {
  for (const [className, text] of Object.entries(zoomButtonNames)) {
    const button = workspace.getParentSvg().querySelector(`.${className}`);
    if (!button) continue;
    const name = Blockly.Msg[text] ?? '';
    const title =
      button.querySelector('title') ?? document.createElementNS(Blockly.utils.dom.SVG_NS, 'title');
    title.textContent = name;
    button.prepend(title);
    button.setAttribute('aria-label', name);
    button.setAttribute('data-each-press', '');
  }
}

/** The library zooms as soon as something touches a button, also where a thumb only grips the tablet. */
function zoomOnClick(workspace: Blockly.WorkspaceSvg): void {
  for (const button of workspace.getParentSvg().querySelectorAll('.blocklyZoom')) {
    const wait = (event: Event) => {
      event.stopImmediatePropagation();
      // The keyboard stays where it is.
      event.preventDefault();
    };
    button.addEventListener('pointerdown', wait, true);
    button.addEventListener('click', () =>
      button.dispatchEvent(new KeyboardEvent('keydown', { key: 'Enter' })),
    );
  }
}

/** Settles right after the library has told of all changes until now, and never when the workspace goes away before that. */
const changesNoted = (workspace: Blockly.WorkspaceSvg) =>
  new Promise<void>((resolve) => {
    const last = new Blockly.Events.UiBase(workspace.id);
    const onChange = (event: Blockly.Events.Abstract) => {
      if (event !== last) return;
      workspace.removeChangeListener(onChange);
      resolve();
    };
    workspace.addChangeListener(onChange);
    Blockly.Events.fire(last);
  });

/**
 * Undo takes its turn: the library notes a change some time after it was made, and would take back the step before. Undo also
 * passes through places where a block was for a moment, such as the palette. The scroll bars would follow it there and leave the
 * program somewhere else than before.
 */
function undoInTurn(workspace: Blockly.WorkspaceSvg): void {
  const undo = workspace.undo.bind(workspace);
  const steps = workspace.getUndoStack();
  workspace.undo = async (redo) => {
    let newest: unknown;
    // Listeners may add changes of their own to the step.
    do {
      newest = steps.at(-1);
      await changesNoted(workspace);
    } while (steps.at(-1) !== newest);
    workspace.setResizesEnabled(false);
    try {
      undoAloud(workspace, redo === true, () => undo(redo));
    } finally {
      workspace.setResizesEnabled(true);
    }
  };
}

/**
 * A program written from right to left begins at the right edge, beside the palette, and its places are counted from there:
 * in any language, window and zoom it is stored alike. The library holds on to the left edge. There the program would slide
 * under the palette when the window becomes narrower, and be stored somewhere else.
 */
function startAtRight(workspace: Blockly.WorkspaceSvg): void {
  const { scrollbar } = workspace;
  if (!scrollbar) return;
  workspace.getWidth = () => 0;
  const startEdge = () => {
    const { absoluteLeft, viewWidth } = workspace.getMetrics();
    return absoluteLeft + viewWidth;
  };
  const resize = scrollbar.resize.bind(scrollbar);
  let edge = 0;
  scrollbar.resize = () => {
    const { scrollX } = workspace;
    resize();
    const moved = startEdge() - edge;
    edge += moved;
    if (moved !== 0) workspace.scroll(scrollX + moved, workspace.scrollY, false);
  };
}

/**
 * The library brings a block that gets the keyboard to the front with the next picture, by taking the blocks that cover it out of
 * the page and putting them back. If the keyboard has gone on to one of those by then, as on a slow computer, it would be lost.
 */
function keepKeyboardOnBlocks(workspace: Blockly.WorkspaceSvg): void {
  let frame = 0;
  // Not on the canvas: an SVG element that listens for the focus becomes a stop of the Tab key.
  workspace.getInjectionDiv().addEventListener('focusin', ({ target }) => {
    cancelAnimationFrame(frame);
    if (!(target instanceof SVGElement && workspace.getCanvas().contains(target))) return;
    frame = requestAnimationFrame(() => {
      if (document.activeElement === document.body) target.focus({ preventScroll: true });
    });
  });
}

/** The key W leads to the program as a whole. The library has no menu there, so by keys nobody could tidy up or add a note. */
function offerMenuToKeys(workspace: Blockly.WorkspaceSvg): void {
  const whole = workspace.getWorkspaceFocusTarget();
  if (whole) Object.assign(whole, { showContextMenu: (event: Event) => workspace.showContextMenu(event) });
}

/** Whoever presses something needs no frames that show where the keyboard is. The library keeps them until a block is dragged. */
const endKeyboardFrames = (): void => Blockly.keyboardNavigationController.setIsActive(false);

/** A scroll bar says that there is more to see in its direction. Where there is not, the stylesheet hides it. */
function hideIdleScrollbars(workspace: Blockly.WorkspaceSvg): void {
  const container = workspace.getInjectionDiv();
  let isWaiting = false;
  const update = () => {
    isWaiting = false;
    // A block in the hand is on its way: what it is dragged over is no part of the program.
    if (!container.isConnected || workspace.isDragging()) return;
    const { left, top, width, height } = workspace.getMetricsManager().getViewMetrics(true);
    const program = workspace.getBlocksBoundingBox();
    const { classList } = container;
    classList.toggle('shows_whole_width', program.left >= left && program.right <= left + width);
    classList.toggle('shows_whole_height', program.top >= top && program.bottom <= top + height);
  };
  workspace.addChangeListener(() => {
    if (isWaiting) return;
    isWaiting = true;
    setTimeout(update, POST_RESIZE_DELAY_MS);
  });
}

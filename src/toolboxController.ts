/** Keeps the palette of the main workspace in step with settings, blocks and the size of the window. */
import {
  type ToolboxDefinition,
  toToolboxDefinition,
  whenHandsAreFree,
} from '@pelmora/blockeditor-component';
import { appState } from './AppInfo';
import { getCurrentMainController } from './BlockEditor/BlockEditorController';
import { currentBlockSet } from './BlockEditor/blockSet';
import { settleNames } from './BlockEditor/Core/namesInUse';
import { getLogger } from './logger';

/** Panels have come to rest after this time without a further change. */
export const REFRESH_DEBOUNCE_MS = 150;

const log = getLogger('toolboxController');
let pendingRebuild: ReturnType<typeof setTimeout> | undefined;
let pending: ReturnType<typeof setTimeout> | undefined;

/** The line's palette as of now; undefined where it has none. */
function describeToolbox(): ToolboxDefinition | undefined {
  const build = currentBlockSet()?.toolbox;
  return build && toToolboxDefinition(build());
}

/** The palette as of now. A rebuild that was still to come is done with this. */
export function buildToolbox(): ToolboxDefinition | undefined {
  clearTimeout(pendingRebuild);
  return describeToolbox();
}

/** A palette that is still to be rebuilt may begin with another category than the one that is shown. */
export const firstCategory = (): string => String(describeToolbox()?.contents[0]?.name ?? '');

/** The name of the category that offers the block; empty where none does. */
export function categoryWith(type: string): string {
  const category = describeToolbox()?.contents.find(
    ({ contents }) =>
      Array.isArray(contents) && contents.some(({ blockxml }) => blockxml?.getAttribute('type') === type),
  );
  return String(category?.name ?? '');
}

/** Builds the palette again from the present settings and texts. The open category stays open. */
export function rebuildToolbox(): void {
  const controller = getCurrentMainController();
  // A new workspace asks for the palette itself.
  if (!controller) return;
  const toolbox = buildToolbox();
  if (!toolbox) return;
  try {
    settleNames();
    controller.setToolbox(toolbox);
  } catch (error) {
    log.error('the palette could not be rebuilt', error);
  }
}

/** Asks for one rebuild after the last call of a burst, such as the devices of a project that opens. */
export function rebuildToolboxDebounced(): void {
  clearTimeout(pendingRebuild);
  pendingRebuild = setTimeout(whenHandsAreFree, REFRESH_DEBOUNCE_MS, rebuildToolbox);
}

/** Asks for one refresh after the last call of a burst. */
export function refreshToolboxDebounced(): void {
  clearTimeout(pending);
  pending = setTimeout(() => {
    pending = undefined;
    // The Drive tab covers the palette, and the way back to the blocks asks again.
    if (appState.getAppState().tabMode !== 'Drive')
      whenHandsAreFree(() => getCurrentMainController()?.refreshToolbox());
  }, REFRESH_DEBOUNCE_MS);
}

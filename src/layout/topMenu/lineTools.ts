import { createStore } from '../../store';
import type { MenuOption } from '../../widget/DropdownMenu';

/** Rows that a product line puts at the top of the Tools menu. */
export interface LineTools {
  /** Changes whenever `options` would answer otherwise. */
  key(): string;
  options(): MenuOption[];
}

export const lineToolsStore = createStore<{ groups: LineTools[] }>({ groups: [] });

export const addLineTools = (tools: LineTools): void =>
  lineToolsStore.set(({ groups }) => ({ groups: [...groups, tools] }));

/** The way from the command toolbox into the editor. */

export interface Point {
  clientX: number;
  clientY: number;
}

/** With `addLineBelow` the text gets a line of its own. */
export interface DropTarget {
  onDragOver(point: Point, text: string, addLineBelow: boolean): void;
  onDragEnd(): void;
  /** Answers whether the text was taken. */
  onDrop(point: Point, text: string, addLineBelow: boolean): boolean;
  insertAtCursor(text: string, addLineBelow: boolean): boolean;
}

/** That of the editor on show. */
export const editorEvents: { current?: DropTarget } = {};

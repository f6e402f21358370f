/** Texts and paths that the editor needs from the program around it. They can change while the page runs. */
export interface EditorSurroundings {
  /** A block text by its key, such as "Rename variable". */
  text(key: string, params?: Record<string, string | number>): string;
  /** The folder of the library's pictures and sounds, with a slash at its end. */
  mediaPath: string;
}

const surroundings: EditorSurroundings = { text: (key) => key, mediaPath: 'static/blockeditor/' };

export function setSurroundings(given: Partial<EditorSurroundings>): void {
  Object.assign(surroundings, given);
}

export const text: EditorSurroundings['text'] = (key, params) => surroundings.text(key, params);

export const getPathToMedia = (): string => surroundings.mediaPath;

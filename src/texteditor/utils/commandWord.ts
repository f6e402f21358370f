const inWord = String.raw`[^\s()!@#$%^&*+:;?.]*`;

/** The word that help is asked for. A cursor just before a call's parenthesis or point still names the command. */
export function commandWordAt(line: string, cursorColumn: number): string {
  const column = /[().]/.test(line[cursorColumn - 1] ?? '') ? cursorColumn - 1 : cursorColumn;
  const left = new RegExp(`${inWord}$`).exec(line.slice(0, column))?.[0] ?? '';
  const right = new RegExp(`^${inWord}`).exec(line.slice(column))?.[0] ?? '';
  return left + right;
}

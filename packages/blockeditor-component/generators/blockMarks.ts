/** Which block wrote which line. While a program is written, the lines carry marks that no program text can hold. */

export interface TracedProgram {
  code: string;
  /** By line, counted from 0; nothing for the lines of the program's frame. */
  blockIds: (string | undefined)[];
}

const BEGIN = '\ufdd0';
const END = '\ufdd1';
const marks = new RegExp(`${BEGIN}(\\d+)${BEGIN}|${END}`, 'g');

export class BlockMarks {
  private readonly ids: string[] = [];

  /** The marks stand at the ends of lines, where indenting does not move them. */
  around(lines: string, id: string): string {
    const begin = `${BEGIN}${this.ids.push(id) - 1}${BEGIN}`;
    return lines.replace('\n', `${begin}\n`).replace(/\n$/, `${END}\n`);
  }

  takeOut(text: string): TracedProgram {
    const open: (string | undefined)[] = [];
    const blockIds = text.split('\n').map((line) => {
      const found = [...line.matchAll(marks)].map(([, number]) => number);
      // A line that begins several blocks got the mark of the innermost one first.
      const begun = found.filter((number) => number !== undefined).reverse();
      open.push(...begun.map((number) => this.ids[Number(number)]));
      const id = open.at(-1);
      open.length = Math.max(0, open.length - (found.length - begun.length));
      return id;
    });
    return { code: text.replace(marks, ''), blockIds };
  }
}

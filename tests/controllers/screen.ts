/**
 * A robot's little screen, as SVG. Its points are dots, counted from the top left corner, and its text stands in rows that are as
 * high as the letters, which are half as wide.
 */

/** No robot has a larger one. Letters would be too small to read if the whole of it was always shown. */
const largest = { width: 480, height: 240 };
const smallest = { width: 240, height: 40 };
const textHeight = 100;
/** Of a program that draws for ever the oldest marks go. */
const mostMarks = 1000;

interface Mark {
  x: number;
  y: number;
  width: number;
  height: number;
  svg: string;
  /** Nothing can be seen through it. */
  covers?: boolean;
  text?: { row: number; column: number; words: string };
}

const isWide = /\p{Script=Han}|\p{Extended_Pictographic}/u;
/** In letters. */
const lengthOf = (words: string) => [...words].reduce((sum, sign) => sum + (isWide.test(sign) ? 2 : 1), 0);
const escaped = (words: string) => words.replace(/[&<>]/g, (sign) => `&#${sign.charCodeAt(0)};`);
const isWithin = (inner: Mark, outer: Mark) =>
  inner.x >= outer.x &&
  inner.y >= outer.y &&
  inner.x + inner.width <= outer.x + outer.width &&
  inner.y + inner.height <= outer.y + outer.height;

export class LittleScreen {
  cursor = { row: 1, column: 1 };
  /** How high they are, and whether each is as wide as the others. */
  letters = { height: 20, areEven: true };
  pen = { color: 'white', width: 1 };
  fill = 'transparent';
  /** Behind texts. */
  paper = 'transparent';
  /** All points are counted from here. */
  origin = { x: 0, y: 0 };
  /** Something was on it. It stays in sight while a program wipes it and writes anew. */
  isUsed = false;
  private ground = 'black';
  private marks: Mark[] = [];

  private add(mark: Mark): void {
    this.isUsed = true;
    const kept = mark.covers ? this.marks.filter((each) => !isWithin(each, mark)) : this.marks;
    this.marks = [...kept, mark].slice(-mostMarks);
  }

  private write(words: string, x: number, y: number, row: number, column: number): void {
    const { height, areEven } = this.letters;
    const [width, isClear] = [(lengthOf(words) * height) / 2, this.paper === 'transparent'];
    const font = `font-size="${(height * 5) / 6}" font-family="${areEven ? 'monospace' : 'sans-serif'}"`;
    this.add({
      ...{ x, y, width, height, covers: true, text: { row, column, words } },
      svg: `<rect x="${x}" y="${y}" width="${width}" height="${height}" fill="${isClear ? this.ground : this.paper}"/>
        <text x="${x}" y="${y + height * 0.75}" ${font} fill="${this.pen.color}" xml:space="preserve">${escaped(words)}</text>`,
    });
  }

  /** At the cursor, over what is there. */
  print(words: string): void {
    const { cursor, letters } = this;
    const { row, column } = cursor;
    if (words)
      this.write(words, ((column - 1) * letters.height) / 2, (row - 1) * letters.height, row, column);
    cursor.column += lengthOf(words);
  }

  printAt(words: string, x: number, y: number): void {
    const { height } = this.letters;
    const [left, top] = [this.origin.x + x, this.origin.y + y];
    this.write(words, left, top, 1 + Math.floor(top / height), 1 + Math.floor((2 * left) / height));
  }

  clear(ground = 'black'): void {
    Object.assign(this, { marks: [], ground, cursor: { row: 1, column: 1 } });
    this.isUsed ||= ground !== 'black';
  }

  clearRow(row: number): void {
    const { height } = this.letters;
    const [y, width] = [(row - 1) * height, largest.width];
    this.marks = this.marks.filter(({ text }) => text?.row !== row);
    const svg = `<rect y="${y}" width="${width}" height="${height}" fill="${this.ground}"/>`;
    // Without drawings there is nothing left to wipe away.
    if (this.marks.some((each) => !each.text)) this.add({ x: 0, y, width, height, svg, covers: true });
  }

  drawDot(x: number, y: number): void {
    const { color, width } = this.pen;
    const [left, top] = [this.origin.x + x, this.origin.y + y];
    const svg = `<rect x="${left}" y="${top}" width="${width}" height="${width}" fill="${color}"/>`;
    this.add({ x: left, y: top, width, height: width, svg, covers: true });
  }

  drawLine(x1: number, y1: number, x2: number, y2: number): void {
    const [x, y] = [Math.min(x1, x2), Math.min(y1, y2)];
    this.draw(x, y, Math.abs(x2 - x1), Math.abs(y2 - y1), `<path d="M${x1} ${y1}L${x2} ${y2}"`);
  }

  drawBox(x: number, y: number, width: number, height: number): void {
    this.draw(x, y, width, height, `<rect x="${x}" y="${y}" width="${width}" height="${height}"`);
  }

  drawCircle(x: number, y: number, radius: number): void {
    const size = 2 * radius;
    this.draw(x - radius, y - radius, size, size, `<circle cx="${x}" cy="${y}" r="${radius}"`);
  }

  /** A shape that takes this room. */
  private draw(x: number, y: number, width: number, height: number, shape: string): void {
    const { pen, fill, origin } = this;
    const [left, top] = [origin.x + x - pen.width / 2, origin.y + y - pen.width / 2];
    this.add({
      ...{ x: left, y: top, width: width + pen.width, height: height + pen.width },
      covers: shape.startsWith('<rect') && fill !== 'transparent',
      svg: `${shape} transform="translate(${origin.x} ${origin.y})" fill="${fill}" stroke="${pen.color}" stroke-width="${pen.width}"/>`,
    });
  }

  /** What can be read on it, row by row. */
  get rows(): string[] {
    const rows: string[] = [];
    for (const { text } of this.marks) {
      if (!text) continue;
      const [at, from] = [text.row - 1, text.column - 1];
      while (rows.length <= at) rows.push('');
      const line = rows[at]!;
      rows[at] = line.slice(0, from).padEnd(from) + text.words + line.slice(from + text.words.length);
    }
    return rows;
  }

  /** The part worth showing: all that is used, or the newest rows where there is nothing but text. */
  get view(): { top: number; width: number; height: number } {
    const end = (side: 'width' | 'height', start: 'x' | 'y') =>
      Math.max(smallest[side], ...this.marks.map((each) => each[start] + each[side]));
    const [width, bottom] = [Math.min(largest.width, end('width', 'x')), end('height', 'y')];
    const isText = this.marks.every(({ text }) => text);
    const height = Math.min(bottom, isText ? textHeight : largest.height);
    return { top: isText ? bottom - height : 0, width, height };
  }

  get picture(): string {
    const { top, width, height } = this.view;
    return `<rect y="${top}" width="${width}" height="${height}" fill="${this.ground}"/>${this.marks.map(({ svg }) => svg).join('')}`;
  }
}

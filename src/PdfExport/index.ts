/** A blocks project on paper: its name, true pictures of its stacks, and what is configured. Loaded on first use. */
import { withNumbersApart } from '@pelmora/basics';
import { jsPDF } from 'jspdf';
import type { StackPicture } from '../controls/blockEditor';
import { i18n } from '../i18n';
import { currentLine } from '../lines';
import { getLogger } from '../logger';
import { targetPlatformName } from '../targetPlatform';
import type { TextKey } from '../textKeys';
import { findCuts } from './findCuts';
import { margin, type Placement, pageHeight, pageWidth, placePictures } from './layout';

const log = getLogger('PdfExport');

/** Pixels for each point: 216 dots to the inch, as sharp as school printers print. */
const sharpness = 3;
const logoHeight = 28;
const textColor = '#1f2a44';

export const getLogoSRC = (): string => `static/img/icons/orvane_logos/${currentLine.logo}.png`;

async function loadImage(source: string): Promise<HTMLImageElement> {
  const image = new Image();
  image.src = source;
  await image.decode();
  return image;
}

function newCanvas(width: number, height: number): [HTMLCanvasElement, CanvasRenderingContext2D] {
  const canvas = document.createElement('canvas');
  canvas.width = Math.ceil(width * sharpness);
  canvas.height = Math.ceil(height * sharpness);
  const context = canvas.getContext('2d', { alpha: false });
  if (!context) throw new Error('This browser draws no pictures.');
  context.fillStyle = '#ffffff';
  context.fillRect(0, 0, canvas.width, canvas.height);
  context.scale(sharpness, sharpness);
  return [canvas, context];
}

/** Pages in languages that are written from right to left are laid out the other way round. */
const fromStart = (x: number, width = 0) => (i18n.dir() === 'rtl' ? pageWidth - x - width : x);

/** The fonts that every PDF reader has know the letters of western Europe only. */
const isPlainText = (text: string) => /^[\x20-\x7e\xa0-\xff‘’‚“”„–—…€œŒ]*$/.test(text);

/** What a drawn text has of the page's width. */
const drawnWidth = (x: number) => pageWidth - x - margin;
const drawnFont = (size: number, style = 'normal') => `${style} ${size}px system-ui, sans-serif`;

/** The PDF's own measure knows no other letters. Chinese has no spaces: its lines end behind any character with its comma. */
function wrapDrawn(text: string, width: number, size: number): string[] {
  const [, context] = newCanvas(1, 1);
  context.font = drawnFont(size);
  const lines: string[] = [];
  let line = '';
  for (const piece of text.match(/\s+|\p{Script=Han}[\p{Po}\p{Pe}\p{Pf}]*|[^\s\p{Script=Han}]+/gu) ?? []) {
    if (line && context.measureText((line + piece).trimEnd()).width > width) {
      lines.push(line);
      line = '';
    }
    line += piece;
  }
  return [...lines, line];
}

class ProjectPdf {
  private readonly document = new jsPDF({ unit: 'pt', format: [pageWidth, pageHeight], compress: true });
  /** How far the current information page is filled, and how many there are. */
  private heightTracker = 0;
  private generatedInfoPage = 0;

  /** Text that can be selected; other scripts become a picture of the text. */
  private write(text: string, x: number, y: number, size: number, style: 'normal' | 'bold' = 'normal'): void {
    if (isPlainText(text)) {
      this.document.setFont('helvetica', style).setFontSize(size).setTextColor(textColor);
      this.document.text(text, fromStart(x), y, { align: i18n.dir() === 'rtl' ? 'right' : 'left' });
      return;
    }
    const width = drawnWidth(x);
    const [canvas, context] = newCanvas(width, size * 1.5);
    context.fillStyle = textColor;
    context.font = drawnFont(size, style);
    context.direction = i18n.dir();
    context.fillText(
      withNumbersApart(text, i18n.dir() === 'rtl'),
      i18n.dir() === 'rtl' ? width : 0,
      size * 1.1,
      width,
    );
    const top = y - size * 1.1;
    this.document.addImage(canvas, 'PNG', fromStart(x, width), top, width, size * 1.5, undefined, 'FAST');
  }

  /** Answers where the pictures may begin. */
  async addHeader(projectName: string): Promise<number> {
    const product = `Pelmora ${targetPlatformName}`;
    this.document.setProperties({ title: projectName, creator: product });
    let x = margin;
    try {
      const logo = await loadImage(getLogoSRC());
      const width = (logo.naturalWidth / logo.naturalHeight) * logoHeight;
      const left = fromStart(margin, width);
      this.document.addImage(logo, 'PNG', left, margin, width, logoHeight, undefined, 'FAST');
      x += width + 14;
    } catch (error) {
      log.info('the logo is missing on the page', error);
    }
    const fitting = this.document.setFontSize(18).splitTextToSize(projectName, pageWidth - x - margin);
    this.write(isPlainText(projectName) ? fitting[0] : projectName, x, margin + 13, 18, 'bold');
    const date = new Date().toLocaleDateString(i18n.language, { dateStyle: 'long' });
    // Arabic has the day and the year on either side of the month: set apart, they stay there.
    const dateApart = isPlainText(date) ? date : `\u2068${date}\u2069`;
    this.write(`${product}  ·  ${dateApart}`, x, margin + 30, 9);
    return margin + logoHeight + 22;
  }

  async addPictures(pictures: readonly StackPicture[], firstTop: number): Promise<void> {
    const images = pictures.map(({ svg }) => loadImage(`data:image/svg+xml,${encodeURIComponent(svg)}`));
    const cut = pictures.map(({ svg, width, height }) => ({ width, height, cuts: findCuts(svg) }));
    for (const placement of placePictures(cut, firstTop)) {
      const picture = pictures[placement.picture];
      const image = await images[placement.picture];
      while (this.document.getNumberOfPages() <= placement.page) this.document.addPage();
      if (picture && image) this.addPiece(image, picture, placement);
    }
  }

  private addPiece(image: HTMLImageElement, picture: StackPicture, placement: Placement): void {
    const { x, y, scale, sourceTop, sourceHeight } = placement;
    const width = picture.width * scale;
    const height = sourceHeight * scale;
    const [canvas, context] = newCanvas(width, height);
    context.drawImage(image, 0, -sourceTop * scale, width, picture.height * scale);
    this.document.addImage(canvas, 'PNG', fromStart(x, width), y, width, height, undefined, 'FAST');
  }

  addText(text: string, marginTop = 20, fontSize = 12): void {
    const sideMargin = 20;
    this.document.setFontSize(fontSize);
    const lines = text
      .split('\n')
      .flatMap((line): string[] =>
        isPlainText(line)
          ? this.document.splitTextToSize(line, pageWidth - 2 * sideMargin)
          : wrapDrawn(line, drawnWidth(sideMargin), fontSize),
      );
    // As high as a drawn line: the next one would cover the lower ends of its letters.
    const lineHeight = fontSize * 1.5;
    const needed = marginTop + lines.length * lineHeight;
    this.handleCreatingPages(needed);
    lines.forEach((line, index) => {
      this.write(line, sideMargin, this.heightTracker + marginTop + index * lineHeight, fontSize);
    });
    this.heightTracker += needed;
  }

  /** The information starts on a page of its own. */
  private handleCreatingPages(contentHeight: number): void {
    if (this.generatedInfoPage > 0 && this.heightTracker + contentHeight <= pageHeight - 30) return;
    this.document.addPage();
    this.generatedInfoPage++;
    this.heightTracker = 0;
  }

  finish(): ArrayBuffer {
    const pages = this.document.getNumberOfPages();
    for (let page = 1; page <= pages && pages > 1; page++) {
      this.document.setPage(page);
      this.write(`${page} / ${pages}`, pageWidth / 2 - 10, pageHeight - margin + 10, 9);
    }
    return this.document.output('arraybuffer');
  }
}

/** The lists stand on pages behind the pictures, each under its heading. */
export async function createProjectPdf(
  projectName: string,
  pictures: readonly StackPicture[],
  lists: readonly [heading: TextKey, rows: readonly string[]][],
): Promise<ArrayBuffer> {
  const pdf = new ProjectPdf();
  const firstTop = await pdf.addHeader(projectName);
  await pdf.addPictures(pictures, firstTop);
  for (const [heading, rows] of lists) {
    if (rows.length > 0) pdf.addText(i18n.t(heading), margin + 10, 18);
    for (const row of rows) pdf.addText(row, 8);
  }
  return pdf.finish();
}

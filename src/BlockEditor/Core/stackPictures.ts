/** The program as pictures that can be drawn anywhere: colours, fonts and images are written into them. */

import { type Blockly, cloneStack } from '@pelmora/blockeditor-component';
import { withoutForbiddenCharacters } from '@pelmora/program-text';
import type { StackPicture } from '../../controls/blockEditor';
import { asDataUrl } from '../../helpers';
import { fontRules } from '../../lateFonts';
import { getMainWorkspace } from './registry';

/** Room around a stack, for its outline. */
const MARGIN = 4;

/** What the page's styles say about a shape and a printed picture needs. */
const drawnProperties = [
  'fill',
  'fill-opacity',
  'stroke',
  'stroke-width',
  'opacity',
  'filter',
  'display',
  'font-family',
  'font-size',
  'font-weight',
  'text-anchor',
  'dominant-baseline',
  'unicode-bidi',
];

function writeStyles(from: Element, to: Element): void {
  const style = getComputedStyle(from);
  // The outline of the selected block is no part of the program.
  if (from.classList.contains('blocklyPathSelected')) to.setAttribute('data-outline', '');
  to.removeAttribute('class');
  to.setAttribute(
    'style',
    drawnProperties.map((name) => `${name}:${style.getPropertyValue(name)}`).join(';'),
  );
  [...from.children].forEach((child, index) => {
    const copy = to.children[index];
    if (copy) writeStyles(child, copy);
  });
}

/** A file that takes longer, in milliseconds, is left out. */
const fileLimit = 10_000;

/** The file's content as an address of its own. A missing icon or font must not cost the whole page of blocks: it gives nothing. */
async function readAsDataUrl(url: string): Promise<string | undefined> {
  try {
    const response = await fetch(url, { signal: AbortSignal.timeout(fileLimit) });
    return response.ok ? await asDataUrl(await response.blob()) : undefined;
  } catch {
    return undefined;
  }
}

/** Each file is fetched once for a whole program. */
function createEmbedder() {
  const known = new Map<string, Promise<string | undefined>>();
  return (address: string): Promise<string | undefined> => {
    const url = new URL(address, document.baseURI).href;
    const found = known.get(url) ?? readAsDataUrl(url);
    known.set(url, found);
    return found;
  };
}
type Embed = ReturnType<typeof createEmbedder>;

async function embedImages(svg: Element, embed: Embed): Promise<void> {
  const images = [...svg.getElementsByTagName('image')];
  await Promise.all(
    images.map(async (image) => {
      const address = image.getAttribute('href') ?? image.getAttribute('xlink:href');
      if (!address || address.startsWith('data:')) return;
      const content = await embed(address);
      if (content) image.setAttributeNS('http://www.w3.org/1999/xlink', 'xlink:href', content);
      else image.remove();
    }),
  );
}

/** The page's own fonts: a picture that stands alone can't load them. */
async function embedFonts(families: string, embed: Embed): Promise<string> {
  const faces = fontRules().filter((face) =>
    families.includes(face.style.getPropertyValue('font-family').replace(/["']/g, '')),
  );
  const rules = await Promise.all(
    faces.map(async (face) => {
      const address = /url\(["']?([^"')]+)/.exec(face.style.getPropertyValue('src'))?.[1];
      const base = face.parentStyleSheet?.href ?? document.baseURI;
      const content = address && (await embed(new URL(address, base).href));
      return content ? face.cssText.replace(address, content) : '';
    }),
  );
  return rules.join('\n');
}

/** A copy of the stack, with all that is on it, that looks the same anywhere on this page. */
export function copyStack(block: Blockly.BlockSvg): SVGSVGElement {
  const box = block.getBoundingRectangle();
  const place = block.getRelativeToSurfaceXY();
  const width = Math.ceil(box.getWidth() + 2 * MARGIN);
  const height = Math.ceil(box.getHeight() + 2 * MARGIN);
  const root = block.getSvgRoot();
  const drawing = cloneStack(root);
  writeStyles(root, drawing);
  for (const outline of drawing.querySelectorAll('[data-outline]')) outline.remove();
  drawing.setAttribute(
    'transform',
    `translate(${place.x - box.left + MARGIN},${place.y - box.top + MARGIN})`,
  );
  const svg = document.createElementNS('http://www.w3.org/2000/svg', 'svg');
  svg.setAttribute('viewBox', `0 0 ${width} ${height}`);
  svg.setAttribute('width', String(width));
  svg.setAttribute('height', String(height));
  svg.appendChild(drawing);
  return svg;
}

async function drawStack(block: Blockly.BlockSvg, embed: Embed): Promise<StackPicture> {
  const svg = copyStack(block);
  // Blocks that hold Python write in another font than their neighbours.
  const families = [...block.getSvgRoot().querySelectorAll('text')].map(
    (text) => getComputedStyle(text).fontFamily,
  );
  const fonts = await embedFonts([...new Set(families)].join(), embed);
  if (fonts) {
    const style = document.createElementNS('http://www.w3.org/2000/svg', 'style');
    style.textContent = fonts;
    svg.prepend(style);
  }
  await embedImages(svg, embed);
  const { width, height } = svg.viewBox.baseVal;
  const drawing = new XMLSerializer().serializeToString(svg);
  return { svg: withoutForbiddenCharacters(drawing), width, height };
}

/** One picture for each stack, from top to bottom. */
export async function getStackPictures(): Promise<StackPicture[]> {
  const embed = createEmbedder();
  const stacks = getMainWorkspace()?.getTopBlocks(true) ?? [];
  return Promise.all(stacks.map((block) => drawStack(block, embed)));
}

/** What the pictures leave out: the text of a block's note, and the end of a long one between the blocks. */
export function getNotes(): string[] {
  const workspace = getMainWorkspace();
  if (!workspace) return [];
  const beside = workspace.getAllBlocks(true).flatMap((block) => {
    const between = block.type === 'comment_text' && block.getField('comment');
    if (between && between.getText().length > between.maxDisplayLength) return between.getText();
    const note = block.getCommentText()?.trim();
    return note ? `${block.toStringCustom(undefined, 60)}\n${note}` : [];
  });
  const alone = workspace.getTopComments(true).map((note) => note.getText().trim());
  return [...beside, ...alone.filter(Boolean)];
}

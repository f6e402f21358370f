/** Our block editor and the bare library, side by side. */
import { compileLibraryAtOnce } from '../compileLibraryAtOnce.mjs';
import { root } from '../prepare.mjs';
import { newPage, reportRatio, serve } from './kit.mjs';

const benchPages = `${root}tests/bench`;
export const bareFolder = `${root}dist/bench-bare`;

/** The address of a line's whole program, with handles for what the bench drives. */
export async function serveWithHandles(line) {
  const build = {
    outDir: `${root}dist/bench-window-${line}`,
    rolldownOptions: { input: `${benchPages}/window.html` },
  };
  return `${await serve({ root: benchPages, build }, line)}window.html`;
}

let bare;

/** Built once, as a page of its own, with no setting of this program but the one that speeds up the library itself. */
export async function serveBareLibrary() {
  bare ??= serve({
    configFile: false,
    plugins: [compileLibraryAtOnce],
    root: benchPages,
    publicDir: `${root}node_modules/blockly/media`,
    build: { outDir: bareFolder, rolldownOptions: { input: `${benchPages}/bare.html` } },
  });
  return `${await bare}bare.html`;
}

export const programBlock = '.blocklySvg .blocklyBlockCanvas > .blocklyDraggable';

export async function openWithHandles(address, prepare = () => {}) {
  const page = await newPage();
  await prepare(page);
  await page.goto(address);
  await page.waitForFunction(() => window.bench);
  // The first project is there: it will not replace what the bench opens.
  await page.locator(programBlock).first().waitFor();
  return page;
}

/** Opens a program of 1,000 of the line's blocks in both pages. */
export async function compareOpening(name, line, ours, bare) {
  const open = async (page) => {
    await page.bringToFront();
    return page.evaluate((each) => window.bench.openProject(1000, each), line);
  };
  const times = { ours: [], bare: [] };
  // In turn, so that what else the machine does falls on both.
  for (let turn = 0; turn < 9; turn++) {
    times.ours.push(await open(ours));
    times.bare.push(await open(bare));
  }
  reportRatio(name, 1.3, times.ours, times.bare);
}

/** A school day in one tab, played in three minutes: afterwards a page keeps about as much in memory as before. */
import { execFileSync } from 'node:child_process';
import { readFileSync } from 'node:fs';
import { root } from '../prepare.mjs';
import { programBlock } from './editors.mjs';
import { browser, load, newPage, report, serveLine } from './kit.mjs';

const MB = 2 ** 20;

/** What the page holds once all that nobody needs has been collected. Python's memory is only seen in its process. */
async function kept(page) {
  // What an act has begun may take a moment to end, such as the saving of a project.
  await page.waitForTimeout(3000);
  const session = await page.context().newCDPSession(page);
  // What is found in one round may have held on to more.
  for (let round = 0; round < 3; round++) await session.send('HeapProfiler.collectGarbage');
  const { usedSize, backingStorageSize } = await session.send('Runtime.getHeapUsage');
  const { documents, nodes, jsEventListeners } = await session.send('Memory.getDOMCounters');
  await session.detach();
  const system = await browser.newBrowserCDPSession();
  const { processInfo } = await system.send('SystemInfo.getProcessInfo');
  await system.detach();
  const pages = processInfo.filter(({ type }) => type === 'renderer').map(({ id }) => id);
  const sizes = execFileSync('ps', ['-o', 'rss=', '-p', pages.join()], { encoding: 'utf8' })
    .trim()
    .split('\n');
  return {
    heap: (usedSize + backingStorageSize) / MB,
    documents,
    nodes,
    listeners: jsEventListeners,
    process: Math.max(...sizes) / 1024,
  };
}

/** The most that may come on top, of each. Undo, and a browser's own tables, grow a little with whatever people do. */
const goals = [
  ['heap', 8, 'MB'],
  ['documents', 2, 'documents'],
  ['nodes', 1000, 'nodes'],
  ['listeners', 200, 'listeners'],
];

const press = (page, name) => page.getByRole('button', { name, exact: true }).click();

async function open(page, file, text) {
  await press(page, 'File');
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('menuitem', { name: 'Open ...' }).click(),
  ]);
  await chooser.setFiles({ name: file, mimeType: '', buffer: Buffer.from(text) });
  const isThere = page.locator('#project_name_field', { hasText: file.split('.')[0] });
  const refuse = page.getByRole('button', { name: "Don't save" });
  await isThere.or(refuse).first().waitFor();
  if (await refuse.isVisible()) await refuse.click();
  await isThere.waitFor();
}

async function visit(line, entry, globals = {}) {
  const page = await newPage();
  await page.addInitScript(
    `delete window.showOpenFilePicker; delete window.showSaveFilePicker; Object.assign(window, ${JSON.stringify(globals)});`,
  );
  if (entry) {
    const { bundleOnce, end } = await load('tests/bundle.ts', line);
    await page.addInitScript({ content: await bundleOnce(new URL(entry, `file://${root}`)) });
    await end();
  }
  await page.goto(await serveLine(line));
  await page.locator('#file_menu').waitFor();
  return page;
}

const defaultProject = (line, kind) =>
  JSON.parse(readFileSync(`${root}src/FileSys/DefaultProjects/${line}/${kind}.json`, 'utf8'));

function blocks(line, workspace) {
  const text = JSON.stringify({ ...defaultProject(line, 'blocks'), workspace: `<xml>${workspace}</xml>` });
  return (page, time) => open(page, `Project ${time}.${line}blocks`, text);
}

async function run(page) {
  await press(page, 'Start');
  await press(page, 'Stop');
}

/** Copies a stack, takes the copy away, and has both taken back. */
async function build(page) {
  await page
    .locator(programBlock)
    .first()
    .click({ position: { x: 10, y: 12 } });
  for (const keys of ['c', 'v', 'x', 'z', 'z']) await page.keyboard.press(`Control+${keys}`);
}

async function lookAtConsole(page) {
  await press(page, 'Console');
  await press(page, 'Console');
}

async function loseDibbit(page) {
  const looking = page.getByRole('button', { name: 'Looking for Dibbit' });
  await page.evaluate(() => window.demoRobot.dropLink());
  await looking.waitFor();
  await page.evaluate(() => window.demoRobot.comeBack());
  await looking.waitFor({ state: 'hidden' });
}

async function loseKelda(page) {
  const ready = page.getByRole('button', { name: 'Kelda is ready' });
  await page.evaluate(() => window.desk.plugged.unplug());
  await ready.waitFor({ state: 'hidden' });
  await page.evaluate(() => window.desk.plugged.plug());
  await ready.waitFor();
}

const print = (page, time) =>
  page.evaluate(async (time) => {
    for (let line = 1; line <= 3000; line++) window.desk.brain.print(`line ${line} of ${time}: speed 50\r\n`);
    await new Promise((resolve) => setTimeout(resolve, 100));
  }, time);

async function runInPlayground(page) {
  await press(page, 'Start');
  // The first run waits for the playground and for Python.
  await page.locator('.console_dock', { hasText: 'large' }).waitFor({ timeout: 120_000 });
  await page.waitForTimeout(1000);
  await press(page, 'Stop');
}

/** Runs in each frame, and closes a playground in its first seconds: right when a large file has come. */
function closeEarly() {
  const { prototype } = ReadableStreamDefaultReader;
  const { read } = prototype;
  const close = () => top.document.querySelector('[aria-label="Close the playground"]')?.click();
  prototype.read = async function () {
    const piece = await read.call(this);
    this.size = (this.size ?? 0) + (piece.value?.length ?? 0);
    if (piece.done && this.size > 2 ** 20 && top.closesEarly) setTimeout(close);
    return piece;
  };
}

async function lookAtPlayground(page) {
  await page.evaluate(() => Object.assign(window, { closesEarly: true }));
  await press(page, 'Open Playground');
  await page.locator('.lumora_window iframe').waitFor();
  await page.locator('.lumora_window iframe').waitFor({ state: 'detached' });
}

/** Each act with how many times it is done. What comes once for all comes with a first time, which does not count. */
async function play(name, page, acts, limits = goals) {
  for (const [, act] of acts) await act(page, 0);
  const before = await kept(page);
  for (const [times, act] of acts) {
    for (let time = 1; time <= times; time++) await act(page, time);
  }
  const after = await kept(page);
  for (const [what, goal, unit] of limits) {
    const detail = `, from ${before[what].toFixed(0)} to ${after[what].toFixed(0)}`;
    report(`${name}, ${what} that a school day leaves`, after[what] - before[what], goal, unit, {
      digits: 0,
      detail,
    });
  }
}

const dibbit = await visit('dibbit', 'tests/robots/inPage.ts');
const endless = '<next><block type="dibbit_control_forever"></block></next>';
await play('Dibbit', dibbit, [
  [8, blocks('dibbit', `<block type="dibbit_events_when_started" x="40" y="40">${endless}</block>`)],
  [30, run],
  [20, build],
  [10, lookAtConsole],
  [4, loseDibbit],
]);
await dibbit.context().close();

const kelda = await visit('kelda', 'tests/controllers/inPage.ts', { deskOptions: { granted: true } });
await kelda.getByRole('button', { name: 'Kelda is ready' }).waitFor();
await play('Kelda', kelda, [
  [8, blocks('kelda', '<block type="kelda_events_when_started" x="40" y="40"></block>')],
  [20, build],
  [10, lookAtConsole],
  [8, print],
  [4, loseKelda],
]);
await kelda.context().close();

const lumora = await visit('lumora');
await lumora.addInitScript(closeEarly);
const python = defaultProject('lumora', 'python');
// Fifteen of these lists would fill Python's memory.
python.textContent = 'numbers = [0] * 2**22\nprint("large")\nwhile True:\n    pass\n';
await open(lumora, 'Large.lumorapython', JSON.stringify(python));
// Its lists are 16 MB each. A process gives back what is free when it likes, so this is only looked at here.
await play('Lumora, Python', lumora, [[8, runInPlayground]], [...goals, ['process', 60, 'MB']]);
await press(lumora, 'Close the playground');
await play('Lumora, playgrounds', lumora, [[16, lookAtPlayground]]);

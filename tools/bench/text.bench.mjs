/** The code editor: a key stroke in a long program, and how the work of completion grows with the program. */
import { root } from '../prepare.mjs';
import { load, median, newPage, report, reportRatio, serve, serveLine } from './kit.mjs';

/** No two lines are alike, in one text or in two: nothing is known from an earlier round. */
const program = (length, round = 0) =>
  Array.from({ length }, (_, at) => {
    const name = `motor_${round}_${at - (at % 3)}`;
    return [
      `${name} = Motor(Ports.PORT1)`,
      `if ${name}.is_done():`,
      `    ${name}.spin_for(FORWARD, ${at}, DEGREES)`,
    ][at % 3];
  });

/** The time that the page is busy for 60 letters, each with its frame. They go into a comment, where neither editor opens a list. */
async function type(page) {
  const session = await page.context().newCDPSession(page);
  await session.send('Performance.enable');
  const busy = async () =>
    (await session.send('Performance.getMetrics')).metrics.find(({ name }) => name === 'TaskDuration').value *
    1000;
  await page.bringToFront();
  await page.locator('.monaco-editor').first().click();
  await page.keyboard.press('Control+End');
  await page.keyboard.type('\n# ');
  const before = await busy();
  await page.keyboard.type('drive far '.repeat(6), { delay: 25 });
  return (await busy()) - before;
}

const textContent = program(1500).join('\n');
const ours = await newPage();
await ours.addInitScript(() => {
  Reflect.deleteProperty(window, 'showOpenFilePicker');
});
await ours.goto(await serveLine('kelda'));
await ours.locator('#file_menu').click();
const [chooser] = await Promise.all([
  ours.waitForEvent('filechooser'),
  ours.getByRole('menuitem', { name: 'Open ...' }).click(),
]);
const record = {
  mode: 'Text',
  platform: 'Kelda',
  fileFormat: '4.60.0',
  appVersion: '4.67.0',
  textLanguage: 'python',
  textContent,
};
await chooser.setFiles({
  name: 'Long.keldapython',
  mimeType: '',
  buffer: Buffer.from(JSON.stringify(record)),
});
await ours.locator('.view-lines', { hasText: 'motor_0_0' }).waitFor();

const bare = await newPage();
const input = `${root}tests/bench/bareText.html`;
const build = { outDir: `${root}dist/bench-bare-text`, emptyOutDir: true, rolldownOptions: { input } };
await bare.goto(
  `${await serve({ configFile: false, root: `${root}tests/bench`, publicDir: false, build })}bareText.html`,
);
await bare.evaluate((text) => window.showText(text), textContent);

const times = [[], []];
for (let round = 0; round < 5; round++)
  for (const [index, page] of [ours, bare].entries()) times[index].push(await type(page));
reportRatio('60 key strokes in a program of 1,500 lines, against the bare editor', 1.5, ...times);
await ours.context().close();
await bare.context().close();

const { buildCodeContext, database, end } = await load('tests/bench/completion.ts', 'kelda');
const builds = [[], []];
for (let round = 0; round < 30; round++) {
  const lines = program(round % 2 ? 3000 : 1500, round);
  const start = performance.now();
  buildCodeContext(lines, database);
  builds[round % 2].push(performance.now() - start);
}
const [short, long] = builds.map(median);
report('the completion context of 3,000 lines, against that of 1,500', long / short, 2.5, 'times', {
  digits: 2,
  detail: `, ${long.toFixed(1)} ms against ${short.toFixed(1)} ms`,
});
await end();

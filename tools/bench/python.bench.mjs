/** Python on the construction kit: how soon a program begins, how soon Stop reaches the robot, and what its loops cost. */
import { readFileSync } from 'node:fs';
import { root } from '../prepare.mjs';
import { load, median, newPage, report, reportRatio, serveBareRun, serveLine } from './kit.mjs';

const { bundleOnce, end } = await load('tests/bundle.ts', 'pello');
const standIn = await bundleOnce(new URL('../../tests/robots/pelloInPage.ts', import.meta.url));
await end();

const page = await newPage();
// Init scripts run before the page's own, so they must be added before goto. With the picker gone,
// Open falls back to a file input, whose filechooser event open() waits for.
await page.addInitScript(
  `window.demoRobotOptions = { latency: 0 }; delete window.showOpenFilePicker; ${standIn}`,
);
await page.addInitScript(() => Object.assign(localStorage, { pelloversion: '99.0.0.0' }));
const address = await serveLine('pello');
await page.goto(address);

const examples = readFileSync(`${root}webapp/public/static/sample_files/sampleFilesDataPello.json`, 'utf8');
const { file } = JSON.parse(examples).python[0];
const button = (name) => page.getByRole('button', { name, exact: true });

async function open(name, program) {
  await button('File').click();
  // Waiting begins before the click, or the event could come before anyone listens.
  const [chooser] = await Promise.all([
    page.waitForEvent('filechooser'),
    page.getByRole('menuitem', { name: 'Open ...' }).click(),
  ]);
  // The example's text up to its first "def main" stays as the preamble, and the given program
  // replaces all the rest.
  const textContent = file.textContent.split('def main')[0] + program;
  const buffer = Buffer.from(JSON.stringify({ ...file, textContent }));
  await chooser.setFiles({ name: `${name}.pellopython`, mimeType: '', buffer });
  await button(new RegExp(name)).waitFor();
}

/** Presses the button. Answers the milliseconds from the press until the robot has something that begins so, and that. */
async function press(name, beginning) {
  // Emptying the list keeps a message of an earlier round from being taken for this answer.
  await page.evaluate(() => {
    window.demoPello.received.length = 0;
    // A click's timeStamp counts from the page's time origin, while messages are compared by
    // Date.now(). The click's age is taken off the clock: handled 4 ms after the press, it gives
    // now minus 4.
    const note = ({ timeStamp }) =>
      Object.assign(window, { pressedAt: Date.now() - (performance.now() - timeStamp) });
    window.addEventListener('click', note, { capture: true, once: true });
  });
  await button(name).click();
  const arrived = await page.waitForFunction(
    (wanted) => window.demoPello.received.find(({ text }) => text.startsWith(wanted)),
    beginning,
    { timeout: 60_000, polling: 50 },
  );
  // The message carries its own time, so polling every 50 ms does not blur the result.
  const { time, text } = await arrived.jsonValue();
  return { ms: time - (await page.evaluate(() => window.pressedAt)), text };
}

// The turn gives press() a message to wait for before the loop begins, which never ends by itself.
await open('Busy', 'drivetrain.turn(LEFT)\nwhile True: pass');
const [starts, stops] = [[], []];
for (let round = 0; round < 8; round += 1) {
  starts.push((await press('Start', 'TURN')).ms);
  await page.waitForTimeout(300);
  stops.push((await press('Stop', '(stop)')).ms);
  await page.waitForTimeout(500);
}
// The first start waits for the robot and for Python.
report('Pello, Python: from Start to the first command', median(starts.slice(1)), 200, 'ms', { digits: 0 });
report('Pello, Python: from Stop to the robot, in an endless loop', median(stops), 50, 'ms', { digits: 0 });

/**
 * Both sides run this same text and time only count(), so neither loading nor the way to the robot
 * is included. The result stays in took.
 */
const loop = `import time
def count():
    total = 0
    for number in range(3_000_000):
        total += number % 7
began = time.monotonic()
count()
took = (time.monotonic() - began) * 1000
`;
// The program tells the robot its time.
await open('Loop', `${loop}drivetrain.set_rotation(took)`);
const ours = [];
for (let round = 0; round < 5; round += 1) {
  // The time is the second word of the message: "SET_HEADING 812" gives 812.
  ours.push(Number((await press('Start', 'SET_HEADING')).text.split(' ')[1]));
  await button('Stop').click();
}
const plain = await newPage();
const indexURL = await serveBareRun();
await plain.goto(`${indexURL}bareRun.html`);
const bare = await plain.evaluate(
  async ([indexURL, code]) => {
    const python = await (await import(`${indexURL}pyodide.mjs`)).loadPyodide({ indexURL });
    // runPython answers the value of the last expression, hence the took at the end. One runtime
    // serves all five rounds.
    return Array.from({ length: 5 }, () => python.runPython(`${code}took`));
  },
  [indexURL, loop],
);
await plain.context().close();
reportRatio('a plain Python loop, against the bare Python runtime', 4, ours, bare);
await page.context().close();

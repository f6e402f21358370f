/** The playgrounds: the world alone, the drawing against the bare 3D library, and the way from Start to a moving robot. */
import { readFileSync } from 'node:fs';
import { root } from '../prepare.mjs';
import { programBlock } from './editors.mjs';
import {
  bareRunFolder,
  executablePath,
  load,
  median,
  newPage,
  report,
  reportRatio,
  serve,
  serveBareRun,
  serveLine,
} from './kit.mjs';
import { startTimes } from './startTimes.mjs';

// The world, with the robot driving and turning among the scene's things, and all its sensors read at each step.
const engine = await load('tests/bench/world.ts', 'lumora');
await engine.loadPhysics();
/**
 * Each call builds a new world with its own devices, so no run starts from where an earlier one
 * left its robot. What the world tells is dropped.
 */
const enter = (name) => {
  const devices = engine.virtualDevices(engine.getSceneRobot(name));
  return new engine.World({ scene: engine.scenes[name], devices, tell() {} });
};
/**
 * Runs 30 simulated seconds as 1,800 steps without waiting between them, and answers simulated
 * over real time: 30,000 ms worked off in 150 ms give 200.
 */
function pace(name) {
  const world = enter(name);
  const seconds = 30;
  world.receive({ device: 'program', command: 'start' });
  const began = performance.now();
  for (let step = 0; step < seconds * 60; step++) {
    // A command goes out only at multiples of 60, so the two take turns: step 0 drives, step 60
    // turns right, step 120 drives again.
    const [command, direction] = step % 120 ? ['turn', 'right'] : ['drive', 'forward'];
    if (step % 60 === 0) world.receive({ device: 'drivetrain', command, param: { direction } });
    world.step();
  }
  return (seconds * 1000) / (performance.now() - began);
}
const paces = Object.keys(engine.scenes).map((name) => [median([1, 2, 3].map(() => pace(name))), name]);
/**
 * Sorted upwards, the first pair is the scene with the lowest pace. The goal is a lower limit, so
 * the other scenes meet it if this one does.
 */
const [slowest, slowestName] = paces.sort(([a], [b]) => a - b)[0];
const detail = `, in ${slowestName}`;
report('the slowest world against real time', slowest, 100, 'times', { digits: 0, detail, atLeast: true });
/**
 * The bare page is asked for as many boxes as this scene has physics pieces.
 */
const boxes = enter('BrickwindPlus').round.physics.pieces.length;
await engine.end();

/** How many pictures are drawn in a second, each of which begins by clearing, and how far the maze's clock goes on in it. */
const watch = (place, seconds = 4) =>
  place.evaluate(async (seconds) => {
    // This is the prototype of the window or frame in which the function runs, so only clears made
    // through that one are counted.
    const { prototype } = WebGL2RenderingContext;
    const { clear } = prototype;
    // Without a board this is NaN. That is so for a page that has none, of which only the frames
    // are then of use.
    const time = () => Number(document.querySelector('.engine_board dd')?.textContent);
    let frames = 0;
    prototype.clear = function (mask) {
      frames += 1;
      clear.call(this, mask);
    };
    // The rates use the time that really passed, as a timer may fire late: 246 clears in 4.1 s are
    // 60 a second, not 61.5.
    const [began, before] = [performance.now(), time()];
    await new Promise((resolve) => setTimeout(resolve, seconds * 1000));
    const passed = (performance.now() - began) / 1000;
    // The same frame is watched twice in each turn. Without this, every call would wrap the
    // wrapper of the one before.
    prototype.clear = clear;
    return { frames: frames / passed, pace: (time() - before) / passed };
  }, seconds);

const page = await newPage();
await page.goto(await serveLine('lumora'), { waitUntil: 'networkidle' });
await page.locator('#file_menu').click();
await page.getByRole('menuitem', { name: 'Examples' }).click();
await page.getByRole('button', { name: /^Follow the wall/ }).click();
const press = (name) => page.getByRole('button', { name, exact: true }).click();
await press('Start');
const frame = await (await page.locator('iframe').elementHandle()).contentFrame();
// This start bears the loading, so the starts timed further down find Python ready. Once the clock
// is past 2, the world is surely running.
await frame.waitForFunction(() => Number(document.querySelector('.engine_board dd')?.textContent) > 2, null, {
  timeout: 120_000,
});
/**
 * The size inside the iframe, not that of the whole window, is given to the bare page, so that
 * both have equally much to draw.
 */
const viewport = await frame.evaluate(() => ({ width: innerWidth, height: innerHeight }));

const bareAddress = await serve({
  root: `${root}tests/bench`,
  build: {
    outDir: `${root}node_modules/.bench-boxes`,
    rolldownOptions: { input: `${root}tests/bench/boxes.html` },
  },
});
const slowness = await page.context().newCDPSession(page);
const [ours, bare, slowed, starts] = [[], [], [], []];
// All measurements take place in each turn, so a slow spell of the machine falls on both sides.
// The bare page is opened after Stop and closed before the next start, which keeps the two from
// competing.
for (let turn = 0; turn < 5; turn++) {
  await press('Stop');
  await frame.getByRole('button', { name: 'Reset the playground' }).click();
  const other = await newPage();
  await other.setViewportSize(viewport);
  await other.goto(`${bareAddress}boxes.html?boxes=${boxes}`);
  bare.push((await watch(other)).frames);
  await other.context().close();
  // From the press until the playground shows another place.
  starts.push(
    await page.evaluate(async () => {
      const { contentDocument } = document.querySelector('iframe');
      const place = [...contentDocument.querySelectorAll('.engine_board dd')].at(-1);
      // The observer is in place before the click, so the first change cannot slip past. With
      // childList it notices a replaced text node, but not an edit within the same node.
      const moved = new Promise((resolve) =>
        new MutationObserver(resolve).observe(place, { childList: true }),
      );
      const pressed = performance.now();
      document.querySelector('#toolbar_play_button').click();
      await moved;
      return performance.now() - pressed;
    }),
  );
  ours.push((await watch(frame)).frames);
  await slowness.send('Emulation.setCPUThrottlingRate', { rate: 4 });
  slowed.push(await watch(frame, 8));
  // Without going back to full speed, the start timed in the next turn would be slowed as well.
  await slowness.send('Emulation.setCPUThrottlingRate', { rate: 1 });
}
const [our, its] = [median(ours), median(bare)];
report(`frame rate of the maze while the robot draws, against ${boxes} bare boxes`, our / its, 0.8, 'times', {
  digits: 2,
  detail: `, ${our.toFixed(0)} against ${its.toFixed(0)} frames a second`,
  atLeast: true,
});
/**
 * Each figure has its own median, so the frames and the pace reported may come from different
 * turns.
 */
const slowedMaze = (figure) => median(slowed.map((each) => each[figure]));
report('the same with the page slowed four times', slowedMaze('frames'), 20, 'frames a second', {
  digits: 0,
  atLeast: true,
});
report('its clock then, against real time', slowedMaze('pace'), 0.95, 'times', { digits: 2, atLeast: true });
report('from Start to a moving robot, once Python is ready', median(starts), 300, 'ms', { digits: 0 });
/**
 * The main window's own list of resources leaves out what the iframe has fetched, as each document
 * keeps its own.
 */
const heavy = await page.evaluate(
  () =>
    performance.getEntriesByType('resource').filter(({ name }) => /\/python\/|[?&]build=/.test(name)).length,
);
report('files of the engine or of Python that the main window has loaded', heavy, 0, 'files', { digits: 0 });
await page.context().close();

// A class on its first morning: nothing of Python, the physics or the 3D library has been there before.
const examples = `${root}webapp/public/static/sample_files/sampleFilesDataPG.json`;
const [square] = JSON.parse(readFileSync(examples, 'utf8')).blocksskills;
// The address is not needed, since startTimes serves the files of bareRunFolder itself.
await serveBareRun();
const firstRuns = await startTimes(
  executablePath,
  [
    {
      folder: `${root}dist/lumora`,
      file: 'index.html',
      remembered: {
        LastProjectData: JSON.stringify(square.file),
        LastProjectNote: JSON.stringify({ name: square.name, unsaved: false }),
      },
      wanted: [programBlock, '#toolbar_play_button'],
      press: '#toolbar_play_button',
      // The function reaches the page as source text, so it can use nothing from this module.
      // Until iframe and board are there, the number is NaN and the answer false.
      isAnswered: () => {
        const board = document.querySelector('iframe')?.contentDocument?.querySelectorAll('.engine_board dd');
        // The robot's way to the north.
        return Number(board?.[board.length - 1]?.textContent) > 0;
      },
    },
    {
      folder: bareRunFolder,
      file: 'bareRun.html',
      wanted: ['button'],
      press: 'button',
      isAnswered: () => 'usable' in document.body.dataset,
    },
  ],
  5,
);
// The times come back in the order of the pages: first the built one, then the bare one.
reportRatio(
  'from the first press on Start to a moving robot, against loading the bare Python, physics and 3D library',
  1.3,
  ...firstRuns,
);

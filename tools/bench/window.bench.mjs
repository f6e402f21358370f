/** The window with the floor robot: the block editor, the console, the block machine and Stop. */
import {
  compareOpening,
  openWithHandles,
  programBlock,
  serveBareLibrary,
  serveWithHandles,
} from './editors.mjs';
import { load, median, report, whileBusy } from './kit.mjs';

async function benchVM() {
  const { benchBlockVM, end } = await load('packages/blockvm/bench.ts');
  report('block VM, one common block', await benchBlockVM(), 0.5, 'µs', { digits: 2 });
  await end();
}

const programWithHandles = await serveWithHandles('dibbit');
const bareLibrary = await serveBareLibrary();

const busy = 'with two cores busy besides';

/** Notes the times between the frames that a page draws from now on. Called again, it answers them. */
const frames = (page) =>
  page.evaluate(() => {
    if (window.frames_) {
      const noted = window.frames_.slice(1);
      window.frames_ = undefined;
      return noted;
    }
    window.frames_ = [];
    let last = performance.now();
    const frame = (now) => {
      window.frames_?.push(now - last);
      last = now;
      if (window.frames_) requestAnimationFrame(frame);
    };
    requestAnimationFrame(frame);
  });
const most = (times) => times.toSorted((a, b) => a - b)[Math.floor(times.length * 0.95)];

/** Drags a stack about; answers the time within which 95 of 100 frames follow each other. */
async function drag(page) {
  // It leaves the program's blocks while it is dragged.
  const block = await page.locator(programBlock).first().elementHandle();
  const { x, y } = await block.boundingBox();
  await page.mouse.move(x + 20, y + 20);
  await page.mouse.down();
  await page.mouse.move(x + 60, y + 60, { steps: 4 });
  await frames(page);
  for (let step = 0; step < 60; step++) {
    await page.mouse.move(x + 60 + 3 * step, y + 60 + 2 * (step % 20));
    await page.waitForTimeout(8);
  }
  const times = await frames(page);
  if ((await block.boundingBox()).x === x) throw new Error('the block was not dragged');
  // The next one finds it where it was.
  await page.mouse.move(x + 20, y + 20);
  await page.mouse.up();
  return most(times);
}

async function benchEditor() {
  const ours = await openWithHandles(programWithHandles);
  const bare = await openWithHandles(bareLibrary);
  await compareOpening('opening a project of 1,000 blocks, against the bare library', 'dibbit', ours, bare);
  await ours.bringToFront();
  const dragging = 'dragging a block in it, 95 of 100 frames within';
  report(dragging, await drag(ours), 34, 'ms');
  report(`${dragging}, ${busy}`, await whileBusy(() => drag(ours)), 34, 'ms');
  await ours.context().close();
  await bare.context().close();
}

/** What a page keeps in memory, in MB. */
async function memory(page) {
  const session = await page.context().newCDPSession(page);
  await session.send('HeapProfiler.collectGarbage');
  const { usedSize } = await session.send('Runtime.getHeapUsage');
  await session.detach();
  return usedSize / 2 ** 20;
}

/** Notes from now on how long the page is held. Called again, it answers the longest time, or 0 when none was 50 ms long. */
const holds = (page) =>
  page.evaluate(() => {
    if (window.holds_) {
      const { observer, times } = window.holds_;
      window.holds_ = undefined;
      times.push(...observer.takeRecords().map(({ duration }) => duration));
      observer.disconnect();
      return Math.max(0, ...times);
    }
    const times = [];
    const observer = new PerformanceObserver((list) =>
      times.push(...list.getEntries().map(({ duration }) => duration)),
    );
    observer.observe({ entryTypes: ['longtask'] });
    window.holds_ = { observer, times };
  });

/** Presses a number on a block and types another one. Answers how long both held the page at most. */
async function typeNumber(page, { x, y, width, height }, digit) {
  await page.mouse.move(x + width / 2, y + height / 2);
  await holds(page);
  await page.mouse.down();
  await page.mouse.up();
  await page.waitForTimeout(500);
  const pressing = await holds(page);
  await holds(page);
  await page.keyboard.press(digit);
  await page.keyboard.press('Enter');
  // What follows a change comes up to a second later.
  await page.waitForTimeout(3000);
  return { pressing, typing: await holds(page) };
}

async function benchTyping() {
  const page = await openWithHandles(programWithHandles);
  await page.evaluate(() => window.bench.openProject(5000));
  await page.waitForTimeout(3000);
  const number = page.locator(`${programBlock} .blocklyNumberField`).first();
  const place = await number.boundingBox();
  const times = [];
  for (const digit of '12345') times.push(await typeNumber(page, place, digit));
  if (!(await number.textContent()).includes('5')) throw new Error('the number was not typed');
  const worst = (part) => median(times.map((time) => time[part]));
  const where = 'a number among 5,000 blocks, longest hold of the page';
  report(`pressing ${where}`, worst('pressing'), 100, 'ms', { digits: 0 });
  report(`typing ${where}`, worst('typing'), 100, 'ms', { digits: 0 });
  await page.context().close();
}

async function benchConsole() {
  const page = await openWithHandles(programWithHandles);
  await page.getByRole('button', { name: 'Console', exact: true }).click();
  /** Prints in bursts of 100 lines; answers how long the page was held at most. */
  const print = async (bursts) => {
    await holds(page);
    await page.evaluate(async (count) => {
      for (let burst = 0; burst < count; burst++) {
        window.bench.print(100);
        await new Promise((resolve) => setTimeout(resolve, 5));
      }
    }, bursts);
    await page.waitForTimeout(500);
    return holds(page);
  };
  const printing = '10,000 console lines in bursts, longest hold of the page';
  report(printing, await print(100), 50, 'ms', { digits: 0 });
  report(`${printing}, ${busy}`, await whileBusy(() => print(100)), 50, 'ms', { digits: 0 });
  // The first bursts leave what the browser has compiled for them. A leak would go on growing after that.
  await print(400);
  const before = await memory(page);
  await print(400);
  report('what 40,000 further lines leave in memory', (await memory(page)) - before, 1, 'MB');
  await page.context().close();
}

/** Presses Stop and answers how long the stop message takes to the robot, in milliseconds. */
const pressStop = () =>
  new Promise((resolve, reject) => {
    const { received } = window.demoRobot;
    const before = received.length;
    const button = [...document.querySelectorAll('button')].find(
      (each) => each.textContent.trim() === 'Stop',
    );
    const pressed = Date.now();
    button.click();
    const look = () => {
      const stop = received.slice(before).find(({ text }) => /stop|END/i.test(text));
      if (stop) resolve(stop.time - pressed);
      else if (Date.now() - pressed > 5000) reject(new Error('the robot was not stopped'));
      else setTimeout(look, 1);
    };
    look();
  });

async function benchRun() {
  const { giveRobot, end } = await load('tests/robots/page.ts');
  const page = await openWithHandles(programWithHandles, giveRobot);
  await page.evaluate(() => {
    const script =
      '<block type="dibbit_events_when_started"><next><block type="dibbit_control_forever"><statement name="SUBSTACK">' +
      '<block type="dibbit_drivetrain_turn"><field name="TURNDIRECTION">left</field></block></statement></block></next></block>';
    return window.bench.loadProgram(`<xml>${script.repeat(4)}</xml>`);
  });
  const framesOfOneSecond = async () => {
    await frames(page);
    await page.waitForTimeout(1000);
    return most(await frames(page));
  };
  const start = async () => {
    await page.getByRole('button', { name: 'Start', exact: true }).click();
    await page.waitForFunction(() => window.demoRobot.received.some(({ text }) => /turn/i.test(text)));
  };
  const stop = async () => {
    const time = await page.evaluate(pressStop);
    await page.waitForTimeout(700);
    return time;
  };
  const stops = [];
  const idle = [];
  const looping = [];
  for (let turn = 0; turn < 5; turn++) {
    idle.push(await framesOfOneSecond());
    await start();
    looping.push(await framesOfOneSecond());
    stops.push(await stop());
  }
  const busyStops = await whileBusy(async () => {
    const times = [];
    for (let turn = 0; turn < 5; turn++) {
      await start();
      await page.waitForTimeout(1000);
      times.push(await stop());
    }
    return times;
  });
  report(
    'time between frames while four scripts loop, against the idle page',
    median(looping) / median(idle),
    1.2,
    'times',
    {
      digits: 2,
    },
  );
  const stopping = 'from Stop to the stop message at the robot, four scripts looping';
  report(stopping, Math.max(...stops), 50, 'ms', { digits: 0 });
  report(`${stopping}, ${busy}`, Math.max(...busyStops), 50, 'ms', { digits: 0 });
  await page.context().close();
  await end();
}

await benchVM();
await benchEditor();
await benchTyping();
await benchConsole();
await benchRun();

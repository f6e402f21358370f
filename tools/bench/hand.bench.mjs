/** What a hand feels on a school's old laptop: the processor is six times slower, and the program has 300 blocks. */
import { openWithHandles, programBlock, serveBareLibrary, serveWithHandles } from './editors.mjs';
import { median, report, reportRatio } from './kit.mjs';

const slowness = 6;
/** What follows a change comes up to a second later. Behind a list or menu that was only looked at, nothing follows. */
const rest = 1500;
const shortRest = 500;
/** Who waits for longer has pressed something that does not answer. */
const patience = 20_000;

/**
 * Runs in the page before all else, so that no other listener holds an event back. `answered` tells the milliseconds from the next
 * press to the picture that shows its answer.
 */
function watchPresses(limit) {
  let hear;
  addEventListener('pointerdown', (event) => hear?.(event), true);
  window.answered = (isThere) =>
    new Promise((resolve, reject) => {
      setTimeout(() => reject(new Error(`Nothing answers: ${isThere}`)), limit);
      hear = ({ timeStamp }) => {
        hear = undefined;
        const look = () => {
          if (isThere()) setTimeout(() => resolve(performance.now() - timeStamp));
          else requestAnimationFrame(look);
        };
        requestAnimationFrame(look);
      };
    });
}

/** The first of these parts that a press near its upper left corner would reach: others lie beside the window or under the palette. */
async function inSight(page, selector) {
  const found = await page.evaluateHandle((wanted) => {
    const isReached = (part) => {
      const { x, y } = part.getBoundingClientRect();
      return part.contains(document.elementFromPoint(x + 12, y + 12));
    };
    return [...document.querySelectorAll(wanted)].find(isReached);
  }, selector);
  return found.asElement();
}

/** A page with the program, and the blocks to pull in it. */
async function open(line, address) {
  const page = await openWithHandles(address, (each) => each.addInitScript(watchPresses, patience));
  if (line === 'kelda') await page.evaluate(() => window.bench.addDevices?.());
  await page.evaluate((each) => window.bench.openProject(300, each), line);
  const stack = await inSight(page, `${programBlock} > .blocklyDraggable`);
  await page.waitForTimeout(rest);
  const session = await page.context().newCDPSession(page);
  await session.send('Emulation.setCPUThrottlingRate', { rate: slowness });
  return { page, stack };
}

/** Presses there, and answers how long the page takes until it shows what `isThere` looks for. */
async function press(page, { x, y }, isThere, goOn) {
  await page.bringToFront();
  await page.mouse.move(x, y);
  await page.evaluate((look) => {
    window.answer = window.answered(new Function(`return ${look}`));
  }, isThere);
  // A hand does not wait for the page.
  const [time] = await Promise.all([page.evaluate(() => window.answer), page.mouse.down(), goOn()]);
  await page.mouse.up();
  return time;
}

/** Pulls the blocks from under their start, and lets them go there again. Answers when they follow the hand. */
async function pull({ page, stack }) {
  const box = await stack.boundingBox();
  const [x, y] = [box.x + 20, box.y + 20];
  await stack.evaluate((block) => {
    const place = block.getAttribute('transform');
    window.isPulled = () => block.getAttribute('transform') !== place;
  });
  const time = await press(page, { x, y }, 'isPulled()', async () => {
    await page.mouse.move(x + 50, y + 40, { steps: 5 });
    await page.mouse.move(x, y, { steps: 2 });
  });
  await page.waitForTimeout(rest);
  return time;
}

const bareAddress = await serveBareLibrary();

for (const line of ['dibbit', 'kelda']) {
  const address = await serveWithHandles(line);
  const ours = await open(line, address);
  const bare = await open(line, bareAddress);
  const beside = line === 'kelda' && (await open(line, address));
  if (beside) {
    await beside.page.getByRole('button', { name: 'Code', exact: true }).click();
    await beside.page.locator('.code_viewer .view-lines').waitFor();
    await beside.page.waitForTimeout(rest);
  }
  const times = { ours: [], bare: [], beside: [] };
  // In turn, so that what else the machine does falls on all.
  for (let turn = 0; turn < 5; turn++) {
    times.ours.push(await pull(ours));
    times.bare.push(await pull(bare));
    if (beside) times.beside.push(await pull(beside));
  }
  const what = `${line}: from the press until a stack of 24 blocks follows the hand, slowed page`;
  reportRatio(`${what}, against the bare library`, 1, times.ours, times.bare);
  if (beside) reportRatio(`${what}, with Code open, against closed`, 1.1, times.beside, times.ours);

  const { page } = ours;
  const presses = {
    'a list': [`${programBlock} .blocklyDropdownField`, '.blocklyDropDownDiv .blocklyMenuItem'],
    "a number's field": [`${programBlock} .blocklyNumberField`, '.blocklyHtmlInput'],
    'the File menu': ['#file_menu', '[role=menuitem]'],
  };
  for (const [name, [place, answer]] of Object.entries(presses)) {
    const opening = [];
    for (let turn = 0; turn < 5; turn++) {
      const { x, y } = await (await inSight(page, place)).boundingBox();
      // It opens as the press ends.
      const letGo = () => page.mouse.up();
      const isOpen = `document.querySelector('${answer}')?.checkVisibility()`;
      opening.push(await press(page, { x: x + 12, y: y + 12 }, isOpen, letGo));
      await page.waitForTimeout(shortRest);
      await page.keyboard.press('Escape');
      await page.waitForTimeout(shortRest);
    }
    report(`${line}: from the press until ${name} is open, slowed page`, median(opening), 500, 'ms', {
      digits: 0,
    });
  }
  for (const each of [ours, bare, beside]) if (each) await each.page.context().close();
}

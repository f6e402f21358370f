/** What somebody does who has just fetched the project: `npm start`, and a first program in the page that it names. */
import { type ChildProcess, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { test } from '@playwright/test';
import { dragUnder } from './roads/people';
import { patient } from './visit';

const started: ChildProcess[] = [];

/** Runs the command until the test ends, and answers the address that it prints. */
async function npmStart(line: string, port: number): Promise<string> {
  const npm = spawn('npm', ['start', '--', line], {
    // As on a computer that also serves pages.
    env: { ...process.env, PORT: `${port}`, NODE_ENV: 'production' },
    stdio: ['ignore', 'pipe', 'inherit'],
    detached: true,
  });
  started.push(npm);
  const said: string[] = [];
  for await (const words of createInterface(npm.stdout)) {
    const [address] = /http:\S+/.exec(words) ?? [];
    if (address) return address;
    said.push(words);
  }
  throw new Error(`npm start has ended: ${said.join('\n')}`);
}

// Each with the server that it has started.
test.afterEach(() => {
  for (const { pid, exitCode } of started.splice(0)) if (exitCode === null) process.kill(-pid!);
});

type Press = [button: string, dialog?: string];

/** What is pressed before there are blocks that drive, and from the finished program on. */
const ways: Record<string, { width: number; parts: string[]; start: Press[] }> = {
  dibbit: {
    width: 1280,
    parts: [],
    start: [['Find my robot'], ['Start'], ['No', 'Would you like to save']],
  },
  kelda: {
    // The robot's card lies on the program.
    width: 820,
    parts: ['Devices', 'Add a device', 'Drivetrain, 2 motors', 'Port 1', 'Port 6', 'Done'],
    start: [
      ['Find my robot'],
      ['Connect', 'Plug in the controller instead'],
      ['Connect', 'Then choose it in the list that opens'],
      ['Connect', 'One more step'],
      ['Start'],
      ['No', 'Would you like to save'],
    ],
  },
};

for (const [index, [line, { width, parts, start }]] of Object.entries(ways).entries())
  test(`npm start -- ${line}: a first program moves the demo robot`, async ({ page, baseURL }) => {
    test.setTimeout(240_000);
    await page.setViewportSize({ width, height: 1000 });
    await page.goto(await npmStart(line, Number(new URL(baseURL!).port) + 1 + index));
    const window = page.frameLocator('iframe[title=Pelmora]');
    const press = async (name: string, dialog?: string) => {
      const place = dialog ? window.getByRole('dialog').filter({ hasText: dialog }) : window;
      // Nobody reads a new list faster. Where its button lies under the last one's, such a press counts as a second one.
      await page.waitForTimeout(500);
      await place.getByRole('button', { name, exact: true }).first().click();
    };
    for (const name of ['OK', 'Close the tour', ...parts]) await press(name);
    if (parts.length) await window.getByRole('treeitem', { name: 'Drivetrain' }).click();
    const move = window.getByRole('option', { name: /^drive, forward, for/ });
    await dragUnder(page, move, window.getByRole('figure', { name: /when started/ }));
    // The way that the robot on its card has gone.
    const way = page.locator('.demo_card polyline');
    const before = await way.getAttribute('points');
    for (const each of start) await press(...each);
    await patient(way).not.toHaveAttribute('points', `${before}`);
  });

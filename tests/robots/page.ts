/** For browser tests: gives a page a robot that its Connect button finds. */
import type { Page } from '@playwright/test';
import { bundleOnce } from '../bundle';
import type { DemoRobotOptions } from './bluetooth';

/** Call this before `page.goto`. In the page, `window.demoRobot` pokes the robot and has what it received in `log`. */
export async function giveRobot(page: Page, options: DemoRobotOptions = {}): Promise<void> {
  const script = await bundleOnce(new URL('./inPage.ts', import.meta.url));
  await page.addInitScript({ content: `window.demoRobotOptions = ${JSON.stringify(options)};\n${script}` });
}

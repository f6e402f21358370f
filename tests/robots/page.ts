/** For browser tests: gives a page a robot that its Connect button finds. */
import { fileURLToPath } from 'node:url';
import type { Page } from '@playwright/test';
import { build } from 'vite';
import type { DemoRobotOptions } from './bluetooth';

async function bundle(): Promise<string> {
  const built = await build({
    configFile: false,
    logLevel: 'error',
    build: {
      write: false,
      minify: false,
      lib: {
        entry: fileURLToPath(new URL('./inPage.ts', import.meta.url)),
        formats: ['iife'],
        name: 'demoRobotScript',
      },
    },
  });
  const [output] = Array.isArray(built) ? built : [built];
  if (!output || !('output' in output)) throw new Error('the robot could not be bundled');
  return output.output[0].code;
}

let script: Promise<string> | undefined;

/** Call this before `page.goto`. In the page, `window.demoRobot` pokes the robot and has what it received in `log`. */
export async function giveRobot(page: Page, options: DemoRobotOptions = {}): Promise<void> {
  script ??= bundle();
  await page.addInitScript({
    content: `window.demoRobotOptions = ${JSON.stringify(options)};\n${await script}`,
  });
}

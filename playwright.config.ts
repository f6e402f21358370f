import { existsSync } from 'node:fs';
import { defineConfig } from '@playwright/test';
import { lightBrowser } from './tests/browser';
import { oldChromium } from './tools/prepare.mjs';

const port = Number(process.env.TEST_PORT) || 5199;

/** Browser tests walk the built page as a person would, with the demo robot's stand-in put in by each test. */
export default defineConfig({
  testDir: './tests',
  testMatch: '**/*.spec.ts',
  // Runs on different ports do not clear away each other's files.
  outputDir: `./test-results/${port}`,
  preserveOutput: 'failures-only',
  // The machine may be slow or busy; a fault still fails there, only later.
  timeout: 120_000,
  expect: { timeout: 20_000 },
  fullyParallel: true,
  // A page keeps about two cores busy, and more of them only make each other late.
  workers: '50%',
  // Both end with what has failed and why, which is all that is kept of a long output.
  reporter: [['./tests/openDialogs.ts'], [process.env.CI ? 'dot' : 'list']],
  // So many have one cause. Where no page starts, the others would go on failing for the better part of an hour.
  maxFailures: 12,
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 1366, height: 768 },
    launchOptions: lightBrowser,
  },
  // What goes wrong in old browsers only is marked so, and also tested there.
  projects: [
    {},
    { name: 'Firefox 115', grep: /@Firefox115/ },
    ...(existsSync(oldChromium)
      ? [
          {
            name: 'Chrome 109',
            grep: /@Chrome109/,
            use: { launchOptions: { ...lightBrowser, executablePath: oldChromium } },
          },
        ]
      : []),
  ],
  webServer: {
    command: `node tools/preview.mjs ${port}`,
    port,
    reuseExistingServer: false,
    timeout: 120_000,
  },
});

import { defineConfig } from '@playwright/test';

const port = Number(process.env.TEST_PORT) || 5199;

/** Browser tests walk the built page as a person would, with the demo robot's stand-in put in by each test. */
export default defineConfig({
  testDir: './tests',
  testMatch: '**/*.spec.ts',
  // Runs on different ports do not clear away each other's files.
  outputDir: `./test-results/${port}`,
  preserveOutput: 'failures-only',
  timeout: 45_000,
  expect: { timeout: 10_000 },
  fullyParallel: true,
  workers: process.env.CI ? 4 : 3,
  retries: 0,
  reporter: process.env.CI ? 'line' : 'list',
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 1366, height: 768 },
    launchOptions: {
      executablePath: process.env.CHROMIUM_PATH || '/usr/bin/chromium',
      args: [
        '--disable-quic',
        '--no-first-run',
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
      ],
    },
  },
  webServer: {
    command: `node tools/preview.mjs ${port}`,
    port,
    reuseExistingServer: false,
    timeout: 120_000,
  },
});

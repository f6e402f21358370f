import { defineConfig } from '@playwright/test';

const port = Number(process.env.TEST_PORT) || 5199;

/** This list takes the place of Playwright's own, and so repeats what matters of it. */
const unwantedFeatures = [
  // Pages of the browser itself, which it would load unseen for every test: two seconds of work each time.
  'WebUIOmniboxPopup',
  'WebUIOmniboxAimPopup',
  'PreloadTopChromeWebUI',
  'SpareRendererForSitePerProcess',
  // From Playwright's list.
  'AvoidUnnecessaryBeforeUnloadCheckSync',
  'DestroyProfileOnBrowserClose',
  'PaintHolding',
  'HttpsUpgrades',
  'AimEnabled',
  'LensOverlay',
  'MediaRouter',
  'NetworkTimeServiceQuerying',
  'OptimizationHints',
];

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
  workers: process.env.CI ? 4 : 3,
  reporter: process.env.CI ? 'line' : 'list',
  use: {
    baseURL: `http://localhost:${port}`,
    viewport: { width: 1366, height: 768 },
    launchOptions: {
      executablePath: process.env.CHROMIUM_PATH || '/usr/bin/chromium',
      args: [
        // As computers with a touch screen have it: a swipe turns back to the page before.
        '--overscroll-history-navigation=1',
        // An address without https, as schools have it.
        '--host-resolver-rules=MAP school.lan localhost',
        '--disable-quic',
        '--no-first-run',
        '--disable-background-networking',
        '--disable-component-update',
        '--disable-sync',
        `--disable-features=${unwantedFeatures.join()}`,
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

/** The Chromium that browser tests open, and how. */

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

/** A test's page lives for seconds: what the browser spends on making its code fast, or on reading it a second time, never pays off. */
const scriptOptions = ['--no-maglev', '--no-turbofan', '--liftoff-only', '--no-enable-lazy-source-positions'];

const chromium = process.env.CHROMIUM_PATH || '/usr/bin/chromium';

/** Without a window of its own it takes a third less of the processor. */
export const lightBrowser = {
  executablePath: process.env.LIGHT_CHROMIUM_PATH || chromium,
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
    `--js-flags=${scriptOptions.join()}`,
  ],
};

/** For what the light one does not do: turn a page back for a swipe, refuse storage to a frame, and show every camera. */
export const wholeBrowser = { ...lightBrowser, executablePath: chromium };

/** Finds what the browser tests open, or installs it. `npm test` goes on beside this. */
import { ensureChromium, ensureOthers, tryLightChromium } from './prepare.mjs';

tryLightChromium();
ensureChromium();
ensureOthers();

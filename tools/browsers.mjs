/** Finds what the browser tests open, or installs it. `npm test` goes on beside this. */
import { ensureChromium, ensureLightChromium, ensureOthers } from './prepare.mjs';

ensureLightChromium();
ensureChromium();
ensureOthers();

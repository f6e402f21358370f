import { currentLine } from '../../lines';
import { currentBrowser, WebBrowsers } from '../../platformInfo';
import { targetIsDibbitOrPello, targetIsMiboOrKelda } from '../../targetPlatform';

/** Lines that download first and then run say "Run"; where one press does all, it is "Start". */
export const playLabel =
  currentLine.virtualOnly ||
  targetIsDibbitOrPello ||
  (targetIsMiboOrKelda && currentBrowser !== WebBrowsers.None)
    ? 'Start'
    : 'Run';

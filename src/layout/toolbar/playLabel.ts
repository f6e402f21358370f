import { currentBrowser, WebBrowsers } from '../../platformInfo';
import { targetIsDibbitOrPello, targetIsMiboOrKelda, targetIsPlaygrounds } from '../../targetPlatform';

/** Lines that download first and then run say "Run"; where one press does all, it is "Start". */
export const playLabel =
  targetIsPlaygrounds || targetIsDibbitOrPello || (targetIsMiboOrKelda && currentBrowser !== WebBrowsers.None)
    ? 'Start'
    : 'Run';

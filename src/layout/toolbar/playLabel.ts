import { currentLine } from '../../lines';
import { currentBrowser, WebBrowsers } from '../../platformInfo';

/** Lines that download first and then run say "Run"; where one press does all, it is "Start". */
export const playLabel =
  !currentLine.keepsPrograms || (currentLine.playgrounds && currentBrowser !== WebBrowsers.None)
    ? 'Start'
    : 'Run';

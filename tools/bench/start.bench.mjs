/** How soon each line's start page can be used, against a bare page with the block library. */
import { buildLines, lines } from '../lines.mjs';
import { root } from '../prepare.mjs';
import { bareFolder, programBlock, serveBareLibrary } from './editors.mjs';
import { executablePath, reportRatio } from './kit.mjs';
import { startTimes } from './startTimes.mjs';

const blocks = ['.blocklyFlyout .blocklyDraggable', programBlock];

await buildLines(lines);
await serveBareLibrary();
const times = await startTimes(
  executablePath,
  [
    { folder: bareFolder, file: 'bare.html', wanted: blocks },
    ...lines.map((line) => ({
      folder: `${root}dist/${line}`,
      file: 'index.html',
      wanted: [...blocks, '#toolbar_play_button'],
    })),
  ],
  11,
);
const [bare, ...ours] = times;
for (const [index, line] of lines.entries())
  reportRatio(
    `${line}: start page with its blocks and the Start button usable, against a bare page with the block library`,
    1.5,
    ours[index],
    bare,
  );

/** How soon each line's start page can be used, against a bare page with the block library, and how soon it answers. */
import { buildLines, lines } from '../lines.mjs';
import { root } from '../prepare.mjs';
import { bareFolder, programBlock, serveBareLibrary } from './editors.mjs';
import { executablePath, median, report, reportRatio } from './kit.mjs';
import { startTimes } from './startTimes.mjs';

const blocks = ['.blocklyFlyout .blocklyDraggable', programBlock];
const usable = [...blocks, '#toolbar_play_button'];
/** The menus, the robot's button or the playground's, and the console's strip. */
const whole = [...usable, '#file_menu', ':is(#robot_panel, .playground_buttons)', '.console_dock button'];
const pageOf = (line) => ({ folder: `${root}dist/${line}`, file: 'index.html' });

await buildLines(lines);
await serveBareLibrary();
const [bare, ...ours] = await startTimes(
  executablePath,
  [
    { folder: bareFolder, file: 'bare.html', wanted: blocks },
    ...lines.flatMap((line) => [usable, whole].map((wanted) => ({ ...pageOf(line), wanted }))),
  ],
  11,
);
for (const [index, line] of lines.entries()) {
  const against = 'against a bare page with the block library';
  reportRatio(`${line}: blocks and the Start button usable, ${against}`, 1.5, ours[2 * index], bare);
  reportRatio(`${line}: the whole window usable, ${against}`, 2, ours[2 * index + 1], bare);
}

/** Each answer shows what was asked for, not only its place. */
const presses = {
  Help: { press: '.side_help', isAnswered: () => document.querySelector('.help_hint') },
  Monitor: {
    line: 'dibbit',
    press: '.side_monitor',
    isAnswered: () => document.querySelector('#monitor_add'),
  },
  Devices: { press: '.side_devices', isAnswered: () => document.querySelector('.rc_card') },
  Examples: {
    press: ['#file_menu', '[data-key=file_examples]'],
    isAnswered: () => document.querySelector('.scene_tile'),
  },
  'New text project': {
    press: ['#file_menu', '[data-key=file_new_text]'],
    isAnswered: () => document.querySelector('[data-view=newProject] button'),
  },
};
const answers = await startTimes(
  executablePath,
  Object.values(presses).map(({ line = 'kelda', ...each }) => ({ ...pageOf(line), wanted: whole, ...each })),
  7,
);
for (const [index, name] of Object.keys(presses).entries())
  report(`from the first press on ${name} to its answer`, median(answers[index]), 100, 'ms', {
    digits: 0,
  });

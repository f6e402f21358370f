/*
 * Checks which sound lists can be saved and how the rows grow, then follows a sound request from
 * the robot's text to its event.
 */
import { expect, it } from 'vitest';
import { PRINTCONSOLECONTROLLER } from '../../../controls/console';
import { GlobalEventSystem } from '../../../GlobalEventSystem';
import { RobotTextReader } from '../../console/robotText';
import { editRow, rowsOf, soundsToSave } from './soundList';

const sound = (name: string, url = 'a.wav') => ({ name, url });

// The last column holds the names that are saved, or undefined where saving is refused.
it.each([
  ['nothing', [], ['game over']],
  ['names that differ in case', [sound('a'), sound('A')], ['a', 'A']],
  ['one name twice', [sound('a'), sound('a')], undefined],
  ['a name without an address', [sound('a', '')], undefined],
  ['a cleared row in the middle', [sound('a'), sound('', ''), sound('b')], undefined],
])('saving %s', (_, sounds, names) => {
  // rowsOf adds the empty new row, which saving drops again. In the first case nothing is left
  // then, and the default sound takes its place.
  expect(soundsToSave(rowsOf(sounds))?.map(({ name }) => name)).toEqual(names);
});

it('typing into the new row brings another', () => {
  const rows = editRow(rowsOf([sound('a')]), 1, { name: 'b' });
  expect(rows).toEqual([sound('a'), sound('b', ''), sound('', '')]);
  // Row 1 is no longer the last one, so this edit adds none.
  expect(editRow(rows, 1, { url: 'b.wav' })).toHaveLength(3);
});

it("a program's request for a sound is heard, however it is cut, and not shown", () => {
  const asked: string[] = [];
  GlobalEventSystem.on('HWInterface.SoundRequested', (name) => asked.push(name));
  const reader = new RobotTextReader();
  // One letter per call, so the command arrives in as many pieces as possible.
  for (const letter of 'one PelmoraPlaySound:game over\r\ntwo\r\n') reader.receive(letter);
  expect([asked, PRINTCONSOLECONTROLLER.consoleToString()]).toEqual([['game over'], 'one two\n']);
});

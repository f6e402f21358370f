/*
 * Plays the typing of correct programs, one more character at a time, and expects unknownDevices
 * to report nothing at any point. Two programs are written out here to gather unusual ways of
 * naming things, and two are read from disk. Each is split into a header, which declares the
 * devices, and the text that grows below it.
 */
import { readFileSync } from 'node:fs';
import { keldaApi } from '@pelmora/robot-api/kelda';
import { expect, test } from 'vitest';
import { findRegion } from '../../FileSys/ProjectData/generatedRegion';
import type { TextLanguage } from '../../lines/types';
import { IntellisenseDB } from './IntellisenseDB';
import { unknownDevices } from './unknownDevices';

/** All of it is right: each name that is called has its meaning, in one of the ways in which people give it one. */
const own = {
  python: `"""
    motor_4.stop()
"""
from mine import (hand,
                  foot, leg, toe)
import math, \\
    tools as kit, things, words
things.stop()
@brain.screen.pressed
def go(far, fast,
       slow, each=None, *more) -> None:
    """Drives "far (".""" ; each.stop()
    global this, that, other
    fast.stop(); slow.stop()
    that.stop()
(left, right, up) = (arm, arm, arm)
[one, (two, three), *four] = left, (right, up)
right.stop(); two.stop()
first = second = \\
    arm
speeds = {
    "slow": [10, left],  # (
    "fast": 30,
}
if (left.is_done() and
    right.is_done()):
    foot.stop()
for index, (name, wheel, größe) in enumerate([("a", left, 1),
                                       ("b", right, 2)]):
    wheel.stop(); größe.stop()
halt = lambda a, b, c: b.stop()
with kit.open(f"{left} {{(", 'it"s') as page, \\
     page as sheet:
    sheet.stop()
if (now := arm): now.stop()
`,
  cpp: `#define CLAW \\
  Arm
/* Motor4.stop();
*/
const int speeds[] = {
  10, 1'000,
};
void go(motor& one,
        motor& two, motor* three, int far = 3)
{
  one.stop(); two.stop(); // "
  CLAW.stop();
}
motor Lift =
  motor(PORT3), Wheel(PORT4), Hand = Lift;
std::vector<motor> all{Lift,
  Wheel};
int main() {
  Hand.stop();
  auto halt = [&](motor& each) { each.stop(); };
  for (auto& [name, part, rest] : parts)
    part.stop();
  Brain.Screen.pressed([]() {
    Wheel.stop();
  });
  char* text = R"((Motor4.stop();
)";
}
`,
};

/**
 * These declare what the texts above take for granted, such as arm and brain. motor_4 and Motor4
 * are left out on purpose: they stand only in remarks and strings, where a call must not count.
 */
const headers = {
  python: 'brain=Brain()\narm = Motor(Ports.PORT1)',
  cpp: 'brain Brain;\nmotor Arm = motor(PORT1);',
};

function realProgram(name: string, language: TextLanguage): [TextLanguage, header: string, text: string] {
  const lines = readFileSync(`tests/programs/${name}`, 'utf8').split('\n');
  const end = (findRegion(lines, language)?.end ?? 0) + 1;
  return [language, lines.slice(0, end).join('\n'), lines.slice(end).join('\n')];
}

test.each([
  ['python', headers.python, own.python],
  ['cpp', headers.cpp, own.cpp],
  realProgram('kelda-follow.py', 'python'),
  realProgram('kelda-match.py', 'python'),
] as const)('nothing is marked in right lines of %s while somebody types them', (language, header, text) => {
  const db = new IntellisenseDB(language, () => keldaApi);
  // A set, since one wrong mark would otherwise come back for nearly every longer text.
  const marked = new Set<string>();
  // Also where a bracket or a text above them was left open: word by word, since half a word means the same there.
  for (const above of ['', 'print(\n', 'x = [1, (\n', 'print("a\n'])
    for (let length = 1; length <= text.length; length++) {
      // Looks at the last typed character and the next one. Of "arm", the steps after "a" and "ar"
      // are skipped and the one after "arm" runs. At the full length there is no next character,
      // so the whole text is checked too.
      if (above && /^\w\w/.test(text.slice(length - 1, length + 1))) continue;
      const lines = (above + text.slice(0, length)).split('\n');
      // The line counts from 1 and leaves out the header, but includes the lines of `above`.
      for (const { name, line } of unknownDevices(lines, header, db))
        marked.add(`${name}: ${lines[line - 1]}`);
    }
  // Comparing the list, not its size, makes a failure show each name with its line.
  expect([...marked]).toEqual([]);
});

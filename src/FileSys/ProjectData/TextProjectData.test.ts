import { expect, test } from 'vitest';
import { type TextEditorFiles, textEditorPort } from '../../controls/textEditor';
import { TextProjectData } from './TextProjectData';

const open = (textContent: string, textLanguage: 'python' | 'cpp' = 'python') =>
  new TextProjectData({ mode: 'Text', textContent, textLanguage }, () => {});
const sourceOf = (project: TextProjectData): string => JSON.parse(project.toText()).textContent;

const start = '#region Pelmora Generated Robot Configuration';
const end = '#endregion Pelmora Generated Robot Configuration';

const declarations = 'motor_1 = Motor(1)\nbumper_a = Bumper(2)';
textEditorPort.connect({ getGeneratedCode: (_) => `${declarations}\n` } as TextEditorFiles);

test.each([
  [
    'the region is replaced, the rest stays',
    `a\n${start} (do not edit)\nmotor_1 = Motor(9)\n${end}\nb`,
    `a\n${start}\n${declarations}\n${end}\nb`,
  ],
  [
    'a source without a region gets one below its imports',
    'import math\nmine()',
    `import math\n${start}\n${declarations}\n${end}\nmine()`,
  ],
  [
    'markers in the wrong order never cut what is between',
    `${end}\nmine()\n${start}`,
    `${start}\n${declarations}\n${end}\n${end}\nmine()\n${start}`,
  ],
  [
    'an indented marker is none',
    `  ${start}\nmine()\n${end}`,
    `${start}\n${declarations}\n${end}\n  ${start}\nmine()\n${end}`,
  ],
  [
    'a start marker alone encloses nothing',
    `${start}\nmine()`,
    `${start}\n${declarations}\n${end}\n${start}\nmine()`,
  ],
  ['an end marker alone neither', `mine()\n${end}`, `${start}\n${declarations}\n${end}\nmine()\n${end}`],
  [
    'a stray start marker above the region keeps what follows it',
    `${start}\nmine()\n${start}\nmotor_1 = Motor(9)\n${end}`,
    `${start}\nmine()\n${start}\n${declarations}\n${end}`,
  ],
  [
    'an import of several lines is not split',
    'from math import (\n  sin,\n)\nimport a, \\\n  b\nmine()\nimport late',
    `from math import (\n  sin,\n)\nimport a, \\\n  b\n${start}\n${declarations}\n${end}\nmine()\nimport late`,
  ],
])('%s', (_, before, after) => {
  const project = open(before);
  project.updateGeneratedCode();
  expect(sourceOf(project)).toBe(after);
  project.updateGeneratedCode();
  expect(sourceOf(project)).toBe(after);
});

test.each([
  ['python', 'x\ncomp = Competition(a, b)', true],
  ['python', 'comp=Competition()', true],
  ['python', '  comp = Competition()', false],
  ['python', 'comp = Competition ()', false],
  ['cpp', 'int a;\ncompetition Competition;', true],
  ['cpp', '  competition Competition;', false],
] as const)('a competition template in %s: %j is %s', (language, code, isFound) => {
  expect(open('', language).isCompetitionCodeFound(code)).toBe(isFound);
});

/** The program of a text project, in the code editor's own model: edits, Undo, Redo, and what the robot says in it. */
import { Range } from 'monaco-editor/editor/common/core/range';
import { TextModel } from 'monaco-editor/editor/common/model/textModel';
import { LanguageService } from 'monaco-editor/editor/common/services/languageService';
import { UndoRedoService } from 'monaco-editor/platform/undoRedo/common/undoRedoService';
import { expect, test, vi } from 'vitest';
import { markersOf, sourceOfFile } from '../FileSys/ProjectData/generatedRegion';
import type { TextLanguage } from '../lines/types';
import { keepRegion } from './keepRegion';
import { FileType } from './languages/identifiers';
import { File } from './models/File';

vi.mock('./languages', () => ({ languageOf: () => 'plaintext' }));
// File gets real text models here, with just the services that their constructor is handed, so
// that edits, Undo and Redo run through the editor's own history. The language and the address
// that File passes to createModel are ignored.
vi.mock('./codeEditor', () => {
  const undoRedo = new UndoRedoService({}, {});
  const languageService = new LanguageService();
  const configurations = { onDidChange: () => ({ dispose() {} }) };
  const services = {
    // A part gets its own arguments first and these four after them. The object can name itself
    // here because the function runs only once `services` is assigned.
    createInstance: (Part: new (...given: unknown[]) => unknown, ...given: unknown[]) =>
      new Part(...given, languageService, configurations, services, { supportsLanguage: () => false }),
  };
  const createModel = (text: string) =>
    new TextModel(
      text,
      'plaintext',
      TextModel.DEFAULT_CREATION_OPTIONS,
      null,
      undoRedo,
      languageService,
      configurations,
      services,
    );
  return { editor: { createModel, EndOfLinePreference: { LF: 1 } }, Range, Uri: { parse: () => null } };
});

/** Small, and the same on every machine. */
function dice(seed: number): (sides: number) => number {
  // A state of 0 would stay 0 for ever, hence the 1 that is added. The products stay below 2 ** 53
  // and are exact. Seed 0 makes the first state 48271, so a first roll(10) gives 1.
  let state = seed + 1;
  return (sides) => {
    state = (state * 48271) % 2147483647;
    return state % sides;
  };
}

/**
 * `open` begins with the first text. C++ has only two, so a roll of 2 finds none and falls back to
 * '', which is a robot without lines, like the third Python text.
 */
const robots = {
  python: [
    'import math\nbrain=Brain()\n',
    'import math\nbrain=Brain()\nclaw = Motor(1)\n\ndef seed():\n    pass\n',
    '',
  ],
  cpp: [
    '#include "orvane.h"\nbrain Brain;',
    '#include "orvane.h"\n\nbrain Brain;\nmotor Claw = motor(PORT1);\nvoid seed() {\n  Claw.stop();\n}',
  ],
};

function open(language: TextLanguage, source: string) {
  const file = new File('main', FileType.Python);
  const { buffer } = file;
  let [header = ''] = robots[language];
  // The header is read through a function, so setRobot must replace the variable before it calls
  // write.
  const write = keepRegion(file, language, () => header);
  const { start, end } = markersOf(language);
  const load = (text: string) => {
    file.data = sourceOfFile(text, header, language);
    file.updateBuffer();
  };
  load(source);
  return {
    start,
    end,
    file,
    load,
    setRobot(text: string) {
      header = text;
      write();
    },
    // The offsets of all edits count in the text as it was before, since every range is worked out
    // before the first one is applied.
    edit(edits: Edits) {
      buffer.pushEditOperations(
        null,
        edits.map(([from, to, text]) => ({
          range: Range.fromPositions(buffer.getPositionAt(from), buffer.getPositionAt(to)),
          text,
        })),
        () => null,
      );
      // Closes the step, so that one call is one Undo. If two calls ran together, the walk's count
      // of steps would no longer fit the history.
      buffer.pushStackElement();
    },
    /** What is not the robot's. Fails unless that is there once, and as it is now. */
    own(): string {
      const text = file.getValue();
      const region = [start, ...(header ? [header.trimEnd()] : []), end, ''].join('\n');
      // The added line breaks let the region match on the first line and also at the very end.
      // Exactly two parts mean that it is there once. The "|" keeps its place: the region followed
      // by "mine()" gives "|mine()" and a line break.
      const parts = `\n${text}\n`.split(`\n${region}`);
      expect(parts, text).toHaveLength(2);
      // A start marker outside the whole region would be a torn or doubled copy, which the split
      // alone does not notice.
      expect(parts.join('').includes(start), text).toBe(false);
      return parts.join('|');
    },
  };
}

type Walk = ReturnType<typeof open> & { roll: ReturnType<typeof dice>; word: string };
type Edits = [from: number, to: number, text: string][];

const beforeEachLine = ({ buffer }: File, text: string): Edits =>
  buffer.getLinesContent().map((_, line) => {
    const start = buffer.getOffsetAt({ lineNumber: line + 1, column: 1 });
    return [start, start, text];
  });

/** What people do to a text, each the more often the more often it stands here. */
const habits: ((walk: Walk) => Edits)[] = [
  ...Array.from({ length: 5 }, () => ({ file, roll, word }: Walk): Edits => {
    // The 1 makes the very end of the text a possible place, too.
    const place = roll(file.buffer.getValueLength() + 1);
    return [[place, place, [word, `${word}\n`, `\n${word}`, '\n'][roll(4)] ?? '']];
  }),
  ({ file, roll, word }) => {
    const [from = 0, to = 0] = [0, 0]
      .map(() => roll(file.buffer.getValueLength() + 1))
      .toSorted((one, other) => one - other);
    return [[from, to, ['', word][roll(2)] ?? '']];
  },
  // A comment sign or blanks before each line, as for a program that was chosen whole, and the blanks taken out again.
  ({ file, roll }) => beforeEachLine(file, ['# ', '    '][roll(2)] ?? ''),
  ({ file: { buffer } }) =>
    buffer.getLinesContent().flatMap((text, line): Edits => {
      const start = buffer.getOffsetAt({ lineNumber: line + 1, column: 1 });
      // Takes two blanks at a time, so a line that was indented by four needs two such edits.
      return text.startsWith('  ') ? [[start, start + 2, '']] : [];
    }),
  // A word that is dragged, and one that is replaced everywhere.
  ({ file, roll }) => {
    // Sorted, so that the word is dragged forwards and its old range never overlaps the new place;
    // the model refuses edits that overlap.
    const [from = 0, to = 0, place = 0] = Array.from({ length: 3 }, () =>
      roll(file.buffer.getValueLength() + 1),
    ).toSorted((one, other) => one - other);
    const dragged = file.buffer.getValue().slice(from, to);
    return dragged.includes('\n')
      ? []
      : [
          [from, to, ''],
          [place, place, dragged],
        ];
  },
  ({ file, word }) =>
    [...file.buffer.getValue().matchAll(/mine|brain/g)].map(({ index, 0: found }) => [
      index,
      index + found.length,
      word,
    ]),
  ({ file, roll, word, start, end }) => [
    [
      0,
      file.buffer.getValueLength(),
      ['', `${word}()\n`, `${start}\nbrain=Brain()\n${end}\n${word}()`][roll(3)] ?? '',
    ],
  ],
];

test.each(Array.from({ length: 100 }, (_, seed) => seed))(
  'walk %i: the robot has its lines once, Undo and Redo bring back the others',
  (seed) => {
    const roll = dice(seed);
    const language = seed % 3 === 0 ? 'cpp' : 'python';
    const { start, end } = markersOf(language);
    const files = ['mine()\n', 'import a\nmine()', `# me\n${start}\n${end}\nmine()`, `${start}\n${end}`];
    const program = open(language, files[roll(files.length)] ?? '');
    const { buffer } = program.file;
    // The user's text after each step, with `at` as the index of the one that is showing. It
    // mirrors the undo stack: Undo moves `at` down, Redo up, and a change of robot leaves both
    // alone.
    let texts = [program.own()];
    let at = 0;
    for (let count = 0; count < 60; count++) {
      const before = program.own();
      // Of ten rolls, 0 and 1 change the robot, 2 undoes, 3 does again, and 4 to 9 edit.
      const action = roll(10);
      if (action < 2) {
        program.setRobot(robots[language][roll(3)] ?? '');
        expect(program.own()).toBe(before);
      } else if (action < 4) {
        const [can, go, step] =
          action === 2 ? (['canUndo', 'undo', -1] as const) : (['canRedo', 'redo', 1] as const);
        // Takes up to seven steps and ends early when the history does. The region must be whole
        // after each of them, even if the robot has changed since the step was made.
        for (let left = roll(8); left > 0 && buffer[can](); left--) {
          void buffer[go]();
          at += step;
          expect(program.own()).toBe(texts[at]);
        }
      } else {
        // The count makes the word a new one in each round, so that it can be found and taken out
        // again below. Half of the words are 200 signs longer, which moves everything behind them
        // far.
        const word = `w${count}${'-'.repeat(roll(2) * 200)}`;
        const edits = habits[roll(habits.length)]?.({ ...program, roll, word }) ?? [];
        const version = buffer.getAlternativeVersionId();
        program.edit(edits);
        // The robot's lines alone are no step.
        if (buffer.getAlternativeVersionId() === version) {
          // An unchanged version means that no step was recorded, so the user's text must be
          // unchanged as well, and neither `texts` nor `at` may move on.
          expect(program.own()).toBe(before);
          continue;
        }
        const joined = (text: string) => text.replace(word, '').replaceAll('\n', '');
        // A pure insertion may add nothing but its word and line breaks. Line breaks are left out
        // of the comparison, but the "|" is not, so the region must also keep its place among the
        // user's signs.
        if (edits.length === 1 && edits[0]?.[0] === edits[0]?.[1])
          expect(joined(program.own())).toBe(joined(before));
        // A new edit ends what could be done again. With `at` 1 and four texts, the first two stay
        // and the new one becomes number 2.
        texts = [...texts.slice(0, ++at), program.own()];
      }
    }
    // However often the robot has changed on the way, undoing everything has to end at the text
    // that was opened.
    while (buffer.canUndo()) void buffer.undo();
    expect(program.own()).toBe(texts[0]);
    const text = program.file.getValue();
    // A text that already holds the region is opened without getting a second one or any other
    // change.
    program.load(text);
    expect(program.file.getValue()).toBe(text);
  },
);

// Each row has what stands before the cursor, what is put in there, what the program must then
// contain, and the language if it is not Python.
test.each([
  // Pasted from a page or a PDF.
  ['', 'if\u00a0True:\n\tif False:\n\t\tstop()\t', 'if True:\n    if False:\n        stop()\t'],
  ['', '\ufeffx\u200b = 3\u00ad0\u2060', 'x = 30'],
  ['', 'x\u200d = 3\ufe0f', 'x = 3'],
  ['', 'a = 1\u2028b = 2\u0085c =\u20093', 'a = 1\nb = 2\nc = 3'],
  ['', 'if side == "left\u200e\u200b\u202c\u200c":', 'if side == "left":'],
  ['', 'print(“it’s”, ‘5’ – 1)  # “so” – yes', 'print("it’s", \'5\' - 1)  # “so” – yes'],
  ['', 'print(‘don’t’, f‘{x}’)', "print('don’t', f'{x}')"],
  ['', 'print("it’s", ‘!’)', 'print("it’s", \'!\')'],
  [
    '',
    'def f():\n    “””Drives to the “end”.”””\n    g(“a”)\n“””\nIt’s all\n“””\ng(‘b’)',
    'def f():\n    """Drives to the “end”."""\n    g("a")\n"""\nIt’s all\n"""\ng(\'b\')',
  ],
  ['', '‘’’It’s ‘so’\n’’’\ng(‘a’)', "'''It’s ‘so’\n'''\ng('a')"],
  ['', 'if not a: return “b”', 'if not a: return "b"'],
  ['', 'return “a” if b and c else ”d “ # – so it is', 'return "a" if b and c else "d " # – so it is'],
  [
    '',
    '#define A “it’s”\n#include “b.h” // by my “friend”',
    '#define A "it’s"\n#include "b.h" // by my “friend”',
    'cpp',
  ],
  // Words for people, also before somebody has put the marks of a text or a remark around them.
  ['', 'I don’t know – it’s “late”', 'I don’t know – it’s “late”'],
  ['print("', 'Roses are red –\nand it’s so – isn’t it?")', 'Roses are red –\nand it’s so – isn’t it?")'],
  ['# ', 'Wo er ist – hier\n花间一壶酒——独酌', 'Wo er ist – hier\n花间一壶酒——独酌'],
  ['', 'while not pressed and x > –5:', 'while not pressed and x > -5:'],
  // A Chinese keyboard types a wide blank.
  ['x =', '\u3000', 'x = '],
  ['for i in', '\u3000', 'for i in '],
  ['print("你好', '\u3000', 'print("你好\u3000'],
  // They make a letter or a picture another one.
  ['print("می', '\u200c', 'print("می\u200c'],
  [
    '"""\n',
    '❤\ufe0f👩\u200d🚀1\ufe0f\u20e3🏴\u{e0067}\u{e007f}',
    '\n❤\ufe0f👩\u200d🚀1\ufe0f\u20e3🏴\u{e0067}\u{e007f}',
  ],
  ['"""me""" + x', '\ufe0f', '"""me""" + x\n'],
  ['# می', '\u200cروم\nx\u200c = 2', '# می\u200cروم\nx = 2'],
] as [string, string, string, TextLanguage?][])(
  'signs that look like a blank or like nothing do not come into a program: %j%j',
  (before, text, now, language = 'python') => {
    const program = open(language, `mine()\n${before}\n`);
    // In front of the last line break, and so directly behind `before`.
    const end = program.file.buffer.getValueLength() - 1;
    program.edit([[end, end, text]]);
    expect(program.own()).toContain(now);
  },
);

test('a search passes over the lines of the robot', () => {
  const { buffer } = open('python', 'import brain\n\nmine(brain)\n').file;
  const own = buffer.findMatches('brain', false, false, true, null, false);
  const lines = own.map(({ range }) => buffer.getLineContent(range.startLineNumber));
  expect(lines).toEqual(['import brain', 'mine(brain)']);
  // The search starts below the import, where the robot's own "brain" would be the next hit. It
  // has to go on to the user's call.
  const next = buffer.findNextMatch('brain', { lineNumber: 2, column: 1 }, false, true, null, false);
  expect(next?.range).toEqual(own[1]?.range);
  // Only the robot's lines hold this word, so the search must end with nothing instead of going
  // round for ever.
  expect(buffer.findNextMatch('Brain()', { lineNumber: 1, column: 1 }, false, true, null, false)).toBeNull();
});

test('a search with hundreds of hits looks for the lines of the robot once', () => {
  const { buffer } = open('python', 'mine()\n'.repeat(900)).file;
  // Watched only from here on, so that the reads while opening do not count. One read for each hit
  // would make 900.
  const read = vi.spyOn(buffer, 'getLinesContent');
  expect(buffer.findMatches('m', false, false, true, null, false)).toHaveLength(900);
  expect(read).toHaveBeenCalledTimes(1);
});

test('an #include that somebody writes stays when it is pasted or opened, though the robot has it, too', () => {
  const own = '#include "orvane.h"\n\nint main() {}\n';
  const program = open('cpp', 'old();\n');
  // Replaces everything, the region included. The pasted "brain Brain;" is the robot's and goes,
  // while the #include stays beside the robot's own.
  program.edit([[0, program.file.buffer.getValueLength(), `${own}brain Brain;\n`]]);
  expect(program.own()).toBe(`|${own}`);
  program.load(program.file.getValue());
  expect(program.own()).toBe(`|${own}`);
});

test('an indent of the whole text is undone after a device has gone, however long its lines were', () => {
  for (let length = 1; length < 100; length++) {
    const program = open('python', 'import a\n\nmine()\n');
    // The second line is the device that goes away before Undo. Its length decides how far the
    // text has shrunk since the indent was recorded, and the loop tries names of 1 to 99 letters.
    program.setRobot(`brain=Brain()\n${'m'.repeat(length)} = Motor(1)`);
    const before = program.own();
    const { buffer } = program.file;
    program.edit(beforeEachLine(program.file, '    '));
    program.setRobot('brain=Brain()');
    void buffer.undo();
    expect(program.own()).toBe(before);
  }
});

test('an edit that only the robot has lines for is no step to undo', () => {
  const program = open('python', 'mine()\n');
  // The user's text has no such word, so this place is in the robot's lines. It serves for both
  // edits because the first one is put right at once.
  const place = program.file.getValue().indexOf('brain');
  program.edit([[place, place + 5, '']]);
  program.edit([[place, place, ' ']]);
  expect(program.file.buffer.canUndo()).toBe(false);
});

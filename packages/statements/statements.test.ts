/*
 * Checks where statements begin, and whether code can follow a text. Each marked program is its
 * own expected result: the marks are taken out, statementsIn reads the bare lines, and a mark goes
 * back in at the first token of each statement found. Ends are not compared directly; they show
 * only through where the next statement begins.
 */
import { expect, test } from 'vitest';
import { endsInCode, statementsIn, type TextLanguage } from '.';

/** A "¦" stands where a statement begins. */
const programs: [of: string, language: TextLanguage, text: string][] = [
  ['lines', 'python', '¦a = 1\n\n  ¦b()  # c(\n# d\n¦e()'],
  ['brackets', 'python', '¦a = Motor(\nPorts.PORT1)\n¦def f(b,\n      c):\n    ¦b()'],
  ['lists, with remarks and gaps', 'python', '¦a = {\n  "b": [1,  # (\n\n  2],\n# }\n}\n¦c()'],
  ['a condition', 'python', '¦if (a and\n    b):\n    ¦c()\n¦else:\n    ¦d()'],
  ['what is chained', 'python', '¦a = (b\n     .c()\n     .d())\n¦e()'],
  ['a backslash', 'python', '¦a = b + \\\n    c\n¦with d as e, \\\n     f as g:\n  ¦h()'],
  ['one line', 'python', '¦a = 1; ¦b = {"c": 2}; ¦d()\n¦if a: ¦b()\n¦for c in a[1:]: ¦d(lambda: e); ¦f()'],
  ['texts', 'python', '¦"""A (\n  b = """\n¦a = \'\'\'\n"""\'\'\'; ¦b("""c \\"""\n""", d)\n¦e("""f""")'],
  ['texts in one line', 'python', "¦a('(\\'', \"it's {\", f'{b[0]} (', r\"\\(\")\n¦b = 'a\\\n  b('\n¦c()"],
  [
    'decorators and types',
    'python',
    '¦@a.b(\n    1)\n¦def c(d: int = 3, *e) -> None:\n    ¦pass\n¦f: int = 4',
  ],
  ['letters of all kinds', 'python', '¦größe = "a"\n¦速度 = (größe,\n  1)'],
  // Somebody is about to close it, or has just taken the partner away.
  ['an open bracket', 'python', '¦a(\n¦b = Motor(1)\n¦c(b,\n  1)\n¦def d(e, f):\n  ¦e()'],
  ['an open bracket and a lost one', 'python', '¦a(b\n¦c()\n¦def d():\n  ¦e)'],
  ['an open text', 'python', '¦a("b)\n¦c()\n¦d = """e\nf()'],
  ['lines', 'cpp', '¦int a; ¦int b = 1;  // c(\n¦a = b +\n  c\n  - d;\n¦e()\n¦f();'],
  ['blocks', 'cpp', '¦void a(int b,\n  int c)\n¦{\n  ¦if (b) {\n    ¦c();\n  ¦} else d();\n¦}'],
  ['loops', 'cpp', '¦for (int a = 0; a < 3; a++) b();\n¦for (int a = 0;\n  a < 3; a++) {\n¦}'],
  [
    'lists',
    'cpp',
    '¦int a[2][2] = {\n  {1, 2},\n  {3, 4},\n};\n¦std::vector<int> b{\n  1\n};\n¦enum c {\n  d,\n  e\n};',
  ],
  [
    'types',
    'cpp',
    "¦class A : public B {\n  ¦public:\n    ¦A(int b)\n      : c(b), d{'{'} {\n      ¦e();\n    ¦}\n¦};",
  ],
  [
    'functions among values',
    'cpp',
    '¦a.b([&](int c) {\n  ¦d(c,\n    2);\n¦}, 1,\n  2);\n¦e([] {\n  ¦f();\n¦});',
  ],
  ['labels', 'cpp', '¦switch (a) {\n  ¦case 1:\n    ¦b();\n  ¦default:\n  ¦{\n    ¦c();\n  ¦}\n¦}'],
  ['commands', 'cpp', '#include <a.h>\n#define b(c) { \\\n  c( \\\n}\n¦d();\n  #if e(\n¦f();\n#endif'],
  ['texts', 'cpp', '¦a = R"x({" )"\n ;)x";\n¦b("(\\"", \'"\', 1\'000);\n¦c("d"\n  "e");\n/* f(\n " */ ¦g();'],
  ['an open bracket', 'cpp', '¦void a() {\n  ¦b(c;\n  ¦motor d = motor(\n    PORT1);\n¦}\n¦e();'],
];

test.each(programs)('statements begin and end: %s, in %s', (_, language, text) => {
  const lines = text.replaceAll('¦', '').split('\n');
  // Splits by code point, while token offsets count UTF-16 units. The two agree as long as the
  // programs hold no characters above U+FFFF.
  const marked = lines.map((line) => [...line]);
  // Goes backwards because a mark shifts all that stands behind it in its line. In "a = 1; b" the
  // statements begin at 0 and 7; marking 0 first would put the second mark before the blank.
  for (const { first, tokens } of statementsIn(lines, language).toReversed()) {
    const [start] = tokens;
    if (start) marked[first + start.line]!.splice(start.offset, 0, '¦');
  }
  expect(marked.map((line) => line.join('')).join('\n')).toBe(text);
});

test.each([
  ['python', 'a = "b"', true],
  ['python', 'a = "b', false],
  ['python', "a = 'b\\'", false],
  ['python', 'a = 1  # b', false],
  ['python', '"""\na()\n"""', true],
  ['python', '"""\na() # "', false],
  ['python', 'a = "b\\\nc', false],
  ['cpp', 'a(); // b \\\nc', false],
  ['cpp', 'a(); /* b */ c', true],
  ['cpp', 'a(); /* b\n// c', false],
  ['cpp', "a = 1'000", true],
  ['cpp', '#define a \\\n  b', false],
] as const)('in %s, code can follow %j: %s', (language, text, isCode) => {
  // A no has two sources: a state still open at the end, as inside """, or a last token that is a
  // remark or an unclosed text, as in "a = 'b\'".
  expect(endsInCode(text, language)).toBe(isCode);
});

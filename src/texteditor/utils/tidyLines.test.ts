/*
 * Runs `tidyLines` over whole texts and compares what comes out with the text that is wanted. The
 * sample `marked` is used in two ways: with just its "|" taken off it must stay as it is, and with
 * all blanks in front taken off too it must find its depths again, except on the lines with "|".
 * `tidied` turns the steps back into a text for each test. Real programs from the disk go through
 * the first two tests as well.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { TextLanguage } from '../../lines/types';
import { tidyLines } from './tidyLines';

/** A line that begins with "|" has a place that people gave it, and that nobody could work out. */
const marked = String.raw`// Everything that lines can do
/* A block
|   of words
| * with stars
| */
#include <vector>
#define TWICE(x) do { \
|    x; x; \
|  } while (0)
#ifdef FAST
const int speed = 100;
#else
const int speed = 50;
#endif

template <typename T>
T largest(T a, T b) {
  return a > b ? a : b;
}

struct Point {
  int x, y;
};

enum Mode {
  idle,
  driving = 3,
  turning,
};

enum class Side : int { left, right };

int board[3][3] = {
  {1, 2, 3},
  {4, 5, 6},
  {7, 8, 9},
};
int near[] = {1, 2,
|              3, 4};
std::vector<int> ports{
  1,
  2
};

namespace robots {
  namespace small {
    class Arm : public Base {
      public:
        Arm(int port)
            : port(port), isOpen{false} {
          open();
        }
        ~Arm() {}
        int angle() const {
          return port;
        }
      private:
        int port;
        bool isOpen;
    };
  }
}

void go(int a,
        int b)
{
  if (a)
    b = 3; // {
  else if (b > 2)
    b = 4;
  else
  {
    stop("{");
  }
  if (a > 1 &&
      b > 2) {
    stop();
  }
  for (int i = 0; i < 3; i++)
    for (int j = 0; j < 3; j++)
      if (i == j)
        print(i);
      else
        print(j);
  /* once */ if (a) {
    stop();
  }
  // again
  do {
    b--;
  } while (b > 0);
  do
    b++;
  while (b < 10);
  while (a--);
  repeat(4) {
    turn();
  }
  repeat(3)
    turn();
  for (int i = 0; i < 3; i++) {
    switch (i) {
      // the first
      case 0:
      case State::far: // near: no
        a = 1;
        break;
      case 'a': {
        int c = '{';
        a = c;
        break;
      }
      default:
        a = 10'000;
    }
  }
  Controller1.ButtonA.pressed([]() {
    Claw.open();
  });
  auto twice = [&](int x) -> int {
    return 2 * x;
  };
  sort(list.begin(), list.end(), [](int x, int y) {
    return x < y;
  });
  int sum = a +
|            b +
|            7;
  Brain.Screen.print("a long text that says "
                     "something");
  char* text = R"(
| {{{ as it
|      stands
)";
  x = sum > 3
      ? 1
      : 2;
  if (a) {
    b();
  } else if (c) {
    d();
  } else {
    e();
    // nothing more
  }
  try {
    f();
  } catch (...) {
    g();
  }
  int y = 3;   // the first
|               // and more on it
  foo(
    a,
    b
  );
}

int main() { return 0; }
`;

/** Other habits: labels as deep as the brace's line, braces below their headers, a semicolon and a brace that are missing. */
const habits = `class Arm {
public:
  Arm();

private:
  int port;
};

void turn()
{
  switch (side)
  {
  case 1:
  case 2:
    left()
    break;
  // the other one
  case 3:
  {
    right();
  }
  }
  switch (other)
  {
  case 1:
  // the only one
  {
    right();
  }
  }
#ifdef FAST
  if (isNear) {
#else
  if (isFar) {
#endif
    stop();
  }
  while (true) {
    wait(20, msec);
    // }
`;

const tidied = (text: string, language: TextLanguage = 'cpp'): string => {
  const lines = text.split('\n');
  // Steps count in the line as it came, and the one for the front comes before the one for the
  // end. So they are applied backwards: in "  a  " the end, 3 to 5, goes first and leaves "  a",
  // where 0 to 2 still fits. The other way round the front would leave "a  ", and 3 to 5 would no
  // longer meet its blanks.
  for (const { line, from, to, text } of tidyLines(lines, language, 2).toReversed())
    lines[line] = lines[line]!.slice(0, from) + text + lines[line]!.slice(to);
  return lines.join('\n');
};

const folder = 'tests/programs';
/**
 * Read while the module loads, from a path below the working directory. Without that folder no
 * test of this module runs at all.
 */
const programs = readdirSync(folder)
  .filter((name) => name.endsWith('.cpp'))
  .map((name) => readFileSync(`${folder}/${name}`, 'utf8'));

test('tidy lines of C++ stand as they stood', () => {
  // Here the blanks behind "|" stay, so the places that people gave are tested too.
  for (const text of [marked.replace(/^\|/gm, ''), habits, ...programs])
    expect(tidied(text)).toBe(text.replace(/ +$/gm, ''));
});

test('lines of C++ that all begin at the edge come back as they were', () => {
  // `habits` is left out: its `public:` stands as deep as its class, that of `marked` a step
  // deeper, and a text without blanks in front cannot tell which was meant.
  for (const text of [marked, ...programs]) {
    const lines = text.split('\n');
    // Compares by index, which works because steps change lines but never add or remove one.
    const unmarked = (all: string[]) => all.filter((_, index) => !lines[index]!.startsWith('|'));
    const back = tidied(text.replace(/^\|? */gm, ''));
    expect(unmarked(back.split('\n'))).toEqual(unmarked(lines.map((line) => line.trimEnd())));
    // The second pass also covers the lines with "|": wherever they came to stand, they must stay
    // there.
    expect(tidied(back)).toBe(back);
  }
});

test('a brace that is missing brings nothing into disorder that its return does not mend', () => {
  const lines = marked.replace(/^\|/gm, '').split('\n');
  for (const [index, line] of lines.entries()) {
    // Only lines that are nothing but a brace are tried, not `};` or `} else {`.
    if (line.trim() !== '}') continue;
    const broken = tidied(lines.toSpliced(index, 1).join('\n')).split('\n');
    // The brace comes back without blanks at its old index, and the lines that moved in the
    // meantime must all return, those placed by hand included.
    expect(tidied(broken.toSpliced(index, 0, '}').join('\n'))).toBe(lines.join('\n'));
  }
});

test.each([
  ['a remark in an empty block', ' void a() {\n// b\n}', 'void a() {\n  // b\n}'],
  ['an empty line in a remark that moves', 'void a() {\n/* b\n\nc */\n}', 'void a() {\n  /* b\n\n  c */\n}'],
  [
    'a remark below a statement of two lines',
    'class A {\n  public:\n    int*\n    b();\n    // c\n  private:\n    int d;\n};',
    'class A {\n  public:\n    int*\n        b();\n    // c\n  private:\n    int d;\n};',
  ],
])('a second time changes nothing more: %s', (_, text, once) => {
  expect(tidied(text)).toBe(once);
  // What came out goes in again, since a depth taken from a neighbour could move once more after
  // that neighbour has moved.
  expect(tidied(once)).toBe(once);
});

// Blanks stay where a line ends inside a text, be it a raw string, one in triple quotes or one
// that is never closed, like "c. They go behind code and remarks and on a last line of nothing
// else. The blank before the Python `a` stays, as it has a meaning there.
test.each([
  ['cpp', 'char* a = R"(  \n  \n b  \n)" ;  // c \n  ', 'char* a = R"(  \n  \n b  \n)" ;  // c\n'],
  [
    'python',
    " a = '''  \n  \n b  \n''' + \"c  \nd()  # e  \n  ",
    " a = '''  \n  \n b  \n''' + \"c  \nd()  # e\n",
  ],
] as const)('in %s only texts keep the blanks behind their lines', (language, text, now) => {
  expect(tidied(text, language)).toBe(now);
});

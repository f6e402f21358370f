import { keldaApi } from '@pelmora/robot-api/kelda';
import { pelloApi } from '@pelmora/robot-api/pello';
import { playgroundApi } from '@pelmora/robot-api/playground';
import { sarvikApi } from '@pelmora/robot-api/sarvik';
import { wendalApi } from '@pelmora/robot-api/wendal';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { describe, expect, test, vi } from 'vitest';
import { GlobalEventSystem } from '../GlobalEventSystem';
import type { TextLanguage } from '../lines/types';
import { buildCodeContext, declaringIn } from './autocomplete/codeContext';
import { IntellisenseDB } from './autocomplete/IntellisenseDB';
import { getCodeContext } from './autocomplete/OrvaneCompletionDataProvider';
import { BuildContext, OrvaneContextBuilder } from './autocomplete/OrvaneContextBuilder';
import { unknownDevices } from './autocomplete/unknownDevices';
import { buildCatalogue } from './components/help/catalogue';
import { createSections } from './components/toolbox/helpers/sections';
import { stepFor } from './controls/signsTyped';
import { FileType, getLangaugeID, getTextEditorLanguage, languageForFileType } from './languages/identifiers';
import { moveProblems, problemsStore, setUnknownNames, updateProblems } from './problems';
import { followEdits } from './projectEdits';
import { changedLines } from './utils/changedLines';
import { commandWordAt } from './utils/commandWord';
import { lineToGoOn } from './utils/lineToGoOn';
import { placeCommand } from './utils/placeCommand';
import { placeLines } from './utils/placeLines';

/** A bar in the text stands for the cursor. */
function atCursor(text: string) {
  const above = text.slice(0, text.indexOf('|')).split('\n');
  const position = { lineNumber: above.length, column: (above.at(-1)?.length ?? 0) + 1 };
  return { lines: text.replace('|', '').split('\n'), position };
}

describe('completion', () => {
  const headers = {
    python: `import math\nbrain=Brain()\narm = Motor(Ports.PORT1)\ncam__RED = Colordesc(1)\ncam2__BLUE = Colordesc(1)
cam = AiVision(Ports.PORT2, cam__RED, AiVision.ALL_TAGS)\ndef on_touch():\n    pass\n`,
    cpp: 'brain Brain;\nmotor Arm = motor(PORT1);\naivision Cam(PORT2);\n',
  };

  function offered(language: TextLanguage, text: string, api = keldaApi) {
    const db = new IntellisenseDB(language, () => api);
    const { lines, position } = atCursor(headers[language] + text);
    return new OrvaneContextBuilder(language, db).getCompletionItems(
      lines,
      position,
      buildCodeContext(lines, db),
    );
  }

  test.each([
    // Once it was called so.
    ['python', 'motor_4.spin(FORWARD)\narm.stop()\nif True:\n    motor_4.stop()', '1:1 4:5'],
    ['cpp', 'int main() {\n  Motor4.spin(forward);\n  Arm.stop();\n}', '2:3'],
    ['python', 'both = MotorGroup(motor_4, arm)\nmotor_4.stop()', '1:19 2:1'],
    [
      'python',
      'both = MotorGroup(arm,\n  motor_4)\nif (arm.is_done() and\n    motor_4.is_done()):',
      '2:3 4:5',
    ],
    ['python', '# motor_4.stop()\nprint("motor_4.stop()")\n"""\nmotor_4.stop()\n"""', ''],
    ['cpp', '/* Motor4.stop();\nMotor4.stop(); */', ''],
    // They are somebody's own.
    ['python', 'motor_4 = arm\nmotor_4.stop()', ''],
    ['python', 'def halt(each,\n         other):\n    each.stop()\n    other.stop()', ''],
    ['python', 'halt = lambda each: each.stop()\nfor one in [arm]:\n    one.stop()', ''],
    ['python', 'from mine import *\nmotor_4.stop()', ''],
    ['python', 'class Claw:\n    def close(self):\n        self.motor.stop()', ''],
    ['cpp', '#define CLAW Arm\nvoid go(motor& one) {\n  CLAW.stop();\n  one.stop();\n}', ''],
    ['cpp', 'for (motor* one : all) one->stop();\nauto two = Arm;\ntwo.stop();', ''],
    // Nobody knows yet what it will be.
    ['python', 'mot.', ''],
  ] as const)('names of devices that the robot does not have: %s %j', (language, text, places) => {
    const db = new IntellisenseDB(language, () => keldaApi);
    const found = unknownDevices(text.split('\n'), headers[language], db);
    expect(found.map(({ line, column }) => `${line}:${column}`).join(' ')).toBe(places);
  });

  test.each([
    ['python', 'ar|', 'arm'],
    ['python', 'arm.sp|(FORWARD)', 'spin_for'],
    ['python', 'brain.screen.|', 'next_row()'],
    ['python', 'lift = arm\nlift.|', 'stop()'],
    ['python', 'lift = Motor(\n  Ports.PORT8)\nlift.|', 'stop()'],
    ['python', 'if arm: lift = arm; lift.|', 'stop()'],
    ['python', 'arm.spin_for(\n  FORWARD, 1,\n  |)', 'TURNS'],
    ['python', 'seen = cam.take_snapshot(cam__RED)\nseen[0].|', 'centerX'],
    ['python', 'for each in cam.take_snapshot(cam__RED):\n  if each.id == |', 'cam__RED.id'],
    ['python', 'arm.spin_for(|)', 'REVERSE,'],
    ['python', 'arm.spin_for(FORWARD, max(1, 2), |', 'TURNS)'],
    ['python', 'arm.spin_for(FORWARD, 1, TURNS, |)', 'wait='],
    ['python', 'arm.spin_for(FORWARD, 1, TURNS, wait=|)', 'False'],
    ['python', 'brain.screen.pressed(|)', 'on_touch'],
    ['python', 'FontType.|', 'MONO12'],
    ['python', 'math.|', 'pi'],
    ['python', 'import |', 'urandom'],
    ['python', 'def f(width, high: int):\n  hi|', 'high'],
    ['python', 'for at, name in x:\n  na|', 'name'],
    ['python', 'first, second = 1, 2\nse|', 'second'],
    ['python', 'one = two = 0\ntw|', 'two'],
    ['python', 'with x as page:\n  pa|', 'page'],
    ['python', 'total: int = 5\nto|', 'total'],
    ['python', 'from math import sqrt, hypot\nhy|', 'hypot'],
    ['python', 'class Corner(Point):\n  pass\nCo|', 'Corner'],
    ['cpp', '  Arm.|', 'stop();'],
    ['cpp', 'void go(int width, double high) {\n  hi|', 'high'],
    ['cpp', 'for (int at = 0; at < 3; at++) {\n  a|', 'at'],
    ['cpp', 'int first, second = 2;\nse|', 'second'],
    ['cpp', 'int first = 1, *second, third;\nth|', 'third'],
    ['cpp', 'struct Corner {\n  int x;\n};\nCo|', 'Corner'],
    ['cpp', 'orvane::motor Lift(PORT3);\nLift.spin(|);', 'reverse'],
    ['cpp', 'auto box = Cam.objects[0];\nbox.|', 'width'],
    ['cpp', 'motor Lift =\n  motor(PORT3);\nLift.|', 'stop();'],
    ['cpp', 'directionType::|', 'forward'],
    ['cpp', 'aivision::|', 'ALL_TAGS'],
  ] as const)('%s: %j offers %s', (language, text, inserted) => {
    expect(offered(language, text).map(({ insertText }) => insertText)).toContain(inserted);
  });

  test.each([
    ['python', '# arm.|'],
    ['python', 'print("arm.|'],
    ['python', '"""\nghost = Motor(1)\n"""\nghost.|'],
    ['python', 'random.|'],
    // A controller has `urandom` in its place.
    ['python', 'import random\nrandom.|'],
    ['python', 'constructor.|'],
    ['python', 'x = 1.|'],
    // A number is typed there. It would choose a name that holds its digit.
    ['python', 'x += |'],
    ['cpp', 'while (x <= |'],
    ['cpp', '/* a\nArm.|'],
  ] as const)('%s: %j offers nothing', (language, text) => expect(offered(language, text)).toEqual([]));

  test.each([
    ['python', 'x = n|', true],
    ['python', 'width = 2\nx = width|', true],
    ['python', 'x = True|', true],
    ['python', 'x = wid|', false],
    ['python', 'x = |', false],
    ['python', 'arm.s|', false],
    ['python', 'arm.stop|', false],
    ['cpp', 'x = n|', true],
    ['cpp', 'int width = 2;\nint x = wid|;', false],
  ] as const)('%s: %j ends in a whole word: %s', (language, text, isWhole) => {
    const { lines, position } = atCursor(headers[language] + text);
    const builder = new OrvaneContextBuilder(language, new IntellisenseDB(language, () => keldaApi));
    expect(builder.isWholeWord(lines, position)).toBe(isWhole);
  });

  test.each([
    ['bumper = LEDBumper("b", 1)\nbumper.set_color(|', pelloApi, 'GREEN RED OFF'],
    ['tower = SignalTower(1)\ntower.set_color(SignalTower.RED, |', wendalApi, 'ON OFF BLINK'],
    ['eye = AiVision("eye", 1)\neye.take_snapshot(|', playgroundApi(), 'ALL_AIOBJS kind='],
    ['robot = Robot()\nrobot.sound.play_file(|', sarvikApi, 'SOUND1 SOUND2 SOUND3'],
  ])('%j is offered what the command takes', (text, api, expected) => {
    const labels = offered('python', text, api).map(({ label }) => label.replace(/.*\./, ''));
    expect(labels.join(' ')).toMatch(new RegExp(`^${expected}`));
  });

  test('what is used most comes first', () => {
    const members = offered('cpp', 'Brain.Screen.pr|').filter(({ label }) => label.startsWith('pr'));
    const inOrder = members.toSorted((one, other) =>
      (one.sortText ?? '') < (other.sortText ?? '') ? -1 : 1,
    );
    expect(inOrder[0]?.label).toBe('print');
  });

  test('of several kinds of values each stays together', () => {
    const items = offered('python', 'robot = Robot()\nrobot.vision.get_data(|)', sarvikApi)
      .toSorted((one, other) => ((one.sortText ?? '') < (other.sortText ?? '') ? -1 : 1))
      .map(({ label }) => label.replace(/\d+$/, ''));
    expect([...new Set(items)].join(' ')).toMatch(/^SPORTS_BALL .*SARVIK_ROBOT .*cam__RED .*TAG$/);
  });

  test("an event is given the program's own functions, not those of the header", () => {
    const db = new IntellisenseDB('python', () => keldaApi);
    const header = ['brain=Brain()', 'def initializeRandomSeed():', '    pass'];
    const lines = [...header, 'def on_touch():', '    pass', 'brain.screen.pressed('];
    const position = { lineNumber: lines.length, column: 22 };
    const context = buildCodeContext(lines, db, header);
    const offers = new OrvaneContextBuilder('python', db).getCompletionItems(lines, position, context);
    expect(offers.map(({ label }) => label)).toEqual(['on_touch']);
  });

  test("a motor's commands name the one that was added, whatever the header calls its own", () => {
    const db = new IntellisenseDB('python', () => keldaApi);
    const header = `def convert_color_to_string(color):
drivetrain_left = Motor(Ports.PORT1)
drivetrain = SmartDrive(drivetrain_left)
color_wheel = Motor(Ports.PORT5)`;
    const context = buildCodeContext(header.split('\n'), db);
    expect(buildCatalogue({ db, context }, () => '').get('Motor.spin')?.path).toBe('color_wheel.spin');
  });

  test('a camera is offered its own colours and what it was made to look for', () => {
    expect(offered('python', 'cam.take_snapshot(|)').map(({ label }) => label)).toEqual([
      'AiVision.ALL_TAGS',
      'cam__RED',
    ]);
  });

  test.each([
    ['python', 'eye = AiVision(Ports.PORT3, AiVision.ALL_AIOBJS)', 'GameElementsShovelry.RED_BLOCK', /RING/],
    ['cpp', 'aivision Eye(PORT3, aivision::ALL_AIOBJS);', 'redBlock', /Ring/],
  ] as const)(
    "%s: an id is compared with the elements of the camera's own model",
    (language, eye, own, other) => {
      const labels = (text: string) =>
        offered(language, `${text}\nif (seen.id == |`).map(({ label }) => label);
      const sensor = { deviceType: { class: 'aivision' }, setting: { config: '{"aiModelDropDownValue":3}' } };
      const devices = vi.spyOn(RerozIonfigManager, 'currentConfiguration', 'get');
      devices.mockReturnValue([sensor as never]);
      expect(labels('')).not.toContain(own);
      expect(labels(eye)).toContain(own);
      expect(labels(eye).join()).not.toMatch(other);
      devices.mockRestore();
    },
  );

  test('the list opens again after a comma, and constants without an enumeration are offered by their kind', () => {
    expect(offered('python', 'd = Drivetrain()\nd.turn_for(|)', pelloApi)).toMatchObject([
      { insertText: 'LEFT,', reopens: true },
      { insertText: 'RIGHT,', reopens: true },
    ]);
  });

  test('a second custom enumeration leaves the first as it is', () => {
    const db = () => new IntellisenseDB('python', () => keldaApi);
    db().updateEnumMembers('PowerUnits', [' Left ', 'Left', '', 7, 'Right']);
    db().updateEnumMembers('TorqueUnits', ['Beep']);
    expect(offered('python', 'PowerUnits.|')).toMatchObject([
      { label: 'Left', sortText: 'Z_001' },
      { label: 'Right', sortText: 'Z_002' },
    ]);
  });

  test('a build that was overtaken reads nothing', async () => {
    const stale = vi.fn(() => ['old = 1']);
    await Promise.all([BuildContext('python', stale), BuildContext('python', () => ['new = 1'])]);
    expect([stale.mock.calls, getCodeContext()?.variables]).toEqual([[], new Set(['new'])]);
  });
});

test.each([
  ['python', 'def f():  # so|\nx', 'go()', 'def f():  # so\n    go()\nx'],
  ['python', 'if a:\n    pa|ss', 'if b:\n\tpass', 'if a:\n    if b:\n        pass'],
  ['python', 'if a:|\n    pass\npass', 'go()', 'if a:\n    go()\npass'],
  ['cpp', 'if (a) {|\n  \n}', 'go();', 'if (a) {\n  go();\n}'],
  ['python', 'if a:\n    b()\n|\nc', 'go()', 'if a:\n    b()\n    go()\nc'],
  ['cpp', 'int main() {\n  fi|rst();\n}', 'go();', 'int main() {\n  first();\n  go();\n}'],
  [
    'cpp',
    'int main() {\n  // Begin project code\n  \n}\n|',
    'go();',
    'int main() {\n  // Begin project code\n  go();\n}\n',
  ],
  ['cpp', 'int main() {\n}\n|', 'void f() {\n}', 'int main() {\n}\nvoid f() {\n}'],
  ['python', 'x = |', 'far?', 'x = far?'],
  ['python', 'wh|ile:', 'far?', 'while far?:'],
  ['python', 'if a:\n    pass|', 'far?', 'if a:\n    far?'],
  ['python', 'if a:\n    # Begin|', 'far?', 'if a:\n    # Begin\n    far?'],
  ['python', 'x = |  # so', 'far?', 'x = far?  # so'],
  // A statement of several lines stays whole.
  ['python', 'a = [\n  1,|\n\n  2]\nb', 'go()', 'a = [\n  1,\n\n  2]\ngo()\nb'],
  ['python', '  def f(a,\n        b):  # "so|"', 'go()', '  def f(a,\n        b):  # "so"\n      go()'],
  ['python', 'a(b,\n  |)', 'far?', 'a(b,\n  far?)'],
  ['python', '"""\nso| is it\n"""\n', 'far?', '"""\nso is it\n"""\nfar?\n'],
  ['python', 'a = "#|"', 'far?', 'a = "#far?"'],
  ['python', '@a|\n@b\ndef f():\n    c()', 'go()', '@a\n@b\ndef f():\n    go()\n    c()'],
  [
    'python',
    'if a:\n    b()\n# so|\n\nelse:\n    c()',
    'go()',
    'if a:\n    b()\n# so\n\nelse:\n    go()\n    c()',
  ],
  [
    'python',
    'if a:\n    b()\n# so\n|\nelse:\n    c()',
    'go()',
    'if a:\n    b()\n# so\n\nelse:\n    go()\n    c()',
  ],
  ['python', 'if a:\n    b()\n|\nelse:\n    c()', 'go()', 'if a:\n    b()\n    go()\nelse:\n    c()'],
  ['cpp', 'if (a) {\n  |\n  \n}', 'go();', 'if (a) {\n  go();\n  \n}'],
  ['cpp', 'if (a) {\n}|\nelse {\n}', 'go();', 'if (a) {\n}\nelse {\n  go();\n}'],
  ['cpp', '  int a[] = {\n    1,|\n  };', 'go();', '  int a[] = {\n    1,\n  };\n  go();'],
  ['cpp', 'a([]() {\n  b();|\n});', 'go();', 'a([]() {\n  b();\n  go();\n});'],
  ['python', '#region @\na| = 1\n#endregion @', 'go()', '#region @\na = 1\n#endregion @\ngo()'],
] as const)('%s: dropped at %j, %j lands in its place', (language, before, command, after) => {
  const named = (text: string) => text.replaceAll('region @', 'region Pelmora Generated Robot Configuration');
  const { lines, position } = atCursor(named(before));
  const { lineNumber, column, endColumn, text } = placeCommand(
    lines,
    position,
    { text: command, addLineBelow: !command.endsWith('?') },
    language,
  );
  const line = lines[lineNumber - 1] ?? '';
  expect(
    lines.with(lineNumber - 1, line.slice(0, column - 1) + text + line.slice(endColumn - 1)).join('\n'),
  ).toBe(named(after));
});

test.each([
  ['python', '(', 'spin_for(<FORWARD>, 90, DEGREES)', 'spin_for(<FORWARD>, 90, DEGREES)'],
  ['python', ',', 'spin_for(REVERSE<>, 90, DEGREES)', 'next'],
  ['python', ' ', 'spin_for(REVERSE, <90>, DEGREES)', 'spin_for(REVERSE, <90>, DEGREES)'],
  ['python', ')', 'spin(REVERSE<>, 10, VOLT)', 'spin(REVERSE)<>'],
  ['python', ')', 'spin(<FORWARD>, 10, VOLT)', 'spin(FORWARD, 10, VOLT)<>'],
  ['cpp', ';', 'Motor.spin(<forward>);', 'Motor.spin(forward);<>'],
  ['cpp', ';', 'Motor.stop();<>\n', 'Motor.stop();<>\n'],
  ['cpp', ';', 'Motor.stop()<>;\n', 'Motor.stop();<>\n'],
  ['cpp', ';', 'for (;<>;)', undefined],
  ['cpp', '(', 'Motor.stop();<>\n', 'Motor.stop(<>);\n'],
  ['cpp', ')', 'Motor.stop(<>);\n', 'Motor.stop()<>;\n'],
  ['python', '(', 'motor.stop()<>', 'motor.stop(<>)'],
  ['python', ')', 'print(motor.position(<>)', undefined],
  ['python', '"', 'print(<"text">) # spin', 'replace'],
  ['python', ',', 'f(1,<>)', 'f(1,<>)'],
  ['python', ',', 'print("a,<>")', undefined],
  ['cpp', '}', 'if (a) {\n  b;\n  <>\n}\n', 'if (a) {\n  b;\n}<>\n'],
  ['cpp', '}', 'int main() {\nif (a) {\n  b;\n  <>\n}\n', undefined],
  ['python', ']', 'x = [1,\n     2<>]\n', 'x = [1,\n     2]<>\n'],
  ['python', ']', 'x = [1,\n     2<>\n]\n', 'x = [1,\n     2]<>\n'],
  ['python', ']', 'x = [[1,\n     2<>\n]\n', undefined],
] as const)('in %s, %j typed at %j gives %j', (language, key, text, result) => {
  const [before = '', selected = '', after = ''] = text.split(/[<>]/);
  const step = stepFor(key, { before, selected, after, isInCall: /spin/.test(text) }, language);
  if (step === undefined || typeof step === 'string') {
    expect(step === 'stay' ? text : step).toBe(result);
    return;
  }
  const { back = 0, drop = 0, pass } = step;
  const start = before.slice(0, before.length - back) + selected;
  const whole = start + after.slice(drop);
  expect(`${whole.slice(0, start.length + pass)}<>${whole.slice(start.length + pass)}`).toBe(result);
});

test('what a run finds is marked at its line, wherever that has gone since the run began', () => {
  const lineOf = (text: string) => {
    updateProblems([], 'wait()\nstop()\nwait()');
    updateProblems([{ line: 3, column: 1, message: '', type: 'error' }], text);
    return problemsStore.get().problems[0]?.place;
  };
  expect(lineOf('wait()\nstop()\nwait()\n')).toBe(3);
  expect(lineOf('# mine\nwait()\nwait()\nwait()')).toBe(4);
  expect(lineOf('# mine\nwait()\nstop()\nwait()')).toBe(4);
  moveProblems('wait()\nwait()', () => false);
  expect(problemsStore.get().problems[0]?.place).toBe(2);
  // It has been mended.
  expect(lineOf('wait()\nstop()\nwait(2)')).toBe(0);
});

test('a name that the robot does not have is told once, in plain words', () => {
  const text = '\nClaw.stop() Claw';
  const at = { line: 2, column: 1, type: 'error' } as const;
  const words = () => problemsStore.get().problems.map(({ message }) => message);
  updateProblems([], text);
  setUnknownNames([{ ...at, name: 'Claw', message: 'This robot has no Claw' }]);
  const found = ['‘Claw’ was not declared in this scope', 'expected ‘;’ before ‘Claw’'];
  updateProblems(
    found.map((message) => ({ ...at, message })),
    text,
  );
  expect(words()).toEqual([found[1], 'This robot has no Claw']);
  setUnknownNames([]);
  expect(words()).toEqual(found);
});

test('the list of problems opens for what is new, and not for what somebody has closed it on', () => {
  const open = vi.fn();
  const end = GlobalEventSystem.subscribe('ErrorPanel.Expand', open);
  const run = (...messages: string[]) => {
    updateProblems([], 'stop(\nwait(');
    updateProblems(
      messages.map((message, index) => ({ line: index + 1, column: 1, message, type: 'error' })),
      'stop(\nwait(',
    );
    return open.mock.calls.length;
  };
  expect([run('never closed'), run('never closed'), run(), run('never closed', 'invalid')]).toEqual([
    1, 1, 1, 2,
  ]);
  expect(run('never closed')).toBe(2);
  end();
});

test.each([
  ['new Python', '# Begin project code\n|\n'],
  ['Python', '# Begin project code\nstop()\n\nwait()\n|'],
  ['a new function', 'def main():\n    # Begin project code\n|    pass\n\n\nmain()\n'],
  ['a function', 'def main():\n    # Begin project code\n    stop()\n\n|    wait()\n\n\nmain()\n'],
  ['C++', 'int main() {\n  // Begin project code\n  stop();\n|  wait();\n}\n'],
  ['C++ whose comment has gone', 'int main() {\n  stop();\n|  wait();\n}\n'],
  [
    'a function with words at the margin',
    `def when_started1():\n    """\nTurns\n"""\n# all\n    stop()\n|    wait()\n\nmain()\n`,
  ],
  ['C++ with its brace below', 'int main()\n{\n  stop();\n|  wait();\n}\n'],
  ['blocks, in Python', 'n = 0\n\ndef when_started1():\n    stop()\n|    wait()\n\nwhen_started1()\n'],
  ['blocks, in C++', 'int n = 0;\n\nvoid whenStarted1() {\n|  stop();\n}\n\nint main() {\n}\n'],
])('people go on below what is written: %s', (of, text) => {
  const language = of.includes('C++') ? 'cpp' : 'python';
  expect(lineToGoOn(text.replace('|', '').split('\n'), 0, language)).toBe(
    text.split('|')[0]?.split('\n').length,
  );
});

test('a function without commands may be mended as soon as it has one', () => {
  const text = 'def go():\n    # later\ngo()';
  const placeIn = (now: string) => {
    moveProblems(now, () => false);
    return problemsStore.get().problems[0]?.place;
  };
  updateProblems([], text);
  updateProblems([{ line: 1, column: 0, message: '', type: 'error' }], text);
  expect(placeIn(text.replace('later', 'soon\n'))).toBe(1);
  expect(placeIn(text.replace('later', 'later\n    pass'))).toBe(0);
  expect(placeIn(text)).toBe(1);
});

test('a mistake that was mended does not move to the next line that looks the same', () => {
  const places = () => problemsStore.get().problems.map(({ place }) => place);
  const text = 'struct A {\n}\nvoid f() {\n}\nhalt();\nint main() {\n}';
  updateProblems([], text);
  updateProblems(
    [2, 5].map((line) => ({ line, column: 1, message: '', type: 'error' })),
    text,
  );
  const mended = text.replace('}', '};');
  moveProblems(mended, () => false);
  expect(places()).toEqual([0, 5]);
  moveProblems(mended.replace('halt', 'stop'), () => false);
  expect(places()).toEqual([0, 0]);
  moveProblems(mended, () => false);
  expect(places()).toEqual([0, 5]);
  moveProblems(mended.replace('};\n', ''), () => false);
  expect(places()).toEqual([0, 4]);
  moveProblems(text, () => false);
  expect(places()).toEqual([2, 5]);
});

test.each([
  ['python', "NameError: name 'arm' is not defined", 'arm = Motor(Ports.PORT1)'],
  ['python', "NameError: name 'arm' is not defined", 'arm=3'],
  ['python', "NameError: name 'arm' is not defined", 'def arm(): pass'],
  ['python', "NameError: name 'arm' is not defined", 'from mine import (\n  arm)'],
  ['cpp', '‘arm’ was not declared in this scope', 'motor arm = motor(PORT1);'],
] as const)(
  'in %s a mistake is mended by declaring what it misses: %s, %s',
  (language, message, declaration) => {
    const declares = declaringIn(new IntellisenseDB(language, () => keldaApi));
    const places = () => problemsStore.get().problems.map(({ place }) => place);
    const text = 'arm.spin()\nleg.spin()';
    const other = message.replace('arm', 'leg');
    updateProblems([], text);
    updateProblems(
      [message, other].map((each, index) => ({ line: index + 1, column: 1, message: each, type: 'error' })),
      text,
    );
    moveProblems(`${declaration}\n${text}`, declares);
    expect(places()).toEqual([0, 2 + declaration.split('\n').length]);
    moveProblems(text, declares);
    expect(places()).toEqual([1, 2]);
  },
);

test.each([
  ['a\nb\nc', 'a\nb\nb\nc'],
  ['a\nbb\nc', 'a\nc'],
  ['\na', 'x\na'],
  ['', 'a\n'],
  ['ab\nb', 'b'],
])('the changed lines make %j into %j', (before, after) => {
  const { from, to, text } = changedLines(before, after);
  expect(before.slice(0, from) + text + before.slice(to)).toBe(after);
});

test.each([
  ['drivetrain.drive_for|(FORWARD)', 'drive_for'],
  ['drivetrain.drive|_for(FORWARD)', 'drive_for'],
  ['x|-1', 'x-1'],
  ['foo| bar', 'bar'],
  ['|  a', ''],
])('help at %j is for %j', (text, word) => {
  const { lines, position } = atCursor(text);
  expect(commandWordAt(lines[0] ?? '', position.column)).toBe(word);
});

test.each([
  ['kelda', 'python', 'Virtual', null, 'arm', 'python_virtual_wendal python_virtual_wendal python_wendal'],
  ['torra', 'python', 'Virtual', null, 'brain', 'python python_virtual python'],
  ['pello', 'python', 'Physical', null, 'brain', 'python_pello python_pello python_pello'],
  [
    'lumora',
    'python',
    'Virtual',
    'rendal26',
    'brain',
    'python_virtual_halvard python_virtual_halvard python_virtual_halvard',
  ],
  ['lumora', 'python', 'Virtual', 'dustrun2', 'brain', 'python_virtual python_virtual python_virtual'],
  ['lumora', 'python', 'Virtual', '', 'brain', 'python_virtual python_virtual python'],
  ['mibo', 'cpp', 'Virtual', null, 'brain', 'cpp cpp_virtual cpp'],
  ['kelda', 'cpp', 'Physical', null, 'arm', 'cpp cpp cpp_wendal'],
] as const)(
  'the languages of %s %s %s %s %s',
  (line, language, targetMode, robotModel, hardwareTarget, expected) => {
    expect([
      getTextEditorLanguage(language, { targetMode, robotModel, hardwareTarget }, line),
      languageForFileType(
        language === 'cpp' ? FileType.Cpp : FileType.Python,
        targetMode,
        robotModel,
        hardwareTarget,
        line,
      ),
      getLangaugeID(language, '', targetMode, robotModel, hardwareTarget, line),
    ]).toEqual(expected.split(' ').map((id) => `orvane_${id}`));
  },
);

test('a run of edits asks for one autosave, five seconds after the last', ({ onTestFinished }) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const saver = { makeDirty: vi.fn(), triggerAutoSave: vi.fn() };
  const { edited } = followEdits(saver);
  for (let edit = 0; edit < 10; edit++) {
    vi.advanceTimersByTime(1000);
    edited();
  }
  vi.advanceTimersByTime(4999);
  expect(saver.triggerAutoSave).not.toHaveBeenCalled();
  vi.advanceTimersByTime(1);
  expect([saver.makeDirty.mock.calls.length, saver.triggerAutoSave.mock.calls.length]).toEqual([10, 1]);
});

test('a double click on a heading opens every section, and its two clicks do nothing', ({
  onTestFinished,
}) => {
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const sections = createSections('a', () => ['a', 'b', 'c']);
  sections.handleHeaderClick('b');
  sections.handleHeaderClick('b');
  sections.handleHeaderDoubleClick('b');
  sections.handleHeaderClick('c');
  vi.runAllTimers();
  expect(sections.store.get()).toMatchObject({ activeKeys: ['a', 'b'], marked: 'b' });
});

test("a press on a category's picture closes all sections only where it was the last one pressed", () => {
  const sections = createSections('a', () => ['a', 'b', 'c']);
  const open = () => sections.store.get().activeKeys;
  sections.toggle('b');
  sections.select('b');
  expect(open()).toEqual(['b']);
  sections.toggle('c');
  sections.select('b');
  expect(open()).toEqual([]);
  sections.select('b');
  expect(open()).toEqual(['b']);
});

test.each([
  ['into a loop', 'a = 1\nif a:\n    b()', '    ', undefined, 'a = 1\n    if a:\n        b()'],
  ['whole lines', '    a()\n    b()\n', '        ', undefined, 'a()\n        b()\n        '],
  ['out of a loop, without the first blanks', 'a()\n\n    b()', '', '    ', 'a()\n\nb()'],
  ['back to where they were', 'return a\n\ndef b():', '    ', '    ', 'return a\n\ndef b():'],
  ['a text of several lines', 'a = """b\nc\n"""\nd()', '    ', undefined, 'a = """b\nc\n"""\n    d()'],
  ['whole lines at the beginning of one', '    a()\n    b()\n', '', '    ', '    a()\n    b()\n'],
  ['behind other words', '1\n2', 'a = ', undefined, '1\n2'],
  ['from another page, without the first blanks', 'a()\n    b()', '    ', undefined, 'a()\n    b()'],
  ['a loop from there', 'while a:\n        b()', '    ', undefined, 'while a:\n        b()'],
  ['a condition in one line', 'if a: b()\n        c()', '    ', undefined, 'if a: b()\n    c()'],
  ['one in C++', 'if (a) b();\n    c();', '  ', undefined, 'if (a) b();\n  c();'],
  [
    'and what follows it',
    'if (a) { // b\n    c();\n  }\n  d();',
    '',
    undefined,
    'if (a) { // b\n  c();\n}\nd();',
  ],
  ...[
    '"""\n    a\n"""',
    'print("a" +\n      "b")',
    'a = [1,\n     2]  # c',
    '/*\n * a\n */',
    'go(a,\n   b);',
  ].map((first): [string, string, string, undefined, string] => {
    const text = `${first}\nwhile (a):\n        b()\n`;
    return [`a whole program that begins with ${first}`, text, '', undefined, text];
  }),
])('pasted lines keep their shape: %s', (_, text, before, from, placed) => {
  const language = /[{;]|\/\*/.test(text) ? 'cpp' : 'python';
  expect(placeLines(text, before, language, from)).toBe(placed);
});

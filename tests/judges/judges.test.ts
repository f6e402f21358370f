/** A judge that passed everything would make every other test of generated code worthless. */
import { keldaApi } from '@pelmora/robot-api/kelda';
import { expect, test } from 'vitest';
import { cppErrors, runCpp } from './cpp';
import { microPythonErrors, ruffErrors, runPython } from './python';

/**
 * Supplies the declarations that the lines need, so that an error can only come from the lines
 * themselves.
 */
const inCpp = (...lines: string[]) =>
  `#include "orvane.h"\nusing namespace orvane;\nbrain Brain;\nmotor lift = motor(PORT1, false);\nint main() {\n${lines.join('\n')}\n}`;
/**
 * The line stands at the top level and may hold several, each with its own indentation.
 */
const inPython = (line: string) => `from orvane import *\nlift = Motor(Ports.PORT1, False)\n${line}\n`;

// `cppErrors` quotes the source line below each message, so finding the text of a fault shows that
// this very line was refused.
test('g++ finds unknown members, wrong units and wrong formats', async () => {
  const faults = ['lift.jump();', 'lift.spinFor(forward, 90, mm);', 'Brain.Screen.print("%s", 1.5);'];
  const errors = (await cppErrors(inCpp(...faults), keldaApi)).join('\n');
  for (const fault of faults) expect(errors).toContain(fault);
});

// The misspelt `wiat` is deliberate. The last case fails only when the handler is called, so it
// also shows that handlers are run.
test.each([
  ['lift.jump()', 'AttributeError'],
  ['lift.spin_for(FORWARD, 90, MM)', 'TypeError'],
  ['lift.spin_for(FORWARD, 90, DEGREES, wiat=False)', 'TypeError'],
  ['brain = Brain()\nbrain.screen.pressed(lambda: lift.spin())', 'TypeError'],
])('the recording modules refuse %j', async (line, name) => {
  expect((await runPython(inPython(line), keldaApi)).error).toContain(name);
});

test('calls are recorded in both languages', async () => {
  const python = await runPython(inPython('lift.spin_for(FORWARD, 90, DEGREES, wait=False)'), keldaApi);
  expect(python.calls.at(-1)).toBe('Motor.spin_for(FORWARD, 90, DEGREES, wait=False)');
  const cpp = await runCpp(inCpp('lift.spinFor(forward, 90, degrees, false);'), keldaApi);
  // C++ records the names of directions and units as `_`, where Python keeps them.
  expect(cpp.calls.at(-1)).toBe('motor.spinFor _ 90 _ false');
});

test('Ruff finds unknown names and lost globals, MicroPython what a controller cannot compile', async () => {
  // Exactly one finding: `SECS` is unknown, while the star import and `wait` must pass.
  expect(ruffErrors(inPython('wait(1, SECS)'), keldaApi)).toHaveLength(1);
  // The assignment makes `x` local to `f`, so it is read before it has a value.
  expect(ruffErrors('x = 0\ndef f():\n    x = x + 1\n', keldaApi)).not.toEqual([]);
  expect(await microPythonErrors('match x:\n    case 1:\n        pass\n')).toHaveLength(1);
});

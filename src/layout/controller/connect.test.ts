// @vitest-environment jsdom
import { afterEach, expect, test, vi } from 'vitest';
import { outcome, pass, until } from '../../../tests/clock';
import type { DeskOptions } from '../../../tests/controllers';
import { setUpDesk } from '../../../tests/controllers/connected';
import { switchLine } from '../../../tests/switchLine';
import type { LineId } from '../../lines/types';

afterEach(() => {
  vi.useRealTimers();
  vi.unstubAllGlobals();
  vi.unstubAllEnvs();
});

test.each(['kelda', 'sarvik', 'flenn'] as const)(
  "%s: the browser's list of ports is explained in words",
  async (line) => {
    switchLine(line);
    const { serialPromptTexts } = await import('../../controls/dialogs/devices');
    const texts = (['admin', 'user'] as const).flatMap((port) => serialPromptTexts(port, 'Brain'));
    // An untranslated text would show its key, such as `WebSerial Will Connect 1 - Flenn`, and an
    // unfilled placeholder would keep its `{{`.
    expect(texts.filter((text) => /WebSerial|\{\{/.test(text))).toEqual([]);
  },
);

/** Somebody goes on in every dialog, or in the first ones. */
async function windowWith(line: LineId, options: DeskOptions, patience = Infinity) {
  // Line and desk come first, since the modules imported below choose words and ways by them.
  switchLine(line);
  const desk = setUpDesk(options);
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const { controllerStore, holdPlatform } = await import('./controllerLink');
  await holdPlatform();
  const said: string[] = [];
  MODALCONTROL.store.subscribe(() => {
    const { dialog } = MODALCONTROL.store.get();
    if (!dialog) return;
    // Keeps the words up to the first full stop or comma, enough to tell the dialogs apart.
    said.push(String(dialog.message).split(/[.,]/)[0]!);
    const [next] = (dialog.buttons ?? []).slice(-1);
    // The count already includes this dialog: with a patience of 1, the first is answered and the
    // second stays open. The microtask lets the store finish telling its listeners before the
    // press changes it again.
    if (next && said.length <= patience) queueMicrotask(() => MODALCONTROL.press(dialog, next));
  });
  return { ...desk, said, controllerStore, ...(await import('./connect')) };
}

test.each([
  ['torra', 'Torra'],
  ['mibo', 'Mibo2'],
] as const)('%s: the words name what is connected', async (line, type) => {
  // `Mibo2` is called `Mibo` in the texts; `Torra` stays as it is.
  const name = type.replace('2', '');
  const alone = await windowWith(line, { type });
  await outcome(alone.connectByCable());
  expect(alone.said).toEqual([
    `Connect your ${name} Brain to this computer with its cable`,
    `Your ${name} Brain is connected`,
  ]);

  // The second question names the controller here, because `openUserPort` asks
  // `isControllerConnected` first.
  const through = await windowWith(line, { type, handheld: {} });
  await outcome(through.connectHandheld());
  expect(through.said.at(-1)).toBe(`Your ${name} Controller is connected`);

  // Without its brain, the controller has no console. What is missing is said to whoever wants the brain.
  const { handheld, said, controllerStore, ...window } = await windowWith(line, {
    type,
    handheld: { link: 'noBrain' },
  });
  // This comes from `lookBehindHandheld`, whose error `tryWay` turns into a message. No question
  // for the console precedes it, as `needsUserPort` is false.
  const noBrain = 'The controller is connected';
  await outcome(window.connectByCable());
  expect(said).toEqual([`Connect your ${name} Brain to this computer with its cable`, noBrain]);
  expect(controllerStore.get()).toMatchObject({ controllerConnected: true, needsUserPort: false });
  // The brain now appears behind the controller without a new attempt, and with it the need for
  // the second port.
  handheld!.link = 'radio';
  await pass(5000);
  expect(controllerStore.get()).toMatchObject({ brainConnected: true, needsUserPort: true });
  await outcome(window.connectUserPort());
  expect(said.at(-1)).toBe(`Your ${name} Controller is connected`);
  expect(controllerStore.get()).toMatchObject({ needsUserPort: false });
  // Known by now, both ports come back with the cable, whether the brain is on or not.
  handheld!.link = 'noBrain';
  handheld!.unplug();
  await pass(1000);
  handheld!.plug();
  await pass(5000);
  handheld!.link = 'radio';
  await pass(5000);
  expect(controllerStore.get()).toMatchObject({ brainConnected: true, needsUserPort: false });
  // Two dialogs from `connectByCable` and one from `connectUserPort`: plugging in again has asked
  // nothing.
  expect(said).toHaveLength(3);
});

test('the question for the console goes when the cable is pulled', async () => {
  const { plugged, controllerStore, ...window } = await windowWith('mibo', { type: 'Mibo2' }, 1);
  const { MODALCONTROL } = await import('../../controls/dialogs');
  const question = () => String(MODALCONTROL.store.get().dialog?.message);
  // Not awaited yet: the attempt stays pending while the second question is open.
  const isConnected = window.connectByCable();
  await until(() => /^Your Mibo Brain is connected/.test(question()));
  plugged.unplug();
  // `overCable` ignores the answer to the second question. The false comes from `tryWay`, which
  // finds no brain connected at the end.
  expect(await outcome(isConnected)).toBe(false);
  expect(MODALCONTROL.store.get().dialog).toBeNull();
});

/*
 * Runs the updater against a simulated arm and content server, from the notice of an old version
 * to the restarted arm. `outdatedArm` offers an older and a newer release, opens the link and
 * waits for the one notice, so each test starts with the version comparison done. The tests then
 * spoil one condition, such as a refused write or a changed serial number, and check both the
 * error and what reached the arm.
 */
import { afterEach, expect, test, vi } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import type { DeskOptions } from '../../../tests/controllers';
import { armWithUpdater } from '../../../tests/controllers/connectedArm';
import { contentServerAddress } from '../../../tests/controllers/contentServer';
import { settings } from '../../settings';
import type { UpdateProgress } from '../types/FirmwareUpdate';

afterEach(() => void vi.useRealTimers());

async function outdatedArm(options: DeskOptions = {}) {
  settings.contentServer = contentServerAddress;
  const releases: DeskOptions['releases'] = [
    { product: 'WENDAL', firmware: [1, 0, 0, 32] },
    { product: 'WENDAL', firmware: [1, 2, 0, 0] },
  ];
  const desk = await armWithUpdater({ releases, ...options });
  const needs = vi.fn();
  // The listener has to be there before the port opens: the updater compares versions once for
  // each connection, so a missed notice is not repeated.
  desk.updater.on('armNeedsAnUpdate', needs);
  await outcome(desk.driver.openChosenPort());
  await vi.waitFor(() => expect(needs).toHaveBeenCalledOnce());
  const reports: UpdateProgress[] = [];
  const ask = vi.fn(async () => true);
  return {
    ...desk,
    reports,
    ask,
    update: () => outcome(desk.updater.update((each) => reports.push(each), ask)),
  };
}

test.each([
  [{ granted: true }, 0],
  [{}, 1],
  [{ forgetsGrants: true }, 2],
])(
  'an outdated arm is noticed and updated; with %o the person is asked %i times',
  async (options, questions) => {
    const { arm, driver, updater, reports, ask, published, update } = await outdatedArm(options);
    await update();
    expect(arm.flash.get(14)).toEqual(published[1]!['firmware.bin']);
    // The set drops the repeats that come with every new percentage but keeps the order in which
    // the states first appeared.
    expect([...new Set(reports.map(({ state }) => state))]).toEqual([1, 2, 3, 4]);
    expect(ask).toHaveBeenCalledTimes(questions);
    await pass(100);
    expect([updater.details?.version.toUserString(), updater.doesNeedUpdate(), driver.hasStatus()]).toEqual([
      '1.2.0',
      false,
      true,
    ]);
  },
);

test('a failed downgrade leaves a working arm, and the next ordinary update installs the newest firmware', async () => {
  const { arm, driver, updater, update } = await outdatedArm({ granted: true });
  updater.downgradeMode = true;
  expect((await outcome(updater.getServerVersion())).toInternalString()).toBe('1.0.0.b32');
  // Golden is the first image to be written, so the update fails before the firmware image is
  // touched, and the arm can still move below.
  arm.trouble('FILE_WRITE', 'refuse', 3);
  await expect(update()).rejects.toThrow('golden');
  await outcome(driver.moveInc(5, 0, 0));
  updater.downgradeMode = false;
  await update();
  expect(arm.firmware).toEqual([1, 2, 0, 0]);
});

test('an update target that the arm does not have gets nothing', async () => {
  const { arm, link, updater } = await outdatedArm({ granted: true });
  await outcome(link.device.openEstablishedConnectionAdmin());
  expect([await outcome(updater.updateBrain(new Uint8Array(9), 5)), arm.log]).toEqual([false, []]);
});

test("another arm's admin port is not written to", async () => {
  const { arm, ask, update } = await outdatedArm({ granted: true });
  // The serial number read at connection no longer matches the admin port's, so the port is closed
  // and the person is asked, who declines.
  arm.serial += 1;
  ask.mockResolvedValue(false);
  await expect(update()).rejects.toMatchObject({ name: 'UpdateCanceled' });
  expect(arm.log).not.toContain('FILE_INIT');
});

/*
 * Drives the two vision utilities with a fake window and a fake launcher, and checks who gets told
 * what. The launcher is made once and then kept at module level, so registering comes before the
 * start-up call, and one test walks the whole life of the older utility in order. The dialog test
 * needs no launcher, only the two hooks on RCSettings.
 */
import { beforeEach, expect, it, vi } from 'vitest';
import { Platform } from '../platformInfo';
import { RCSettings } from '../settings';
import {
  closeVizSensor,
  initVisionUtility,
  openAIVisionUtility,
  openVIZSensor,
  registerVisionUtility,
} from './vision';

const utilityWindow = {} as MessageEventSource;

beforeEach(() => {
  RCSettings.TARGET_PLATFORM = 'Kelda';
});

it('hands over new configurations, and closes the app only when the utility itself asks for it', () => {
  const listeners: ((event: unknown) => void)[] = [];
  const page = {
    addEventListener: (_: string, listener: (event: unknown) => void) => listeners.push(listener),
    close: vi.fn(),
  };
  vi.stubGlobal('window', page);
  let send = (_config: string) => {};
  // `close` answers at once with the name that was opened, so the entry of the open sensor is
  // cleared before `close` returns.
  const launcher = {
    open: vi.fn(),
    changeName: vi.fn(),
    close: vi.fn((done: (name: string) => void) => done('Vision7')),
    openWindow: utilityWindow,
  };
  registerVisionUtility((onConfig) => {
    send = onConfig;
    return launcher;
  });
  initVisionUtility(Platform.ChromeOS);

  const changed = vi.fn();
  openVIZSensor({ config: '{}', name: 'Vision7', port: 7 }, changed);
  send('new');
  expect(changed).toHaveBeenCalledExactlyOnceWith('new');

  const tell = (data: unknown, source: unknown) => {
    for (const listener of listeners) listener({ data, source });
  };
  // A foreign window, no source at all, and the right window with another word must each leave the
  // app open.
  tell('close', {});
  tell('close', null);
  tell('open', utilityWindow);
  expect(page.close).not.toHaveBeenCalled();
  tell('close', utilityWindow);
  expect(page.close).toHaveBeenCalledOnce();

  // The close message has already ended the session, so this configuration reaches nobody and the
  // second close never gets to the launcher.
  send('late');
  closeVizSensor();
  expect(changed).toHaveBeenCalledOnce();
  expect(launcher.close).toHaveBeenCalledOnce();
});

it.each([
  [Platform.Unknown, true],
  [Platform.iOS, false],
])('on host %i the AI vision dialog opens: %s', (platform, opens) => {
  RCSettings.AIVisionUtility = vi.fn();
  RCSettings.userPrompts = { alert: vi.fn() };
  openAIVisionUtility({}, () => {}, platform);
  expect(RCSettings.AIVisionUtility).toHaveBeenCalledTimes(opens ? 1 : 0);
  expect(RCSettings.userPrompts.alert).toHaveBeenCalledTimes(opens ? 0 : 1);
});

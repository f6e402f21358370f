/*
 * Pins two rules of change events: a setting fires once per real change, and a callback may
 * unregister itself while the event fires.
 */
import { DispatcherEvent } from '@pelmora/basics';
import { expect, it, vi } from 'vitest';
import { RCSettingsClass } from './settings';

it('tells of a new value once, after it is stored', () => {
  const settings = new RCSettingsClass();
  // Reading the setting back inside the callback shows that the value was stored before the event
  // fired.
  const seen = vi.fn(() => settings.TARGET_LANGUAGE);
  settings.TARGET_LANGUAGE_EVENTS.registerCallback(seen);
  settings.TARGET_LANGUAGE = 'python';
  settings.TARGET_LANGUAGE = 'python';
  expect(seen).toHaveBeenCalledExactlyOnceWith('python');
  expect(seen).toHaveReturnedWith('python');
  // Values belong to the instance, so a new one starts from the defaults.
  expect(new RCSettingsClass().TARGET_LANGUAGE).toBe('cpp');
});

it('calls the others too when a callback removes itself', () => {
  const event = new DispatcherEvent<number>();
  const others = vi.fn();
  const once = () => event.unregisterCallback(once);
  event.registerCallback(once);
  event.registerCallback(others);
  event.fire(1);
  event.fire(2);
  expect(others).toHaveBeenCalledTimes(2);
});

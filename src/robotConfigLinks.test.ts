/*
 * Links the configuration once, then changes the project's state twice and fires one event,
 * checking after each step what `RCSettings` holds and that a generation set again to the same
 * value calls no callback.
 */
import { RCSettings } from '@pelmora/robot-config';
import { expect, test } from 'vitest';
import { appState } from './AppInfo';
import { GlobalEventSystem } from './GlobalEventSystem';
import { linkRobotConfig } from './robotConfigLinks';

test('the configuration follows the kind of project, and reloads nothing for an unchanged generation', async () => {
  // Not awaited: the listeners are in place before its first `await`, so the state set next
  // already reaches them.
  linkRobotConfig();
  await appState.setAppState({ mode: 'Text', lang: 'python', targetGen: 'Second' });
  expect(RCSettings).toMatchObject({
    TARGET_LANGUAGE: 'python',
    TARGET_MODE: 'Text',
    MOTOR_DIRECTION_NAMES_ENABLED: false,
    PNEUMATIC_CYLINDER_NAMES_ENABLED: false,
  });
  let generations = 0;
  RCSettings.TARGET_GENERATION_EVENTS.registerCallback(() => generations++);
  // In Blocks mode the language is only the code viewer's.
  await appState.setAppState({ mode: 'Blocks' });
  expect(RCSettings).toMatchObject({ TARGET_LANGUAGE: 'cpp', MOTOR_DIRECTION_NAMES_ENABLED: true });
  expect(generations).toBe(0);

  GlobalEventSystem.fireEvent('RightPanel.DisableCPPConversion', true);
  expect(RCSettings.CHECK_UNSUPPORTED_BLOCKS_ENABLED).toBe(true);
});

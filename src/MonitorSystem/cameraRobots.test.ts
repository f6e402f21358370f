// @vitest-environment jsdom
import { expect, test } from 'vitest';
import { monitorDataManager } from '.';
import { createSarvikMonitor } from './cameraRobots';

test("Sarvik's timer is shown once a live run tells it: a program on the robot never does", () => {
  const timer = () => createSarvikMonitor().getSensorValues().brainTimer?.value;
  // Sets brainTime to 0, which this monitor takes as no time known and not as zero seconds, hence
  // the dash.
  monitorDataManager.onReset();
  expect(timer()).toBe('–');
  monitorDataManager.brainTime = 2.5;
  expect(timer()).toBe('2.5');
});

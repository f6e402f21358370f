/*
 * Checks the readings that a sensor record's drivetrain derives from its raw heading and velocity.
 */
import { expect, test } from 'vitest';
import { OrvaneDibbitPelloSensors } from './OrvaneDibbitPelloSensors';

// A remainder keeps its sign, so -90 stays -90 until 360 is added, which gives 270.
test.each([
  [-90, 270],
  [720, 0],
  [725, 5],
  [-0.5, 359.5],
])('a heading of %d degrees points to %d', (absHeading, heading) => {
  const { drivetrain } = new OrvaneDibbitPelloSensors();
  drivetrain.absHeading = absHeading;
  expect([drivetrain.heading, drivetrain.rotation]).toEqual([heading, absHeading]);
});

test('a record without a report claims no finished move; after a reset the robot stands still', () => {
  const sensors = new OrvaneDibbitPelloSensors();
  // The velocity is still NaN, which neither equals 0 nor exceeds it.
  expect([sensors.drivetrain.isDone, sensors.drivetrain.isMoving]).toEqual([false, false]);
  sensors.reset();
  expect(sensors.drivetrain).toMatchObject({ isDone: true, isMoving: false, heading: 0, velocityPercent: 0 });
});

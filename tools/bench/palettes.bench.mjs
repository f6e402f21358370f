/** The blocks of a controller, whose drop-downs ask the robot's configuration. */
import { compareOpening, openWithHandles, serveBareLibrary, serveWithHandles } from './editors.mjs';
import { report } from './kit.mjs';

const ours = await openWithHandles(await serveWithHandles('kelda'));
const motors = ['Lift', 'Claw', 'Intake', 'Wrist', 'Turret', 'Roller', 'Hook', 'Tray'];
/**
 * All eight motors are added in one call, and the number that comes back is how often the palette
 * was rebuilt for them.
 */
const rebuilds = await ours.evaluate((names) => window.bench.addMotors(names), motors);
// A count of 0 would look better than the goal of 1, though the palette had missed the change.
if (rebuilds === 0) throw new Error('the palette did not follow the devices');
report('rebuilds of the palette for a burst of 8 device changes', rebuilds, 1, 'times', { digits: 0 });

const bare = await openWithHandles(await serveBareLibrary());
await compareOpening(
  'opening a project of 1,000 Kelda blocks, against the bare library',
  'kelda',
  ours,
  bare,
);
await ours.context().close();
await bare.context().close();

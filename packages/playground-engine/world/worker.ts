/** The world runs in a worker of its own, whose timers the browser does not slow down while the page is hidden. */
import type { FromWorld, ToWorld } from '../scene';
import { stepTime } from './geometry';
import { loadPhysics } from './physics';
import { World } from './World';

/** After a longer silence, in seconds, the world goes on from where it was and does not rush to catch up. */
const longestCatchUp = 0.5;

/** While the world is late, so many steps pass between two pictures: a page that draws holds up what program and world say. */
const lateSteps = 12;

const post = (message: FromWorld) => self.postMessage(message);

/** Meanwhile the page prepares its view. */
const physics = loadPhysics();

let world: World | undefined;
let hasNews = false;
let isFrameWanted = true;
/** Since the last frame. */
let unseenSteps = 0;

let last = 0;
let owed = 0;

/** As far as the clock and the running program let it. */
function goOn(running: World): void {
  const now = performance.now();
  owed = Math.min(longestCatchUp, owed + (now - last) / 1000);
  last = now;
  for (; owed >= stepTime && !running.isAwaitingProgram; owed -= stepTime) {
    hasNews = running.step() || hasNews;
    unseenSteps += 1;
  }
}

function keepTime(running: World): void {
  last = performance.now();
  setInterval(
    () => {
      goOn(running);
      if (!hasNews || !isFrameWanted || (owed >= stepTime && unseenSteps < lateSteps)) return;
      unseenSteps = 0;
      post({ frame: running.frame() });
      hasNews = isFrameWanted = false;
    },
    (stepTime * 1000) / 2,
  );
}

async function receive(message: ToWorld): Promise<void> {
  if ('wantsFrame' in message) {
    isFrameWanted = true;
    return;
  }
  if ('scene' in message) {
    await physics;
    world = new World({
      ...message,
      tell: (told) => post({ message: told }),
      onSetup: (setup) => post({ setup }),
    });
    keepTime(world);
  } else if ('command' in message) world?.receive(message.command);
  else world?.control(message);
  hasNews = true;
  // A program that has just dealt with one moment need not wait for the timer to hear of the next.
  if (world) goOn(world);
}

let turn = Promise.resolve();
self.onmessage = ({ data }: MessageEvent<ToWorld>) => {
  turn = turn.then(() => receive(data)).catch(reportError);
};

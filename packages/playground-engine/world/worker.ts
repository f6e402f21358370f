/** The world runs in a worker of its own, whose timers the browser does not slow down while the page is hidden. */
import type { FromWorld, ToWorld } from '../scene';
import { stepTime } from './geometry';
import { loadPhysics } from './physics';
import { World } from './World';

/** After a longer silence, in seconds, the world goes on from where it was and does not rush to catch up. */
const longestCatchUp = 0.5;

const post = (message: FromWorld) => self.postMessage(message);

/** Meanwhile the page prepares its view. */
const physics = loadPhysics();

let world: World | undefined;
let hasNews = false;

function keepTime(running: World): void {
  let last = performance.now();
  let owed = 0;
  setInterval(
    () => {
      const now = performance.now();
      owed = Math.min(longestCatchUp, owed + (now - last) / 1000);
      last = now;
      for (; owed >= stepTime; owed -= stepTime) hasNews = running.step() || hasNews;
      if (hasNews) post({ frame: running.frame() });
      hasNews = false;
    },
    (stepTime * 1000) / 2,
  );
}

async function receive(message: ToWorld): Promise<void> {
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
}

let turn = Promise.resolve();
self.onmessage = ({ data }: MessageEvent<ToWorld>) => {
  turn = turn.then(() => receive(data)).catch(reportError);
};

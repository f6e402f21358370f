/*
 * Scores how much of the castle's weight has left a round island. `step` marks pieces beyond the
 * edge as fallen and decides whether the run is over, while `settle` carries on the sinking of
 * pieces and robot. Both work on the pieces' own `isLying` and `z`, from which the weight is also
 * counted.
 */
import type { Stat } from '../scene';
import type { Field, Rules } from '../world/Field';
import { ahead, headingTo, rounded } from '../world/geometry';

/** What has sunk this far is out of sight, in millimetres. */
const depth = 420;
const middle = { x: 0, y: 0 };

/** Faster and faster. */
const sunkFurther = (z: number) => Math.max(-depth, z * 1.12 - 2);

/** Push the castle off the island without falling off. The weight counts, and the time. */
export function keepsmash(field: Field): Rules {
  const { robot, scene } = field;
  const castle = field.physics.pieces.filter(({ thing }) => thing.mass);
  const isOff = ({ x, y }: { x: number; y: number }) => Math.hypot(x, y) > scene.size / 2;
  const weight = () => castle.reduce((sum, { isLying, thing }) => sum + (isLying ? 0 : (thing.mass ?? 0)), 0);
  const stats = (): Stat[] => [['engine.weight', weight()]];

  function end(title: string, isSuccess: boolean): void {
    const metadata = { weightPushed: weight(), runTime: rounded(field.time, 1) };
    field.conclude(
      {
        title,
        isSuccess,
        stats: [...stats(), ['engine.time', field.time.toFixed(1)]],
        offersCertificate: true,
      },
      { kind: 'runFinished', score: { score: weight(), metadata } },
    );
  }

  return {
    isGame: true,
    stats,
    step() {
      // Lifting to 0 makes the piece count as pushed and gives `settle` its starting height.
      for (const piece of castle) if (piece.isLying && isOff(piece)) piece.lift(0);
      // Tested before the robot's own fall, so clearing the island and falling off in the same
      // step is a success.
      if (castle.every(({ isLying }) => !isLying)) end('engine.islandCleared', true);
      else if (isOff(robot)) end('engine.fellOff', false);
    },
    settle() {
      const falling = castle.filter(({ isLying, z }) => !isLying && z !== null);
      for (const piece of falling) {
        // The depth grows from 0 to 2, then 4.24, then about 6.75.
        const z = sunkFurther(piece.z ?? 0);
        // A height of null takes the piece out of `falling` for good, so `settle` can come to
        // return false.
        piece.z = z > -depth ? z : null;
        piece.moveTo(ahead(piece, headingTo(middle, piece), 7));
      }
      const isSinking = isOff(robot) && robot.z > -depth;
      if (isSinking) robot.z = sunkFurther(robot.z);
      return isSinking || falling.length > 0;
    },
    onStop: () => end('engine.runOver', weight() > 0),
  };
}

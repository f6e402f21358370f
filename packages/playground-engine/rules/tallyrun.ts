import type { Stat } from '../scene';
import type { Field, Rules } from '../world/Field';
import { ahead, contains, distanceBetween, reachOf, rounded } from '../world/geometry';
import type { Piece } from '../world/physics';

/** In seconds. */
const matchTime = 60;
const points = { floorGoal: 2, highGoal: 5 };
/** The intake takes what lies this near to it, in millimetres. */
const intakeReach = 90;
/** The share of its travel from which the arm reaches over the rim of a high goal. */
const highEnough = 0.7;

/**
 * Carry game elements to a goal, against the clock. The intake takes one element while it spins forward with the arm down,
 * and lets it go in reverse: into a high goal if the arm is up before one, else onto the floor.
 */
export function tallyrun(field: Field): Rules {
  const { robot, physics, scene } = field;
  const elements = physics.pieces.filter(({ thing }) => thing.mass);
  const highGoals = physics.pieces.filter(({ thing }) => thing.role === 'highGoal');
  const inHighGoals: Piece[] = [];
  let held: Piece | undefined;

  const gapTo = (piece: Piece) => distanceBetween(piece, robot.pointAt(0)) - reachOf(piece.thing);
  const countOnFloor = () =>
    elements.filter((piece) => piece.isLying && field.zones.some((zone) => contains(zone, piece))).length;
  const score = () => countOnFloor() * points.floorGoal + inHighGoals.length * points.highGoal;
  const stats = (): Stat[] => [
    ['engine.score', score()],
    ['engine.timeLeft', Math.max(0, Math.ceil(matchTime - field.time))],
  ];

  function release(piece: Piece): void {
    const goal = highGoals.find((each) => gapTo(each) <= intakeReach * 2);
    if (goal && robot.armHeight >= highEnough) {
      piece.lift(goal.thing.height - 30 + inHighGoals.length * 12);
      piece.moveTo(ahead(goal, inHighGoals.length * 137, reachOf(goal.thing) * 0.35));
      inHighGoals.push(piece);
      field.playSound('chime');
    } else {
      // Where there is no room before the robot, the element stays in the intake.
      const reach = reachOf(piece.thing);
      const obstacle = physics.look(robot, robot.heading, robot.body.radius + reach * 2);
      if (obstacle && !obstacle.piece.thing.mass) return;
      piece.putDown(robot.pointAt(0, reach + 4));
    }
    held = undefined;
  }

  function end(title: string): void {
    const metadata = { runTime: rounded(Math.min(matchTime, field.time), 1) };
    field.conclude(
      { title, isSuccess: score() > 0, stats: stats() },
      { kind: 'skillsScore', score: { ...scene.competition, score: score(), metadata } },
    );
  }

  return {
    isGame: true,
    stats,
    step() {
      const spin = robot.intake?.velocity ?? 0;
      if (spin > 0 && robot.armHeight < 1 - highEnough) {
        held ??= elements.find((piece) => piece.isLying && gapTo(piece) <= intakeReach);
      }
      if (held) {
        held.lift(25 + robot.armHeight * robot.body.radius * 1.5);
        held.moveTo(robot.pointAt(0, 30 - robot.armHeight * robot.body.radius * 0.6));
        held.heading = robot.heading;
        if (spin < 0) release(held);
      }
      if (field.time >= matchTime) end('engine.timeUp');
    },
    onStop: () => end('engine.runOver'),
  };
}

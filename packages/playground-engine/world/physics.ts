/** Collisions, pushing and rays on a floor seen from above. The one place that knows the physics library. */
import Rapier from '@dimforge/rapier2d-compat';
import type { Point, Thing } from '../scene';
import { ahead, distanceBetween, headingTo, radians, stepTime } from './geometry';

export async function loadPhysics(): Promise<void> {
  await Rapier.init();
  // Browsers compile a step when it is first called, and that takes longer than all the rest.
  const world = new Rapier.World({ x: 0, y: 0 });
  world.step();
  world.free();
}

/** The library allows for an error of a thousandth of this many millimetres. */
const lengthUnit = 300;
/** The floor holds a pushed thing back so that it comes to rest within a fraction of a second. */
const floorDrag = 7;
/** Things that are this near count as touching the robot, in millimetres. */
const touchGap = 2;

/** A thing of the scene where it is now. */
export class Piece {
  x: number;
  y: number;
  heading = 0;
  /** Above the floor; null while it is out of sight. */
  z: number | null = 0;
  /** Whether it lies on the floor, and is not carried, put away or falling. */
  isLying = true;

  constructor(
    readonly thing: Thing,
    private readonly body: Rapier.RigidBody | undefined,
  ) {
    this.x = thing.x;
    this.y = thing.y;
  }

  /** Nothing collides with it until it is put down. */
  lift(z: number | null): void {
    this.isLying = false;
    this.z = z;
    this.body?.setEnabled(false);
  }

  moveTo({ x, y }: Point): void {
    this.x = x;
    this.y = y;
  }

  putDown(point: Point): void {
    this.moveTo(point);
    this.isLying = true;
    this.z = 0;
    this.body?.setTranslation({ x: point.x, y: point.y }, true);
    this.body?.setLinvel({ x: 0, y: 0 }, true);
    this.body?.setEnabled(true);
  }

  /** For things that move of their own accord. */
  walk(heading: number, speed: number): void {
    this.body?.setRotation(-radians(heading), true);
    this.body?.setAngvel(0, true);
    this.body?.setLinvel(ahead({ x: 0, y: 0 }, heading, speed), true);
  }

  follow(): void {
    if (!this.body || !this.isLying || this.body.isSleeping()) return;
    this.moveTo(this.body.translation());
    this.heading = -this.body.rotation() / radians(1);
  }
}

export class Physics {
  readonly pieces: Piece[];
  private readonly movable: Piece[];
  private readonly world = new Rapier.World({ x: 0, y: 0 });
  private readonly byCollider = new Map<number, Piece>();
  private readonly robot: Rapier.RigidBody;
  private readonly feeler: Rapier.Ball;

  /** The robot is round, so that it can turn wherever it stands, and heavier than all that it may push. */
  constructor(things: Thing[], start: Point, radius: number) {
    const { world } = this;
    world.timestep = stepTime;
    world.lengthUnit = lengthUnit;
    this.pieces = things.map((thing) => this.add(thing));
    this.movable = this.pieces.filter(({ thing }) => thing.mass);
    const heaviest = Math.max(1, ...things.map(({ mass }) => mass ?? 0));
    this.robot = world.createRigidBody(
      Rapier.RigidBodyDesc.dynamic().setTranslation(start.x, start.y).lockRotations().setCanSleep(false),
    );
    world.createCollider(Rapier.ColliderDesc.ball(radius).setMass(heaviest * 5), this.robot);
    this.feeler = new Rapier.Ball(radius + touchGap);
    // Rays only hit bodies that were there in the last physics step.
    world.step();
  }

  private add(thing: Thing): Piece {
    if (thing.isPassable) return new Piece(thing, undefined);
    const kind = thing.mass
      ? Rapier.RigidBodyDesc.dynamic().setLinearDamping(floorDrag).setAngularDamping(floorDrag)
      : Rapier.RigidBodyDesc.fixed();
    const body = this.world.createRigidBody(kind.setTranslation(thing.x, thing.y));
    const shape =
      'radius' in thing
        ? Rapier.ColliderDesc.ball(thing.radius)
        : Rapier.ColliderDesc.cuboid(thing.width / 2, thing.depth / 2);
    const piece = new Piece(thing, body);
    this.byCollider.set(this.world.createCollider(shape.setMass(thing.mass ?? 1), body).handle, piece);
    return piece;
  }

  /** The robot tries to go so far in this step. Answers where it has got to. */
  step(heading: number, distance: number): Point {
    this.robot.setLinvel(ahead({ x: 0, y: 0 }, heading, distance / stepTime), true);
    this.world.step();
    for (const piece of this.movable) piece.follow();
    return this.robot.translation();
  }

  /** The first thing in that direction. */
  look(from: Point, heading: number, range: number): { piece: Piece; distance: number } | undefined {
    const ray = new Rapier.Ray({ x: from.x, y: from.y }, ahead({ x: 0, y: 0 }, heading, 1));
    const hit = this.world.castRay(ray, range, true, undefined, undefined, undefined, this.robot);
    const piece = hit && this.byCollider.get(hit.collider.handle);
    return piece?.isLying && hit ? { piece, distance: hit.timeOfImpact } : undefined;
  }

  /** The headings at which the robot touches something. */
  touches(): number[] {
    const middle = this.robot.translation();
    const touched: Rapier.Collider[] = [];
    this.world.intersectionsWithShape(middle, 0, this.feeler, (collider) => {
      if (this.byCollider.get(collider.handle)?.isLying) touched.push(collider);
      return true;
    });
    return touched.flatMap((collider) => {
      const point = collider.projectPoint(middle, true)?.point;
      return point && distanceBetween(middle, point) > 0 ? [headingTo(middle, point)] : [];
    });
  }

  /** The library's memory is not collected by itself. */
  free(): void {
    this.world.free();
  }
}

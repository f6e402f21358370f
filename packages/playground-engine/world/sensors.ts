/** The robot's senses. Where a sensor sits follows from its name. */

import { clamp } from '@pelmora/basics';
import type { CameraObject, DeviceRecord, Readings, RobotDevice } from '../protocol';
import { brightnessOf, colorCodeOf, hueOf, type Rgb, rgbOf } from './colors';
import type { Field } from './Field';
import {
  ahead,
  asHeading,
  bearingOf,
  contains,
  distanceBetween,
  headingTo,
  radians,
  reachOf,
  rounded,
  stepTime,
} from './geometry';
import type { Piece } from './physics';
import { motorSpeed } from './Robot';

/** How far a distance sensor sees, and what it reads when it finds nothing. */
const distanceRange = 3000;
/** How far an eye sees colours, and how near it calls near. */
const eyeRange = 300;
/**
 * Counted from the robot's rim, as eyeRange is: before() adds the body's radius to the ray's range
 * and takes it off the hit again.
 */
export const nearRange = 70;
/**
 * The opening is the full angle in degrees, so 37 to either side. The range is compared with the
 * depth along the line of view, not with the straight distance.
 */
const camera = { width: 320, height: 240, opening: 74, range: 2500 };

const looksDown = ({ name }: RobotDevice) => /down|bottom/i.test(name);
/**
 * The first match wins, so a name with both "rear" and "left" gives -90. A name without a side
 * looks straight ahead.
 */
const bearingByName = ({ name }: RobotDevice) =>
  /left/i.test(name) ? -90 : /right/i.test(name) ? 90 : /rear|back/i.test(name) ? 180 : 0;

/** Whether nothing stands between the robot and the piece. */
export function isInSight({ robot, physics }: Field, piece: Piece): boolean {
  // The ray ends at the piece's middle, so what stands behind the piece is not found. Passable
  // pieces have no body to hit; with nothing in the way they count as seen.
  const hit = physics.look(robot, headingTo(robot, piece), distanceBetween(robot, piece));
  // A lower thing in front hides nothing: over one of height 50 a piece of 100 is seen, over one
  // of 100 it is not.
  return !hit || hit.piece === piece || hit.piece.thing.height < piece.thing.height;
}

/** What one device has to remember. */
interface Memory {
  /** Of an eye's lamp, in percent. */
  light: number;
  zero: number;
  /**
   * Kept with its velocity, so that a second reading within the same step can repeat it.
   */
  lastDistance?: { distance: number; time: number; velocity: number };
  objects: CameraObject[];
}

/**
 * Readings are worked out from the field at the moment of the call. Only what must outlast a call
 * is kept, by port, so that two devices of one type do not mix.
 */
export class Sensors {
  private readonly memories = new Map<number, Memory>();

  constructor(private readonly field: Field) {}

  /**
   * The entry is stored before it is handed out, so callers change the memory by writing to the
   * answer, as distance() and takeSnapshot() do.
   */
  memoryOf(port: number): Memory {
    const memory = this.memories.get(port) ?? { light: 0, zero: 0, objects: [] };
    this.memories.set(port, memory);
    return memory;
  }

  /**
   * Undefined for a type that has no reading here, and for a motor whose port is not among the
   * robot's motors.
   */
  read(device: RobotDevice): Partial<DeviceRecord> | undefined {
    const { robot } = this.field;
    switch (device.type) {
      case 'drivetrain':
        return {
          heading: asHeading(robot.heading - robot.headingZero),
          rotation: rounded(robot.heading - robot.rotationZero, 2),
          velocity: rounded(robot.drivetrain.velocity),
          isMoving: robot.drivetrain.isMoving,
          isDone: robot.drivetrain.isDone,
        };
      case 'motor':
        return this.motor(device);
      case 'bumper': {
        // Two bumpers share the front, and both feel what is straight ahead.
        const side = bearingByName(device);
        // From and to in degrees. A left bumper covers -75 to 12 and a right one -12 to 75, so 5
        // lies in both; a plain front one covers -75 to 75, a rear one 105 to 255.
        const [from, to] = side === -90 ? [-75, 12] : side === 90 ? [-12, 75] : [side - 75, side + 75];
        return { state: robot.isTouching(from, to) ? 1 : 0 };
      }
      case 'distance':
        return this.distance(device);
      case 'optical':
      case 'color':
      case 'eye':
        return this.eye(device);
      case 'line':
      case 'linetracker':
        return { reflectivity: rounded(brightnessOf(this.field.floor.colorAt(robot.pointAt(0)))) };
      case 'location':
      case 'gps':
        return { x: rounded(robot.x), y: rounded(robot.y), angle: asHeading(robot.heading) };
      case 'rotation': {
        // It sits on the arm's shaft.
        const position = rounded((robot.arm?.angle ?? 0) - this.memoryOf(device.port).zero, 2);
        const velocity = rounded(((robot.arm?.velocity ?? 0) / 100) * motorSpeed);
        // The position counts on over full turns, the angle wraps: 450 gives 90, and -90 gives
        // 270.
        return { position, angle: asHeading(position), velocity };
      }
      case 'aivision':
        // Reading does not look again. The objects stay those of the last takeSnapshot(), and are
        // an empty list before the first.
        return { objects: this.memoryOf(device.port).objects };
      default:
        return undefined;
    }
  }

  private motor({ port }: RobotDevice): Readings['motor'] | undefined {
    const motor = this.field.robot.motors.find(({ device }) => device.port === port);
    if (!motor) return undefined;
    const { angle, zero, velocity, isMoving, isDone } = motor;
    // Follows from the speed alone: a velocity of 100 or -100 gives 1.2.
    const current = rounded(Math.abs(velocity) * 0.012, 2);
    return { position: rounded(angle - zero, 2), velocity: rounded(velocity), current, isMoving, isDone };
  }

  private distance(device: RobotDevice): Readings['distance'] {
    const { robot, physics, time } = this.field;
    const bearing = bearingByName(device);
    // Rays start in the robot's middle, so its radius is added to the range here and subtracted
    // from the hit below.
    const hit = physics.look(robot, robot.heading + bearing, distanceRange + robot.body.radius);
    const distance = hit ? Math.max(0, hit.distance - robot.body.radius) : distanceRange;
    const memory = this.memoryOf(device.port);
    const last = memory.lastDistance;
    // Several readings may come in one step. Without this check the second would divide by a time
    // difference of zero and lose the velocity. Half a step leaves room for rounding errors in the
    // time.
    if (!last || Math.abs(time - last.time) > stepTime / 2) {
      // Millimetres become metres per second, positive while the gap shrinks: from 300 to 290
      // within one step of 1/60 s gives 0.6.
      const velocity = last && hit ? (last.distance - distance) / 1000 / Math.abs(time - last.time) : 0;
      memory.lastDistance = { distance, time, velocity };
    }
    // Half the thing's longest side against its distance. With a half side of 25, a distance of
    // 200 gives 0.125 and size 1, 100 gives 0.25 and size 2, 50 gives 0.5 and size 3. The lower
    // bound of 1 avoids dividing by zero on contact.
    const breadth = hit ? reachOf(hit.piece.thing) / Math.max(distance, 1) : 0;
    return {
      distance: rounded(distance),
      isObjectFound: hit ? 1 : 0,
      velocity: rounded(memory.lastDistance?.velocity ?? 0, 2),
      size: !hit ? 0 : breadth < 0.15 ? 1 : breadth < 0.5 ? 2 : 3,
    };
  }

  private eye(device: RobotDevice): Readings['optical'] {
    const { rgb, isNear } = looksDown(device) ? this.below() : this.before(bearingByName(device));
    // A lamp at 100 percent makes the factor 1.5: a brightness of 60 reads 90, and one of 80 is
    // capped at 100. Colour and hue do not change with it.
    const lamp = 1 + this.memoryOf(device.port).light / 200;
    return {
      color: colorCodeOf(rgb),
      isNearObject: isNear ? 1 : 0,
      brightness: rounded(Math.min(100, brightnessOf(rgb) * lamp)),
      hue: hueOf(rgb),
      rgb,
    };
  }

  /** The eye sits ahead of the pen, so that it does not see the line that is just being drawn. */
  private below(): { rgb: Rgb; isNear: boolean } {
    const { robot, physics, floor, scene } = this.field;
    const point = ahead(robot, robot.heading, robot.body.radius * 0.6);
    // Passable pieces have no body, so a ray would miss them. The piece's present x and y replace
    // those in the thing, which are where it started.
    const piece = physics.pieces.find(
      ({ thing, x, y, isLying }) => thing.isPassable && isLying && contains({ ...thing, x, y }, point),
    );
    if (piece) return { rgb: rgbOf(piece.thing.color), isNear: true };
    // The island is a circle around the origin. With a size of 2000, the point (800, 700) is about
    // 1063 away and therefore over water.
    const isOverWater = scene.isIsland && Math.hypot(point.x, point.y) > scene.size / 2;
    return { rgb: isOverWater ? rgbOf(scene.backdrop) : floor.colorAt(point), isNear: false };
  }

  private before(bearing: number): { rgb: Rgb; isNear: boolean } {
    const { robot, physics } = this.field;
    const hit = physics.look(robot, robot.heading + bearing, robot.body.radius + eyeRange);
    if (!hit) return { rgb: [0, 0, 0], isNear: false };
    return { rgb: rgbOf(hit.piece.thing.color), isNear: hit.distance - robot.body.radius <= nearRange };
  }

  /** The game elements before the camera, the largest first. */
  takeSnapshot(port: number): void {
    const { robot, physics } = this.field;
    // The distance, in pixels, at which the picture's width just fills the opening: 160 /
    // tan(37°), about 212. Sizes and offsets below are scaled by focus / depth.
    const focus = camera.width / 2 / Math.tan(radians(camera.opening / 2));
    const lensHeight = robot.body.radius;
    this.memoryOf(port).objects = physics.pieces
      .flatMap((piece): CameraObject[] => {
        const { role, mass, height: tall } = piece.thing;
        const bearing = bearingOf(robot, piece);
        // The part of the distance along the line of view. Things at the same depth are drawn to
        // the same scale, also towards the picture's edges.
        const depth = distanceBetween(robot, piece) * Math.cos(radians(bearing));
        const isShown = Math.abs(bearing) <= camera.opening / 2 && depth <= camera.range;
        // Things without a role or a mass are left out, and so are carried ones. The sight check
        // stands last, so that a ray is cast only for pieces that pass the rest.
        if (!role || !mass || !piece.isLying || !isShown || !isInSight(this.field, piece)) return [];
        const width = rounded(Math.min(camera.width, (2 * reachOf(piece.thing) * focus) / depth));
        const height = rounded(Math.min(camera.height, (tall * focus) / depth));
        const centerX = rounded(camera.width / 2 + Math.tan(radians(bearing)) * focus);
        // Positive when the thing's middle is below the lens, as y grows downwards. A lens at 100,
        // a height of 50 and a depth of 500 give 75 * 212 / 500, about 32 pixels below the centre.
        const drop = ((lensHeight - tall / 2) * focus) / depth;
        const centerY = rounded(clamp(camera.height / 2 + drop, 0, camera.height));
        const originX = Math.max(0, rounded(centerX - width / 2));
        const originY = Math.max(0, rounded(centerY - height / 2));
        return [{ id: role, width, height, centerX, centerY, originX, originY }];
      })
      .sort((a, b) => b.width * b.height - a.width * a.height);
  }
}

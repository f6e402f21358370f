/*
 * Runs a survival game in which one battery decides how long the robot lasts. Each `step` moves
 * the enemies first, takes their attack and the other drains from the battery, and then wakes the
 * robot or ends the run if need be. `obey` turns program commands into drives or into actions that
 * change the battery, the stored minerals and the experience, while `read` reports that same state
 * with what is seen and smelled. Level and capacity are computed from the experience, so nothing
 * has to keep them in step.
 */
import type { DeviceCommand, Readings, RobotDevice, Sighting } from '../protocol';
import type { Point, Stat, Zone } from '../scene';
import type { Field, Rules } from '../world/Field';
import {
  bearingOf,
  contains,
  distanceBetween,
  headingTo,
  numberIn,
  reachOf,
  rounded,
  stepTime,
} from '../world/geometry';
import type { Leg } from '../world/Mover';
import type { Piece } from '../world/physics';
import { isInSight } from '../world/sensors';

/** In millimetres, and the opening of the camera in degrees. */
const ranges = { sight: 1000, opening: 40, smell: 800, grip: 120, absorb: 250, chase: 650, bite: 40 };
/** What the battery loses in a second, in percent. */
const drain = { idle: 0.6, moving: 0.6, hazard: 5, perEnemyLevel: 2 };
const experience = { used: 2, delivered: 5, perEnemyLevel: 5, perLevel: 20 };
const secondsPerDay = 20;
/** On standby the days pass so many times faster, and the battery lasts twice as long. */
const standbyPace = 12;
const enemyHealth = 30;
/** A beaten enemy is back after so many seconds, one level stronger. */
const enemyRest = 20;
const actionTime = 0.3;

/** What programs call the things, and what the robot's senses call them. */
const names: Record<string, string> = { minerals: 'Minerals', enemy: 'Hostile', base: 'Base' };

/**
 * `piece` moves about, while the position in `piece.thing` serves as the enemy's home. `backAt` is
 * a moment in field time and matters only while the enemy is beaten.
 */
interface Enemy {
  piece: Piece;
  level: number;
  health: number;
  course: number;
  backAt: number;
}

/** Stay alive for as many days as possible: minerals charge the battery, enemies and hazards drain it. */
export class Dustrun implements Rules {
  readonly isGame = true;
  private battery = 100;
  private exp = 0;
  private seconds = 0;
  private isUnderAttack = false;
  /**
   * The hibernate command that is still unanswered. Its being set is what puts the robot on
   * standby.
   */
  private standby: DeviceCommand | undefined;
  /**
   * Used as a stack: the mineral stored last is the first to be used or dropped.
   */
  private readonly stored: Piece[] = [];
  private readonly minerals: Piece[];
  private readonly enemies: Enemy[];
  private readonly base: Zone;

  constructor(private readonly field: Field) {
    const withRole = (role: string) => field.physics.pieces.filter(({ thing }) => thing.role === role);
    this.minerals = withRole('Minerals');
    this.enemies = withRole('Hostile').map((piece) => ({
      piece,
      level: 1,
      health: enemyHealth,
      course: field.random() * 360,
      backAt: 0,
    }));
    // Without a base zone, a circle of radius 0 at the middle takes its place, so the other
    // methods need no check for a missing base.
    this.base = field.zones.find(({ role }) => role === 'Base') ?? { role: 'Base', x: 0, y: 0, radius: 0 };
  }

  /**
   * With 45 experience the level is 1 + floor(45 / 20) = 3, and the capacity is then 4.
   */
  private get level(): number {
    return 1 + Math.floor(this.exp / experience.perLevel);
  }
  private get capacity(): number {
    return 1 + this.level;
  }
  private get days(): number {
    return rounded(this.seconds / secondsPerDay, 1);
  }

  stats(): Stat[] {
    return [
      ['engine.battery', `${Math.ceil(this.battery)} %`],
      ['engine.days', this.days.toFixed(1)],
      ['engine.minerals', `${this.stored.length} / ${this.capacity}`],
      ['engine.level', this.level],
      ['engine.experience', this.exp],
    ];
  }

  step(): void {
    const { robot, zones } = this.field;
    const passed = stepTime * (this.standby ? standbyPace : 1);
    const attack = this.enemies.reduce((sum, enemy) => sum + this.moveEnemy(enemy), 0);
    // The event is told when an attack begins, not again on each step while it lasts.
    if (attack > 0 && !this.isUnderAttack) this.field.feedback('underAttack', 'ai');
    this.isUnderAttack = attack > 0;
    const isInHazard = zones.some((zone) => zone.role === 'Hazard' && contains(zone, robot));
    // On standby at rest this gives 0.3 × 12 = 3.6 percent a second instead of 0.6, for 12 times
    // the days. `harm` is multiplied by the plain `stepTime`, so hazards and bites are not sped
    // up.
    const use = (this.standby ? drain.idle / 2 : drain.idle) + (robot.drivetrain.isMoving ? drain.moving : 0);
    const harm = (isInHazard ? drain.hazard : 0) + attack * drain.perEnemyLevel;
    this.battery = Math.max(0, this.battery - use * passed - harm * stepTime);
    this.seconds += passed;
    // Checked after the drain, so that the new battery value is compared with the one the
    // hibernate command asked to be woken at.
    if (this.standby && (this.isUnderAttack || this.battery <= numberIn(this.standby.param, 'battery'))) {
      this.wake();
    }
    if (this.battery === 0) this.end('engine.batteryEmpty');
  }

  onStop(): void {
    this.end('engine.runOver');
  }

  private wake(): void {
    if (this.standby) this.field.answer(this.standby);
    this.standby = undefined;
  }

  /**
   * A waiting hibernate command is answered before the run is concluded. `slice(1)` leaves out the
   * battery, the first of the stats.
   */
  private end(title: string): void {
    this.wake();
    this.field.conclude(
      { title, isSuccess: this.exp > 0, stats: this.stats().slice(1), offersCertificate: true },
      { kind: 'runFinished', score: { score: this.exp, metadata: { daysAlive: this.days, xp: this.exp } } },
    );
  }

  private gapTo(piece: Piece): number {
    const { robot } = this.field;
    return distanceBetween(robot, piece) - robot.body.radius - reachOf(piece.thing);
  }

  /** It strolls near its home, and goes for a robot that is not in the base. Answers the strength of its attack. */
  private moveEnemy(enemy: Enemy): number {
    const { piece } = enemy;
    const { robot, random, time } = this.field;
    if (!piece.isLying) {
      // A beaten enemy returns only when its rest is over and the robot is at least 650 mm from
      // its home. Its second life is at level 2 with 60 health.
      if (time < enemy.backAt || distanceBetween(robot, piece.thing) < ranges.chase) return 0;
      enemy.level += 1;
      enemy.health = enemyHealth * enemy.level;
      piece.putDown(piece.thing);
    }
    const gap = this.gapTo(piece);
    const isChasing = gap < ranges.chase && !contains(this.base, robot);
    // A chase sets the course straight at the robot. Otherwise an enemy more than 500 mm from home
    // turns back, and one nearer sways by up to 6 degrees a step.
    if (isChasing) enemy.course = headingTo(piece, robot);
    else if (distanceBetween(piece, piece.thing) > 500) enemy.course = headingTo(piece, piece.thing);
    else enemy.course += (random() - 0.5) * 12;
    // A biting enemy stands still and returns its level, which `step` multiplies by 2: a level 3
    // enemy costs 6 percent a second.
    const isBiting = isChasing && gap <= ranges.bite;
    piece.walk(enemy.course, isBiting ? 0 : isChasing ? 190 : 80);
    return isBiting ? enemy.level : 0;
  }

  private sighting(Name: string, point: Point, Distance: number): Sighting {
    const Angle = rounded(bearingOf(this.field.robot, point));
    return {
      Name,
      Angle,
      Distance: Math.max(0, rounded(Distance)),
      X: rounded(point.x),
      Y: rounded(point.y),
    };
  }

  /** All that the robot might see or smell, the nearest first. */
  private surroundings(): { sighting: Sighting; isSeen: boolean; isSmelled: boolean }[] {
    const { physics, zones, robot } = this.field;
    const inView = ({ Angle, Distance }: Sighting) =>
      Distance <= ranges.sight && Math.abs(Angle) <= ranges.opening / 2;
    const pieces = physics.pieces.flatMap((piece) => {
      const { role } = piece.thing;
      // Lifted pieces, such as stored minerals and beaten enemies, are left out here, as are
      // things without a role.
      if (!role || !piece.isLying || this.gapTo(piece) > ranges.sight) return [];
      const enemy = this.enemies.find((each) => each.piece === piece);
      const sighting = this.sighting(role, piece, this.gapTo(piece));
      if (enemy) Object.assign(sighting, { health: enemy.health, level: enemy.level });
      // Smell works in all directions up to 800 mm, while sight needs the thing within 20 degrees
      // of straight ahead and nothing in the way.
      const isSmelled = role !== 'Obstacle' && sighting.Distance <= ranges.smell;
      return [{ sighting, isSeen: inView(sighting) && isInSight(this.field, piece), isSmelled }];
    });
    const places = zones.map((zone) => {
      const sighting = this.sighting(zone.role, zone, distanceBetween(robot, zone) - reachOf(zone));
      return { sighting, isSeen: inView(sighting), isSmelled: false };
    });
    return [...pieces, ...places].sort((a, b) => a.sighting.Distance - b.sighting.Distance);
  }

  /**
   * Measured to the middle of the base, unlike the zones in `surroundings`, which are measured to
   * their edge. A drive home therefore ends inside the base.
   */
  private get home(): Sighting {
    return this.sighting('Base', this.base, distanceBetween(this.field.robot, this.base));
  }

  read({ type }: RobotDevice): Readings['ai'] | undefined {
    if (type !== 'ai') return undefined;
    const { robot } = this.field;
    const around = this.surroundings();
    const those = (sense: 'isSeen' | 'isSmelled') => ({
      objectsDetected: around.filter((each) => each[sense]).map(({ sighting }) => sighting),
    });
    return {
      battery: Math.ceil(this.battery),
      mineralsStored: this.stored.length,
      capacity: this.capacity,
      level: this.level,
      exp: this.exp,
      isUnderAttack: this.isUnderAttack,
      base: this.home,
      player: { X: rounded(robot.x), Y: rounded(robot.y) },
      vision: those('isSeen'),
      smell: those('isSmelled'),
    };
  }

  /**
   * False means that the command is not one of this game's and has not been answered here.
   */
  obey(command: DeviceCommand): boolean {
    const { field } = this;
    if (command.device === 'drivetrain' && ['driveTo', 'turnTo', 'goTo'].includes(command.command)) {
      field.robot.drivetrain.begin(command, this.wayTo(command));
      return true;
    }
    if (command.device !== 'Dustrun') return false;
    if (command.command !== 'hibernate') {
      this.act(command.command);
      field.answerAfter(actionTime, command);
    } else if (this.standby) field.answer(command);
    else {
      field.robot.halt();
      // The answer is held back until `wake`, so a program that waits for this command waits as
      // long as the standby lasts.
      this.standby = command;
    }
    return true;
  }

  /** The way to the nearest thing of a kind that the robot knows of. It always knows where its base is. */
  private wayTo({ command, param }: DeviceCommand): Leg[] {
    const name = names[String(param?.object)];
    const target =
      name === 'Base'
        ? this.home
        : this.surroundings().find(
            ({ sighting, isSeen, isSmelled }) => sighting.Name === name && (isSeen || isSmelled),
          )?.sighting;
    // With an unknown kind, or nothing of that kind in sight or smell, the drivetrain gets a
    // motion without legs.
    if (!target) return [];
    const turn: Leg = { axis: 'turn', amount: bearingOf(this.field.robot, { x: target.X, y: target.Y }) };
    // Stops 20 mm short of a piece: a gap of 300 gives a drive of 280. Something nearer than 20
    // gives 0, never a drive backwards.
    const drive: Leg = { axis: 'drive', amount: Math.max(0, target.Distance - (name === 'Base' ? 0 : 20)) };
    return command === 'turnTo' ? [turn] : command === 'driveTo' ? [drive] : [turn, drive];
  }

  private act(action: string): void {
    const { robot } = this.field;
    const near = this.minerals.find((piece) => piece.isLying && this.gapTo(piece) <= ranges.grip);
    if (action === 'pickup' && near && this.stored.length < this.capacity) {
      near.lift(null);
      this.stored.push(near);
    } else if (action === 'use') {
      // A mineral within grip is used before a stored one, so the store is kept for later.
      const mineral = near ?? this.stored.pop();
      if (!mineral) return;
      this.battery = 100;
      this.spend(mineral, experience.used);
    } else if (action === 'drop') {
      const mineral = this.stored.pop();
      // Only a drop inside the base earns experience; elsewhere the mineral is put down and can be
      // picked up again.
      if (mineral && contains(this.base, robot)) this.spend(mineral, experience.delivered);
      else mineral?.putDown(robot.pointAt(0, 50));
    } else if (action === 'absorb') this.absorb();
  }

  /** A mineral that is gone grows again somewhere else, on open ground. */
  private spend(mineral: Piece, gained: number): void {
    const { random, scene, physics, zones, robot } = this.field;
    const anywhere = () => (random() - 0.5) * (scene.size - 600);
    // Points are drawn until one is free: 600 mm from the robot, outside the zones and 150 mm
    // clear of round things. In a scene of 3000, `anywhere` stays within 1200 of the middle.
    const isTaken = (point: Point) =>
      distanceBetween(point, robot) < 600 ||
      zones.some((zone) => contains(zone, point)) ||
      physics.pieces.some(
        (piece) => 'radius' in piece.thing && distanceBetween(piece, point) < piece.thing.radius + 150,
      );
    let place: Point;
    do place = { x: anywhere(), y: anywhere() };
    while (isTaken(place));
    mineral.putDown(place);
    this.gain(gained);
  }

  private absorb(): void {
    const enemy = this.enemies.find(({ piece }) => piece.isLying && this.gapTo(piece) <= ranges.absorb);
    if (!enemy) return;
    // At level 1 one absorb takes 10 health and gives 5 percent of battery, so a fresh enemy with
    // 30 health needs three.
    const taken = Math.min(enemy.health, 5 + 5 * this.level);
    enemy.health -= taken;
    this.battery = Math.min(100, this.battery + taken / 2);
    if (enemy.health > 0) return;
    enemy.piece.lift(null);
    enemy.backAt = this.field.time + enemyRest;
    this.gain(enemy.level * experience.perEnemyLevel);
  }

  private gain(points: number): void {
    // The level is read before the points are added, because the getter follows `exp` at once.
    // From 18 experience, 5 more lead to 23 and level 2.
    const { level } = this;
    this.exp += points;
    this.field.playSound(this.level > level ? 'tada' : 'chime');
    if (this.level > level) this.field.feedback('levelUp', 'ai');
  }
}

/** Tasks without a score. The program goes on when one is solved. */
import { mazeReach } from '../maze';
import type { Stat } from '../scene';
import type { Field, Rules } from '../world/Field';
import { contains, distanceBetween, reachOf } from '../world/geometry';

const solved = (field: Field, title: string) =>
  field.conclude({ title, isSuccess: true, stats: [['engine.time', field.time.toFixed(1)]] });

/** Every magnetic thing is to be put down in a place that takes it. */
export function carry(field: Field): Rules {
  const cargo = field.physics.pieces.filter(({ thing }) => thing.isMagnetic);
  const countHome = () =>
    cargo.filter(
      (piece) =>
        piece.isLying &&
        field.zones.some(
          (zone) => (zone.color ?? piece.thing.color) === piece.thing.color && contains(zone, piece),
        ),
    ).length;
  const check = () => {
    if (countHome() === cargo.length) solved(field, 'engine.allDelivered');
  };
  return {
    step: check,
    onStop: check,
    stats: (): Stat[] => [['engine.delivered', `${countHome()} / ${cargo.length}`]],
  };
}

export const maze = (field: Field): Rules => ({
  step() {
    const { x, y } = field.robot;
    if (Math.max(Math.abs(x), Math.abs(y)) > mazeReach) solved(field, 'engine.leftMaze');
  },
  stats: () => [],
});

/** The data sensor connects to a station whose foot is this near, in millimetres. */
const stationRange = 150;

/** Each station measures something of its own. The robot is to collect from all of them. */
export function stations(field: Field): Rules {
  const { robot } = field;
  const all = field.physics.pieces.filter(({ thing }) => thing.role === 'station');
  const visited = new Set<number>();
  const points: number[] = [];
  /** Counted from 1; 0 for none. */
  const connected = () =>
    all.findIndex(
      (piece) => distanceBetween(piece, robot) - reachOf(piece.thing) - robot.body.radius <= stationRange,
    ) + 1;
  return {
    step() {
      if (visited.size === all.length) solved(field, 'engine.allCollected');
    },
    stats: () => [['engine.stations', `${visited.size} / ${all.length}`]],
    obey(command) {
      if (command.device !== 'dataSensor') return false;
      const station = connected();
      if (station) {
        visited.add(station);
        points.push(station * 10 + Math.floor(field.random() * 10));
        field.playSound('chime');
      }
      field.answerAfter(0.4, command);
      return true;
    },
    read: ({ type }) =>
      type === 'datasensor'
        ? {
            is_station_connected: connected() > 0,
            station_type: connected(),
            data_count: points.length,
            data_point: [...points],
          }
        : undefined,
  };
}

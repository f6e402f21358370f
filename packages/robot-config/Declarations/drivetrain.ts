/** The declaration of a drivetrain: its two sides, its gyro and the drivetrain itself. */
import { GyroTypes } from '../enumerations';
import { gyroNames } from '../Manager/names';
import { getGyroType } from '../RCHelpers';
import type { TargetLanguage } from '../settings';
import {
  type ConstructorData,
  declare,
  endLine,
  type Generator,
  getOffset,
  gpsArguments,
  MotorGroupGenerator,
  makeMotorConstructor,
  millimetres,
  smartPort,
  threeWirePort,
} from './generators';

/** The motor, or the group of two, on each side. */
export const sideNames = (lang: TargetLanguage): [left: string, right: string] =>
  lang === 'python' ? ['drivetrain_left', 'drivetrain_right'] : ['DrivetrainLeft', 'DrivetrainRight'];

/** "2:1" gives 2. A text that is no ratio counts as direct drive. */
export function gearQuotient(ratio: string | undefined): number {
  const [input, output] = (ratio ?? '').split(':').map(Number.parseFloat);
  const quotient = Number(input) / Number(output);
  return Number.isFinite(quotient) && quotient > 0 ? quotient : 1;
}

/** The class and the arguments of each gyro on a port. The built-in one is declared by the program's frame. */
const gyros: Record<string, [string, (data: ConstructorData, index: number) => unknown[]]> = {
  [GyroTypes.inertial]: ['inertial', (data, index) => [smartPort(data, index)]],
  [GyroTypes.gps]: ['gps', gpsArguments],
  [GyroTypes.threewire]: ['gyro', (data, index) => [threeWirePort(data, index)]],
  [GyroTypes.smart]: ['gyro', (data, index) => [smartPort(data, index)]],
};

export const DrivetrainGenerator: Generator = (data) => {
  const { settings, lang } = data;
  const perSide = settings.type === '4-motor' ? 2 : 1;
  const sides = sideNames(lang);
  // The motors of the two sides face each other, so one side always turns the other way.
  const lines = sides.map((name, side) => {
    const reversed = String((side === 1) !== (settings.reversed === 'true'));
    if (perSide === 1) return makeMotorConstructor(data, name, side, reversed);
    return MotorGroupGenerator({
      ...data,
      name,
      ports: data.ports.slice(2 * side),
      settings: { ...settings, motor_a_reversed: reversed, motor_b_reversed: reversed },
    });
  });

  const kind = getGyroType(settings);
  const gyroName = kind === GyroTypes.none ? undefined : gyroNames(kind, lang).type;
  const gyro = gyros[kind];
  if (gyro && gyroName)
    lines.push(declare({ lang, class: gyro[0], name: gyroName }, gyro[1](data, 2 * perSide)));

  const measures = [
    getOffset(settings.wheelSize, 'mm'),
    getOffset(settings.width, settings.unit),
    getOffset(settings.wheelbase, settings.wheelbaseUnit),
    millimetres(data),
    gearQuotient(settings.gearRatio),
  ];
  lines.push(
    gyroName
      ? declare(data, [...sides, gyroName, ...measures])
      : declare({ ...data, class: 'drivetrain' }, [...sides, ...measures]),
  );
  return lines.map(endLine).join('');
};

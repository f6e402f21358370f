/**
 * Writes the declarations of devices, for every line that has a controller with smart ports. A Python declaration ends its
 * line; program assembly puts a line feed between C++ declarations.
 */
import { capitalised, MM_PER_INCH } from '@pelmora/basics';
import { ADIArrayMap } from '../enumerations';
import type { DeviceObject } from '../Manager/DeviceObject';
import type { Port, Settings } from '../Manager/DeviceTypes';
import type { TargetLanguage } from '../settings';

export interface ConstructorData {
  class: string;
  name: string;
  ports: Port[];
  settings: Settings;
  lang: TargetLanguage;
  expander: DeviceObject | null;
}

export type Generator = (data: ConstructorData) => string;

/** The Python classes that are not spelt like the device class, as "MotorGroup" is like "motor_group". */
export const PythonClassMap: Readonly<Record<string, string>> = {
  aivision: 'AiVision',
  color: 'ColorSensor',
  colorsensor: 'ColorSensor',
  drivetrain: 'DriveTrain',
  motorkesh: 'MotorKesh',
  motorvell: 'MotorVell',
  pot: 'Potentiometer',
  potv2: 'PotentiometerV2',
  smartdrive: 'SmartDrive',
  wendal_arm: 'Arm',
};

const pythonClass = (deviceClass: string): string =>
  PythonClassMap[deviceClass] ??
  deviceClass.replace(/(?:^|_)(.)/g, (_, letter: string) => letter.toUpperCase());

type Subject = Pick<ConstructorData, 'class' | 'name' | 'lang'>;

const isPython = ({ lang }: Pick<ConstructorData, 'lang'>): boolean => lang === 'python';

/** One object, made from its arguments. */
export function declare(subject: Subject, args: unknown[], cppClass = subject.class): string {
  const list = args.join(', ');
  return isPython(subject)
    ? `${subject.name} = ${pythonClass(subject.class)}(${list})\n`
    : `${cppClass} ${subject.name} = ${cppClass}(${list});`;
}

export const endLine = (text: string): string => (text.endsWith('\n') ? text : `${text}\n`);

/** The same declaration, followed by an empty line in a C++ program. */
export const setApart =
  (generate: Generator): Generator =>
  (data) =>
    endLine(generate(data));

export const smartPort = (data: ConstructorData, index = 0): string =>
  `${isPython(data) ? 'Ports.' : ''}PORT${data.ports[index] ?? 0}`;

export const getBrainExpander = (lang: TargetLanguage): string =>
  lang === 'python' ? 'brain.three_wire_port' : 'Brain.ThreeWirePort';

export function threeWirePort(data: ConstructorData, index = 0): string {
  const source = data.expander?.getCodeName(data.lang) ?? getBrainExpander(data.lang);
  const letter = ADIArrayMap[data.ports[index] ?? 0] ?? '';
  return `${source}.${isPython(data) ? letter.toLowerCase() : letter}`;
}

/** A switch as C++ has it stored, or as Python spells it. */
function flag(data: ConstructorData, setting: string | undefined): string {
  if (isPython(data)) return String(setting) === 'true' ? 'True' : 'False';
  return setting ?? 'false';
}

export const GenericGenerator: Generator = (data) => declare(data, [smartPort(data)]);

/** In C++ the word "color" is taken by the type of colours. */
export const ColorSensorGenerator: Generator = (data) => declare(data, [smartPort(data)], 'colorsensor');

/** The workcell's C++ classes are its Python classes in lower case. */
export const WendalGenerator: Generator = (data) =>
  declare(data, [smartPort(data)], pythonClass(data.class).toLowerCase());

export const GenericADIGenerator: Generator = (data) => declare(data, [threeWirePort(data)]);

export const HighIntensityAcceleromter: Generator = (data) =>
  declare(data, [threeWirePort(data), flag(data, 'true')]);

export const ADIMotorGenerator: Generator = (data) => {
  const reversed = data.settings.reversed ?? 'false';
  const raised = capitalised(reversed);
  return declare(data, [threeWirePort(data), isPython(data) ? raised : reversed]);
};

/** The motor on one of the device's ports. Motors without a gear cartridge have no gear argument. */
export function makeMotorConstructor(
  data: ConstructorData,
  name: string,
  index: number,
  reversed: string | undefined,
): string {
  const { gear } = data.settings;
  const gears = gear
    ? [isPython(data) ? gear.toUpperCase().replace('RATIO', 'GearSetting.RATIO_') : gear]
    : [];
  return declare({ ...data, class: 'motor', name }, [smartPort(data, index), ...gears, flag(data, reversed)]);
}

export const MotorGenerator: Generator = (data) =>
  makeMotorConstructor(data, data.name, 0, data.settings.reversed);

export const MotorKeshGenerator: Generator = (data) =>
  declare(data, [smartPort(data), flag(data, data.settings.reversed)]);

export const MotorGroupGenerator: Generator = (data) => {
  const { name, settings } = data;
  const [a, b] = isPython(data) ? [`${name}_motor_a`, `${name}_motor_b`] : [`${name}MotorA`, `${name}MotorB`];
  return [
    makeMotorConstructor(data, a, 0, settings.motor_a_reversed),
    makeMotorConstructor(data, b, 1, settings.motor_b_reversed),
    declare({ ...data, class: 'motor_group' }, [a, b]),
  ]
    .map(endLine)
    .join('');
};

/** The classroom line's controller has no id. */
export const ControllerGenerator: Generator = (data) => {
  const { id } = data.settings;
  return declare(data, id ? [isPython(data) ? id.toUpperCase() : id] : []);
};

export const RotationGenerator: Generator = (data) =>
  declare(data, [smartPort(data), flag(data, String(data.settings.reversed === 'true'))]);

/** A length in millimetres. Inches are converted to a hundredth. */
export function getOffset(length: string | undefined, unit: string | undefined): number {
  const number = Number(length) || 0;
  return unit === 'in' ? Math.round(number * MM_PER_INCH * 100) / 100 : number;
}

export const millimetres = (data: ConstructorData): string => (isPython(data) ? 'MM' : 'mm');

export function gpsArguments(data: ConstructorData, index: number): unknown[] {
  const { xOffset, xOffsetUnit, yOffset, yOffsetUnit, thetaOffset } = data.settings;
  const place = [getOffset(xOffset, xOffsetUnit), getOffset(yOffset, yOffsetUnit)];
  return [smartPort(data, index), ...place, millimetres(data), Number(thetaOffset) || 0];
}

export const GPSGenerator: Generator = (data) => declare(data, gpsArguments(data, 0));

/** The four-joint arm exists in C++ only. The motor of its second joint is mounted the other way round. */
export const ArmGenerator: Generator = (given) => {
  if (isPython(given)) return '';
  const data = { ...given, expander: null, settings: { gear: 'ratio18_1' } };
  const joints = [1, 2, 3, 4].map((joint) => `${data.name}_mJ${joint}`);
  return [
    ...joints.map((joint, index) => makeMotorConstructor(data, joint, index, String(index === 1))),
    ...joints.map((joint, index) =>
      declare({ ...data, class: 'pot', name: `${joint}_pot` }, [threeWirePort(data, index + 4)]),
    ),
    declare(
      data,
      joints.flatMap((joint) => [joint, `${joint}_pot`]),
    ),
  ]
    .map(endLine)
    .join('');
};

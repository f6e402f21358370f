/** The playground robots and their devices, which the user cannot change. */
import { capitalised } from '@pelmora/basics';

type Directions = Readonly<Record<'fwd' | 'rev', string>>;

export interface VirtualDevice {
  /** A key of the text catalogue; blocks store it in lower case. */
  name: string;
  type: string;
  instanceName: string;
  pyName: string;
  /** The key under which the playground reports the device's sensor values. */
  port: number;
  /** What a motor's two directions are called, as keys of the block texts. */
  directions?: Directions;
}

/** A robot's devices have the ports 1, 2, 3 ... in the order of their rows. */
type Row = readonly [type: string, name: string, pyName: string, directions?: Directions];

const drivetrain: Row = ['drivetrain', 'Drivetrain', 'drivetrain'];
const pen: Row = ['pen', 'Pen', 'pen'];
const location: Row = ['location', 'Location', 'location'];
const gps: Row = ['location', 'GPS', 'gps'];
const bumper: Row = ['bumper', 'Bumper', 'bumper'];
const distance: Row = ['distance', 'Distance', 'distance'];
const frontDistance: Row = ['distance', 'FrontDistance', 'front_distance'];
const frontEye: Row = ['optical', 'FrontEye', 'front_eye'];
const downEye: Row = ['optical', 'DownEye', 'down_eye'];
const aiVision: Row = ['aivision', 'AIVision', 'ai_vision'];

const lifts = { fwd: 'com_options_motor_direction_up', rev: 'com_options_motor_direction_down' };
const gathers = { fwd: 'com_options_motor_direction_intake', rev: 'com_options_motor_direction_outtake' };
const armMotor: Row = ['motor', 'ArmMotor', 'arm_motor', lifts];

const playground: Row[] = [
  drivetrain,
  pen,
  ['electromagnet', 'Magnet', 'magnet'],
  ['bumper', 'LeftBumper', 'left_bumper'],
  ['bumper', 'RightBumper', 'right_bumper'],
  frontDistance,
  frontEye,
  downEye,
  location,
];

const enhanced: Row[] = [...playground, ['distance', 'RearDistance', 'rear_distance']];

/** Feels its way along walls, and has nothing that would catch on them. */
const mazeRunner: Row[] = [
  drivetrain,
  pen,
  frontDistance,
  ['distance', 'LeftDistance', 'left_distance'],
  ['distance', 'RightDistance', 'right_distance'],
  downEye,
  location,
];

/** Middle-school competition robots: a driving base that lifts and gathers. */
const minster: Row[] = [
  drivetrain,
  ['motor', 'IntakeMotor', 'intake_motor', gathers],
  armMotor,
  bumper,
  distance,
  ['optical', 'Optical', 'optical'],
  gps,
];

/** High-school competition robots. The monitor looks for their rotation sensor on port 4, in 2024 on port 7. */
function halvard(rotationPort = 4): Row[] {
  const rows: Row[] = [
    drivetrain,
    ['motor', 'IntakeMotorGroup', 'intake_motor_group', gathers],
    armMotor,
    frontDistance,
    ['optical', 'FrontOptical', 'front_optical'],
    gps,
  ];
  rows.splice(rotationPort - 1, 0, ['rotation', 'Rotation', 'rotation']);
  return rows;
}

const robots: Record<string, { module: string; devices: Row[] }> = {
  lumora: { module: 'pelmora_lumora', devices: playground },
  lumoraEnh: { module: 'pelmora_lumora', devices: enhanced },
  lumoraAdv: { module: 'pelmora_lumora', devices: enhanced },
  lumoraEnhMaze: { module: 'pelmora_lumora', devices: mazeRunner },
  dustrun: {
    module: 'pelmora_lumora',
    devices: [drivetrain, distance, ['ai', 'Dustrun', 'dustrun'], location],
  },
  minster22: { module: 'pelmora_minster', devices: minster },
  minster23: { module: 'pelmora_minster', devices: minster },
  minster24: { module: 'pelmora_minster', devices: minster },
  minster25: { module: 'pelmora_minster', devices: minster },
  minster26: { module: 'pelmora_minster', devices: [...minster, aiVision] },
  halvard22: { module: 'pelmora_halvard', devices: halvard() },
  halvard23: { module: 'pelmora_halvard', devices: halvard() },
  halvard24: { module: 'pelmora_halvard', devices: halvard(7) },
  rendal25: { module: 'pelmora_halvard', devices: [...halvard(), aiVision] },
  rendal26: { module: 'pelmora_halvard', devices: [...halvard(), aiVision] },
  lumoraDibbit: { module: 'pelmora_dibbit', devices: [drivetrain, pen, frontEye, downEye] },
  lumoraPello: {
    module: 'pelmora_pello',
    devices: [drivetrain, ['magnet', 'Magnet', 'magnet'], bumper, frontEye, location],
  },
  rir24: {
    module: 'pelmora_rir24',
    devices: [drivetrain, frontDistance, downEye, ['datasensor', 'DataSensor', 'data_sensor'], location],
  },
};

export const virtualModels = Object.keys(robots);

export const virtualModule = (model: string): string => robots[model]?.module ?? 'pelmora_lumora';

export const virtualDevices = (model: string): VirtualDevice[] =>
  (robots[model]?.devices ?? playground).map(([type, name, pyName, directions], index) => ({
    name,
    type,
    instanceName: name,
    pyName,
    port: index + 1,
    ...(directions && { directions }),
  }));

const pythonClasses: Record<string, string> = {
  aivision: 'AiVision',
  datasensor: 'DataSensor',
  ai: 'Dustrun',
};

export const virtualDeclaration = ({ type, name, pyName, port }: VirtualDevice): string =>
  `${pyName} = ${pythonClasses[type] ?? capitalised(type)}("${name}", ${port})\n`;

/** The playground robots and their devices, which the user cannot change. */

export interface VirtualDevice {
  /** A key of the text catalogue; blocks store it in lower case. */
  name: string;
  type: string;
  instanceName: string;
  pyName: string;
  /** The key under which the playground reports the device's sensor values. */
  port: number;
}

type Row = readonly [type: string, name: string, pyName: string];

const drivetrain: Row = ['drivetrain', 'Drivetrain', 'drivetrain'];
const location: Row = ['location', 'GPS', 'gps'];

const playground: Row[] = [
  drivetrain,
  ['pen', 'Pen', 'pen'],
  ['electromagnet', 'Magnet', 'magnet'],
  ['bumper', 'LeftBumper', 'left_bumper'],
  ['bumper', 'RightBumper', 'right_bumper'],
  ['distance', 'FrontDistance', 'front_distance'],
  ['optical', 'FrontEye', 'front_eye'],
  ['optical', 'DownEye', 'down_eye'],
  ['location', 'Location', 'location'],
];

/** Middle-school competition robots: a driving base that lifts and gathers. */
const minster: Row[] = [
  drivetrain,
  ['motor', 'IntakeMotor', 'intake_motor'],
  ['motor', 'ArmMotor', 'arm_motor'],
  ['bumper', 'Bumper', 'bumper'],
  ['distance', 'Distance', 'distance'],
  ['optical', 'Optical', 'optical'],
  location,
];

/** High-school competition robots. */
const halvard: Row[] = [
  drivetrain,
  ['motor', 'IntakeMotorGroup', 'intake_motor_group'],
  ['motor', 'ArmMotor', 'arm_motor'],
  ['rotation', 'Rotation', 'rotation'],
  ['distance', 'FrontDistance', 'front_distance'],
  ['optical', 'FrontOptical', 'front_optical'],
  location,
];

const withAIVision = (rows: Row[]): Row[] => [...rows, ['aivision', 'AIVision', 'ai_vision']];

const robots: Record<string, { module: string; devices: Row[] }> = {
  lumora: { module: 'pelmora_lumora', devices: playground },
  lumoraEnh: { module: 'pelmora_lumora', devices: playground },
  lumoraAdv: { module: 'pelmora_lumora', devices: playground },
  lumoraEnhMaze: { module: 'pelmora_lumora', devices: playground },
  dustrun: {
    module: 'pelmora_lumora',
    devices: [drivetrain, ['distance', 'Distance', 'distance'], ['ai', 'Dustrun', 'dustrun'], location],
  },
  minster22: { module: 'pelmora_minster', devices: minster },
  minster23: { module: 'pelmora_minster', devices: minster },
  minster24: { module: 'pelmora_minster', devices: minster },
  minster25: { module: 'pelmora_minster', devices: minster },
  minster26: { module: 'pelmora_minster', devices: withAIVision(minster) },
  halvard22: { module: 'pelmora_halvard', devices: halvard },
  halvard23: { module: 'pelmora_halvard', devices: halvard },
  halvard24: { module: 'pelmora_halvard', devices: halvard },
  rendal25: { module: 'pelmora_halvard', devices: withAIVision(halvard) },
  rendal26: { module: 'pelmora_halvard', devices: withAIVision(halvard) },
  lumoraDibbit: { module: 'pelmora_dibbit', devices: [drivetrain, ['eye', 'Eye', 'eye']] },
  lumoraPello: {
    module: 'pelmora_pello',
    devices: [
      drivetrain,
      ['bumper', 'Bumper', 'bumper'],
      ['magnet', 'Magnet', 'magnet'],
      ['eye', 'Eye', 'eye'],
    ],
  },
  rir24: {
    module: 'pelmora_rir24',
    devices: [
      drivetrain,
      ['distance', 'FrontDistance', 'front_distance'],
      ['optical', 'DownEye', 'down_eye'],
      ['datasensor', 'DataSensor', 'data_sensor'],
      location,
    ],
  },
};

export const virtualModule = (model: string): string => robots[model]?.module ?? 'pelmora_lumora';

export const virtualDevices = (model: string): VirtualDevice[] =>
  (robots[model]?.devices ?? playground).map(([type, name, pyName], index) => ({
    name,
    type,
    instanceName: name,
    pyName,
    port: index + 1,
  }));

const pythonClasses: Record<string, string> = {
  aivision: 'AiVision',
  datasensor: 'DataSensor',
  ai: 'Dustrun',
};

const capitalised = (word: string) => word.charAt(0).toUpperCase() + word.slice(1);

export const virtualDeclaration = ({ type, name, pyName, port }: VirtualDevice): string =>
  `${pyName} = ${pythonClasses[type] ?? capitalised(type)}("${name}", ${port})\n`;

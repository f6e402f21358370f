/** What the construction kit's generators share: its devices' names, and the words of its Python module. */
import { InvalidDeviceError } from '../../../../codeGenErrors';
import { Pello_ConfigData as data } from '../../../ConfigData/Pello_ConfigData';
import { type Block, fieldOf } from '../../rows';
import { convertDirection as directionConstant } from '../Common_Helpers';

export { andWait } from '../../common';
export { convertDistanceUnit, /** @public */ getGlobalsString } from '../Common_Helpers';

type Rows = () => readonly (readonly string[])[];

/** The device's name in the program. The parts of a preset build are called there as in the blocks. */
const getter =
  (isValid: (name: string) => boolean, rows: Rows | undefined, whenEmpty: string, whenUnknown: string) =>
  (block: Block, fieldName: string): string => {
    const name = fieldOf(block, fieldName);
    if (!name) throw new Error(`${whenEmpty} value cannot be empty`);
    if (!isValid(name)) throw new InvalidDeviceError(`invalid ${whenUnknown} option`);
    return rows?.().find((row) => row[1] === name)?.[2] ?? name;
  };

/** @public */
export const getDrivetrain = getter(data.isValidDrivetrain, undefined, 'Drivetrain', 'drivetrain');
export const getMotor = getter(data.isValidMotor, data.getMotorOptions, 'motor', 'motor');
export const getMagnet = getter(data.isValidMagnet, data.getMagnetOptions, 'magnet', 'magnet');
/** @public */
export const getEyeSensor = getter(data.isValidEye, data.getEyeOptions, 'optical sensor', 'eye device');
export const getBumperSensor = getter(
  data.isValidBumper,
  data.getBumperOptions,
  'bumper sensor',
  'bumper device',
);

/** @public */
export const checkPreconfiguredRobot = (): boolean => !data.isCustomConfig();

export function checkForDrivetrain(): void {
  if (!data.hasDrivetrain()) throw new InvalidDeviceError('invalid drivetrain option');
}

/** The robot has one eye at most, so its blocks name none. */
export function getOnlyEye(): string {
  const [, name = '', pythonName = name] = data.getEyeOptions()[0] ?? [];
  if (!data.hasEye()) throw new InvalidDeviceError('invalid eye device option');
  return pythonName;
}

export const convertDirection = (word: string): string => directionConstant(word.toUpperCase());

export const getRotationUnits = (block: Block, fieldName: string): string =>
  fieldOf(block, fieldName) === 'rev' ? 'TURNS' : 'DEGREES';

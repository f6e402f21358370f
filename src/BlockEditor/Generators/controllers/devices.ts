/**
 * The getters of device names. Each reads the field that its word is named after, makes sure that the robot has such a
 * device, and answers its name in the program. People hardly ever read their messages: before a run, `checkNames` says what
 * is missing. It does not know what a drivetrain lacks: the catalogue has that message in people's words.
 */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { isForArm } from '../../../AppInfo';
import { InvalidDeviceError } from '../../../codeGenErrors';
import { type DeviceRow, devicesOf } from '../../ConfigData/deviceLists';
import { Kelda_ConfigData } from '../../ConfigData/Kelda_ConfigData';
import { Mibo_ConfigData as mibo } from '../../ConfigData/Mibo_ConfigData';
import { Torra_ConfigData } from '../../ConfigData/Torra_ConfigData';
import { Wendal_ConfigData as wendal } from '../../ConfigData/Wendal_ConfigData';
import { NO_OPTIONS } from '../../Core/placeholders';
import { fieldOf } from '../rows';
import { isForVirtualRobot, type Line, type Place, type Word } from './place';
import { type VirtualKind, virtualGetters } from './virtualDevices';

/**
 * Every line but Torra gets Kelda's data here, Mibo included. A getter that Mibo shares must
 * therefore go through `configOf`, or test the line first as `getBumper` does.
 */
const twin = (line: Line) => (line === 'torra' ? Torra_ConfigData : Kelda_ConfigData);
export const configOf = (line: Line) => (line === 'mibo' ? mibo : twin(line));

type Messages = [empty: string, invalid: string];
/**
 * For `servo` this gives `servo value cannot be empty` and `invalid servo option`.
 */
const messagesOf = (word: string): Messages => [`${word} value cannot be empty`, `invalid ${word} option`];

/**
 * What sets a getter apart from the plain one. With nothing given, the messages are made from the
 * word, virtual robots are looked up like physical ones, and an unknown name is an error.
 */
interface Kind {
  messages?: Messages;
  pythonMessages?: Messages;
  virtual?: VirtualKind;
  /** While this holds, a name that the configuration lacks is written as it is. */
  trusted?: () => boolean;
}

/**
 * A row holds the C++ name at index 1 and the Python name at index 2. The block's field stores the
 * C++ one, whatever the target language. The placeholder is turned away first, so that a row that
 * carries it is never taken for a device.
 */
const rowNamed = (rows: DeviceRow[], stored: string) =>
  stored === NO_OPTIONS ? undefined : rows.find(([, name]) => name === stored);

/**
 * The word and the source of its rows are bound once, when the module loads. `rows` itself is
 * called at each reading, so the options are asked for afresh and for the line of that program.
 */
const getter =
  (word: string, rows: (line: Line) => DeviceRow[], kind: Kind = {}): Word =>
  (place, fieldName) => {
    // Python's own messages come first, but only for Python; then the kind's general ones; last
    // those made from the word. An empty distance field thus says `distance sensor value cannot be
    // empty` in Python and `distance value cannot be empty` in C++.
    const [empty, invalid] = (place.isPython && kind.pythonMessages) || kind.messages || messagesOf(word);
    const stored = fieldOf(place.block, fieldName);
    // This stands before the virtual robot's branch, so an empty field is an error there as well.
    // It throws a plain `Error`, while an unknown name throws `InvalidDeviceError`.
    if (!stored) throw new Error(empty);
    // Three things must hold: the getter names a virtual kind, the robot is virtual, and its line
    // has a getter of that kind. If one fails, the search goes on in the configuration.
    const virtual = kind.virtual && isForVirtualRobot(place) && virtualGetters[place.line][kind.virtual];
    if (virtual) return virtual(stored);
    const row = rowNamed(rows(place.line), stored);
    if (row) return row[place.isPython ? 2 : 1];
    // Asked only after no row matched, so a configured device still gets its name in the target
    // language. A trusted name goes out as it is stored, in Python too.
    if (kind.trusted?.()) return stored;
    throw new InvalidDeviceError(invalid);
  };

/**
 * Motors and motor groups are searched as one list, motors first. Were a name in both, the motor
 * would win.
 */
export const getMotor = getter(
  'motor',
  (line) => [...configOf(line).getMotorOptions(), ...configOf(line).getMotorGroupOptions()],
  { messages: ['motor value cannot be empty', 'invalid motor/motor group option'], virtual: 'motor' },
);
/**
 * The line is ignored: the rows are Kelda's, whatever the program is for.
 */
export const getMotorKesh = getter('motorkesh', () => Kelda_ConfigData.getMotorKeshOptions());
export const getMotorVell = getter('motorvell', (line) => twin(line).getMotorVellOptions());
export const getQuellor = getter('quellor', (line) => twin(line).getQuellorOptions());
export const getServo = getter('servo', (line) => twin(line).getServoOptions());
/** @public */
export const getMagnet = getter('magnet', (line) => twin(line).getElectromagnetOptions());
export const getArm = getter('arm', (line) => twin(line).getRoboticArmOptions());
/**
 * Kelda and Torra both take their pneumatics from Wendal's data.
 */
export const getPneumatic = getter('pneumatic', (line) =>
  (line === 'mibo' ? mibo : wendal).getPneumaticOptions(),
);
/**
 * The messages are those of `getArm`, but the rows are others. `isForArm` is handed over uncalled,
 * so it is asked at each failed lookup and not when the module loads.
 */
export const getWendalArm = getter('arm', () => wendal.getWendalArmOptions(), { trusted: isForArm });
export const getSignalTower = getter('signal tower', () => wendal.getSignalTowerOptions(), {
  trusted: isForArm,
});

export const getVision = getter('vision', (line) => configOf(line).getVisionSensorOptions());
export const getAIVision = getter('ai vision', (line) => configOf(line).getAIVisionSensorOptions());
export const getInertial = getter('inertial', (line) => twin(line).getInertialSensorOptions());
export const getGPS = getter('gps sensor', (line) => twin(line).getGPSOptions());
export const getOpticalSensor = getter('optical sensor', (line) => configOf(line).getOpticalSensorOptions(), {
  virtual: 'optical',
});
export const getRotationSensor = getter('rotation sensor', (line) => twin(line).getRotationOptions(), {
  virtual: 'rotation',
});
export const getDistance = getter('distance', (line) => configOf(line).getDistanceOptions(), {
  pythonMessages: messagesOf('distance sensor'),
  virtual: 'distance',
});
export const getBumper = getter(
  'bumper',
  (line) => (line === 'mibo' ? mibo.getBumperOptions() : twin(line).getBumperSwitchOptions()),
  { virtual: 'bumper' },
);

export const getLimitSwitch = getter('limit switch', (line) => twin(line).getLimitSwitchOptions());
export const getEncoder = getter('encoder', (line) => twin(line).getEncoderOptions());
export const getLineTracker = getter('line tracker', (line) => twin(line).getLineTrackerOptions(), {
  virtual: 'line',
});
export const getObjectSensor = getter('object sensor', (line) => twin(line).getObjectSensorOptions());
export const getRangeFinder = getter('range finder', (line) => twin(line).getRangeFinderOptions());
export const getLightSensor = getter('light sensor', (line) => twin(line).getLightSensorOptions());
export const getPotentiometer = getter('potentiometer', (line) => twin(line).getPotentiometerOptions());
export const getAccelerometer = getter('accelerometer', (line) => twin(line).getAccelerometerOptions());
export const getLED = getter('led', (line) => twin(line).getLEDOptions());
export const getDigitalIn = getter('digital in', (line) => twin(line).getDigitalInOptions(), {
  pythonMessages: ['digital in cannot be empty', 'digital in option'],
});
export const getDigitalOut = getter('digital out', (line) => twin(line).getDigitalOutOptions(), {
  pythonMessages: ['digital out cannot be empty', 'digital out option'],
});

/**
 * In Python the errors speak of an `led`, where C++ says `touchled`.
 */
export const getTouchLED = getter('touchled', () => mibo.getTouchLEDOptions(), {
  pythonMessages: messagesOf('led'),
});
export const getSonar = getter('sonar', () => mibo.getSonarOptions());
export const getColorSensor = getter('color sensor', () => mibo.getColorOptions(), { virtual: 'color' });

/**
 * On Mibo this finds gyros and inertial sensors alike. On the twins it knows gyros only, and
 * `getTwinGyro` adds the inertial sensors.
 */
const getGyro = getter('gyro', (line) =>
  line === 'mibo' ? [...mibo.getGyroOptions(), ...mibo.getInertialOptions()] : twin(line).getGyroOptions(),
);

/** The getters come with their names, which a minified function no longer has. */
const getAnyOfMultipleDevices =
  (getters: Record<string, Word>): Word =>
  (place, fieldName) => {
    // The getters are tried in the order of the record, and the first that answers wins. Every
    // error is swallowed on the way, also the one for an empty field, which is why the closing
    // message speaks of both cases.
    for (const get of Object.values(getters)) {
      try {
        return get(place, fieldName);
      } catch {
        // Not of this kind: the next getter may know it.
      }
    }
    const tried = Object.keys(getters).join();
    throw new InvalidDeviceError(`Value is empty, or is not valid for any of the device getters: ${tried}`);
  };

const getTwinGyro = getAnyOfMultipleDevices({ getGyro, getInertial });

/** Only the second generation of Mibo has one, and every virtual robot. */
export const getBrainInertial: Word = (place) => {
  // A virtual robot passes without a look at the configuration. The field is not read either,
  // since the name is fixed.
  if (!isForVirtualRobot(place) && !mibo.isValidInertial('BrainInertial'))
    throw new InvalidDeviceError('invalid gyro option');
  return place.isPython ? 'brain_inertial' : 'BrainInertial';
};

export const getGyroOrInertial: Word = (place, fieldName) => {
  if (place.line !== 'mibo') return getTwinGyro(place, fieldName);
  // `BrainInertial` has a test of its own. Any other value, an empty one included, goes to
  // `getGyro`, which throws if it does not know it.
  return (fieldOf(place.block, fieldName) === 'BrainInertial' ? getBrainInertial : getGyro)(place, fieldName);
};

/** The C++ blocks that set a heading have a message of their own for an empty field. */
export const getGyroToSet: Word = (place, fieldName) => {
  // Without this step, `getTwinGyro` would swallow the error for the empty field and answer with
  // its general message, as it still does for the twins' Python.
  if (!place.isPython && place.line !== 'mibo' && !fieldOf(place.block, fieldName))
    throw new Error('gyro/inertial value cannot be empty');
  return getGyroOrInertial(place, fieldName);
};

const getNamedController = getter('controller', (line) => configOf(line).getControllerOptions());

/** Kelda's blocks say which of two controllers; the other lines have one, of a fixed name. */
export const getController: Word = (place, fieldName) => {
  if (place.line === 'kelda') return getNamedController(place, fieldName);
  // The field is not read here. The one controller is looked up under its C++ name, and Python
  // takes its own name from the same row.
  const row = rowNamed(configOf(place.line).getControllerOptions(), 'Controller');
  if (row) return row[place.isPython ? 2 : 1];
  if (place.line === 'mibo') throw new InvalidDeviceError('invalid controller option');
  // Torra's controller takes no port, so a program can have it without the configuration.
  const name = place.isPython ? 'controller' : 'Controller';
  const declaration = place.isPython
    ? 'controller = Controller(PRIMARY)'
    : 'controller Controller = controller(primary);';
  // Besides answering, this changes the generator: the name returned below relies on the
  // declaration added here, so the two must keep the same spelling.
  place.generator.addDefinition(name, declaration);
  return name;
};

/** @public */
export const getPrintTarget: Word = ({ block, line, isPython }, fieldName) => {
  const stored = fieldOf(block, fieldName);
  // These two are answered before the lookup among the controllers. Python's names differ only in
  // case: `Console` becomes `console`.
  if (stored === 'Brain' || stored === 'Console') return isPython ? stored.toLowerCase() : stored;
  const row = rowNamed(configOf(line).getControllerOptions(), stored);
  if (!row) throw new InvalidDeviceError('target controller is no longer valid');
  return row[isPython ? 2 : 1];
};

/** @public */
export const getDrivetrain: Word = ({ block, line }, fieldName) => {
  const stored = fieldOf(block, fieldName);
  if (!stored) throw new Error('Drivetrain value cannot be empty');
  // The drivetrain is checked by its name and not found in a row, so the stored name goes out
  // unchanged in both languages.
  if (!configOf(line).isValidDrivetrain(stored)) throw new InvalidDeviceError('invalid drivetrain option');
  return stored;
};

export const checkForController: Word = ({ line, isPython }) => {
  // A word has to give a string, so a check that passes gives an empty one. What counts is that it
  // throws otherwise.
  if (configOf(line).hasController()) return '';
  throw new InvalidDeviceError(
    line === 'mibo' && !isPython ? 'invalid controller option' : 'no controller configured',
  );
};

export const checkForDrivetrain: Word = (place) => {
  if (isForVirtualRobot(place) || configOf(place.line).isValidDrivetrain('Drivetrain')) return '';
  throw new InvalidDeviceError('no drivetrain configured');
};

/**
 * The configuration is asked for a gyro only when the robot is not virtual.
 */
const hasSmartdrive = (place: Place): boolean =>
  isForVirtualRobot(place) || RerozIonfigManager.drivetrainHasGyro();

export const checkForGyro: Word = (place) => {
  if (hasSmartdrive(place)) return '';
  throw new InvalidDeviceError('drivetrain configured without gyro');
};

const reversedPneumaticsDirections: Record<string, string> = { extend: 'retract', retract: 'extend' };

/** A cylinder whose hoses are plugged in the other way round gets the opposite command. */
export const getPneumaticDirection: Word = ({ block }) => {
  const action = fieldOf(block, 'STATE');
  const pneumatic = devicesOf('pneumatic').find(({ name }) => name === fieldOf(block, 'PNEUMATIC'));
  // Settings are text, so only the string `true` counts. If the cylinder's field holds `a`, the
  // key is `a_reversed`. A pneumatic that is not found, or that lacks the key, counts as not
  // reversed.
  const isReversed = pneumatic?.setting[`${fieldOf(block, 'CYLINDER')}_reversed`] === 'true';
  // On a reversed cylinder `extend` becomes `retract` and the other way round. An action that the
  // table lacks goes out as it is.
  return isReversed ? (reversedPneumaticsDirections[action] ?? action) : action;
};

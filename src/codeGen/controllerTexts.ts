/** The fixed texts of a controller's program. Blanks at the ends of lines are kept as stored projects have them. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { lines } from '../BlockEditor/Generators/frames';
import { soundRequest } from '../globals';

/**
 * The later texts rely on these: floor and fabs, snprintf and printf, strtod and srand.
 */
export const baseHeadersPart1 = `// Make sure all required headers are included.
#include <math.h>
#include <stdio.h>
#include <stdlib.h>
#include <string.h>
#include <string>`;

/**
 * Must follow the include of the library, since C++ accepts `using namespace` only for a namespace
 * it has already seen. The seed and calibration functions use the name Brain.
 */
export const baseHeadersPart2 = `using namespace orvane;

// Brain should be defined by default
brain Brain;`;

/** With the workcell's devices. */
export const baseHeadersPart2b = `#include "wendal.h"\n\n${baseHeadersPart2}`;

/** Mibo's and Torra's macro block. */
export const macros = `// Short forms of two loops
#define waitUntil(condition) do { wait(5, msec); } while (!(condition))
#define repeat(iterations) for (int iterator = 0; iterator < (iterations); iterator++)
`;

/** The brain has no speaker: the console hears this line and plays the sound on the computer. */
export const keldaMacros = `${macros}
// Has the computer play one of the project's sounds
#define playPelmoraSound(name) printf("${soundRequest}%s\\n", name)
`;

/** The same for Python. */
export const pythonKeldaSound = lines([
  "# Has the computer play one of the project's sounds",
  'def play_pelmora_sound(name):',
  `    print("${soundRequest}" + name)`,
  '',
]);

/**
 * Tries 0 to 6 decimals and stops at the first text that reads back as the same number: 0.1 + 0.2
 * is rounded to 0.3, "0" fails and "0.3" fits. Adding 0.0 turns minus zero into zero, and from
 * 1e21 on the exponent form keeps the text within its 32 characters. The seventeenth call
 * overwrites the first text. The heading at the end belongs to the C++ declarations, which bring
 * none of their own.
 */
export const baseHeadersPart3 = `// A number as a text, with six decimals at most. The last sixteen of these texts stay valid.
const char* convertString(double value) {
  static char texts[16][32];
  static unsigned int count = 0;
  char* text = texts[count++ % 16];
  if (value != floor(value)) value = floor(value * 1000000 + 0.5) / 1000000;
  for (int decimals = 0; decimals <= 6; decimals++) {
    snprintf(text, sizeof(texts[0]), fabs(value) < 1e21 ? "%.*f" : "%.*g", decimals, value + 0.0);
    if (strtod(text, NULL) == value) break;
  }
  return text;
}

// Robot configuration code
`;

/**
 * Whoever passes another `brain` line must still define that name, because the seed and
 * calibration texts use it.
 */
export const pythonHeader = (imports: string[], brain = 'brain=Brain()'): string =>
  lines([...imports, '', '# Brain should be defined by default', brain, '']);

/**
 * The pieces of a program are joined with nothing between them, so each text brings its own line
 * break.
 */
const framed = (texts: string[]): string => `\n${lines(texts)}`;

const seedText = (texts: string[]): string => framed([...texts, '']);

/**
 * `measures` are finished, indented lines that must declare every variable named in `sum`. The
 * function is only defined here; initFunction writes its call.
 */
const cppSeedFunc = (measures: string[], sum: string): string =>
  seedText([
    '// generating and setting random seed',
    'void initializeRandomSeed(){',
    ...measures,
    '',
    '  // Combine these values into a single integer',
    `  int seed = ${sum};`,
    '',
    '  // Set the seed',
    '  srand(seed);',
    '}',
  ]);

/**
 * The cast cuts the battery part alone: 3900.7 mV and a current of 0.25 give int(3900.7 + 25) =
 * 3925, to which the time is added.
 */
export const cppKeldaSetRandomSeedFunc = (): string =>
  cppSeedFunc(
    [
      '  int systemTime = Brain.Timer.systemHighResolution();',
      '  double batteryCurrent = Brain.Battery.current();',
      '  double batteryVoltage = Brain.Battery.voltage(voltageUnits::mV);',
    ],
    'int(batteryVoltage + batteryCurrent * 100) + systemTime',
  );

/** The second generation has an inertial sensor, whose noise is never the same twice. */
export const cppMiboSetRandomSeedFunc = (generation: string): string =>
  generation === 'First'
    ? cppSeedFunc(
        [
          '  int systemTime = Brain.Timer.system();',
          '  double batteryVoltage = Brain.Battery.voltage(voltageUnits::mV);',
        ],
        'int(batteryVoltage) + systemTime',
      )
    : cppSeedFunc(
        [
          '  wait(100, msec);',
          ...[...'xyz'].map(
            (axis) => `  double ${axis}Axis = BrainInertial.acceleration(${axis}axis) * 1000;`,
          ),
        ],
        'int(xAxis + yAxis + zAxis) + Brain.Timer.system()',
      );

/**
 * Definition and call are one text, so the seed is set as soon as the program gets there. The
 * imports and `brain` must therefore stand before it.
 */
export const pythonKeldaSetRandomSeedFunc = (): string =>
  seedText([
    '# Make random actually random',
    'def initializeRandomSeed():',
    '    wait(100, MSEC)',
    '    random = brain.battery.voltage(MV) + brain.battery.current(CurrentUnits.AMP) * 100 + brain.timer.system_high_res()',
    '    urandom.seed(int(random))',
    '      ',
    '# Set random seed ',
    'initializeRandomSeed()',
  ]);

/**
 * Needs `brain_inertial`, which builtInInertial declares. The factor of 1000 saves the fractions
 * from int: readings of 0.5, -0.25 and 1 add 1250 instead of 1.
 */
export const pythonMiboSetRandomSeedFunc = (): string =>
  seedText([
    '# generating and setting random seed',
    'def initializeRandomSeed():',
    '    wait(100, MSEC)',
    '    xaxis = brain_inertial.acceleration(XAXIS) * 1000',
    '    yaxis = brain_inertial.acceleration(YAXIS) * 1000',
    '    zaxis = brain_inertial.acceleration(ZAXIS) * 1000',
    '    systemTime = brain.timer.system() * 100',
    '    urandom.seed(int(xaxis + yaxis + zaxis + systemTime)) ',
    '    ',
    '# Initialize random seed ',
    'initializeRandomSeed()',
  ]);

/**
 * The `type` is pasted into the programs as the name of the gyro. Without a smart drive it is
 * undefined, so calibrationFunc asks first whether there is a gyro.
 */
const drivetrainGyro = (language: 'cpp' | 'python'): string | undefined =>
  RerozIonfigManager.getSmartDriveLabelAndType(language)?.type;

/**
 * The default is worked out at each call and so follows the present configuration. The loop holds
 * the program until calibration has ended; then the screen is cleared and the cursor set back, so
 * that the user's printing starts at the top left. The function's name must match the call in
 * initFunction.
 */
export const cppDrivetrainCalibrationFunc = (gyro = drivetrainGyro('cpp')): string =>
  framed([
    '// The robot must stand still while its gyro is calibrated',
    'void calibrateDrivetrain() {',
    '  wait(200, msec);',
    '  Brain.Screen.print("Calibrating");',
    `  ${gyro}.calibrate();`,
    `  while (${gyro}.isCalibrating()) {`,
    '    wait(25, msec);',
    '  }',
    '  Brain.Screen.clearScreen();',
    '  Brain.Screen.setCursor(1, 1);',
    '}',
  ]);

/** Python has no init function: the text ends with the call. */
export const pythonDrivetrainCalibrationFunc = (gyro = drivetrainGyro('python')): string =>
  framed([
    '# The robot must stand still while its gyro is calibrated',
    'def calibrate_drivetrain():',
    '    wait(200, MSEC)',
    '    brain.screen.print("Calibrating")',
    `    ${gyro}.calibrate()`,
    `    while ${gyro}.is_calibrating():`,
    '        wait(25, MSEC)',
    '    brain.screen.clear_screen()',
    '    brain.screen.set_cursor(1, 1)',
    '',
    'calibrate_drivetrain()',
  ]);

/** The C++ function that `main` calls first. Remote control runs from the start of a program, and waits for its end. */
export function initFunction(calibration: string, seedComment: string, more = ''): string {
  // The flag is written only if the configuration has start code for remote control.
  const isAwaited = !!RerozIonfigManager.getRemoteControllerCode('cpp')?.start;
  // `calibration` is not pasted in: that it isn't empty decides whether the call is written, and
  // its definition must stand earlier in the program. `more` goes in as it is, with its own
  // indentation. The flag turns true last, after calibration and seeding.
  return `\n\n${lines([
    ...(isAwaited ? ['bool isRobotReady = false;', ''] : []),
    'void pelmoraInit() {',
    ...(calibration ? ['', '  // Calibrate the Drivetrain', '  calibrateDrivetrain();'] : []),
    ...(more ? ['', more] : []),
    '',
    `  ${seedComment}`,
    '  initializeRandomSeed(); ',
    ...(isAwaited ? ['', '  isRobotReady = true;'] : []),
    '}',
  ])}`;
}

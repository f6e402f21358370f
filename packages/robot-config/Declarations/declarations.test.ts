/*
 * Checks the C++ and Python text that is generated for devices and for the handheld controller. A
 * table holds the expected declarations of each line of robots; rows common to several lines are
 * built once and spread into it. Each row is run on a freshly emptied robot, and the same table is
 * compared with the list of types that the line offers, so a type without a row fails. All tests
 * work on one shared manager, which is why they begin by emptying or configuring the robot and
 * wait for that before adding devices. The last tests cover the order of declarations and the
 * controller's program.
 */
import { describe, expect, test } from 'vitest';
import { addDevice, configureRobot, emptyRobot, lineTypes } from '../../../tests/robots/configured';
import type { ConfigurableLine } from '../lineTables';
import type { Settings } from '../Manager/DeviceTypes';
import { RerozIonfigManager as manager } from '../Manager/RerozIonfigManager';

/**
 * Both texts are compared exactly, line breaks included. A row without `setting` shows what a
 * device gets by default.
 */
type Row = [type: string, ports: number[], cpp: string, python: string, setting?: Settings];

/** A device with nothing but its port: type, default C++ name's stem, C++ class, Python name's stem, Python class. */
const plain = (table: string, wired: boolean): Row[] =>
  table
    .trim()
    .split('\n')
    .map((line): Row => {
      // The type comes first, then the C++ class, the Python stem and the Python class:
      // `LimitSwitch limit limit_switch Limit`. Each line is trimmed because the tables below are
      // indented, and leading spaces would otherwise shift the words.
      const [type = '', cpp, stem, python] = line.trim().split(' ');
      // A wired device sits on a lettered port of the brain, so port 3 becomes C: `limit
      // LimitSwitchC = limit(Brain.ThreeWirePort.C);`. The others keep the number: `optical
      // Optical3 = optical(PORT3);`. The Python text ends with a line break, the C++ text does
      // not.
      return wired
        ? [
            type,
            [3],
            `${cpp} ${type}C = ${cpp}(Brain.ThreeWirePort.C);`,
            `${stem}_c = ${python}(brain.three_wire_port.c)\n`,
          ]
        : [type, [3], `${cpp} ${type}3 = ${cpp}(PORT3);`, `${stem}_3 = ${python}(Ports.PORT3)\n`];
    });

/**
 * The last text gets a line break too, so the expectation ends with one.
 */
const lines = (...texts: string[]) => texts.map((text) => `${text}\n`).join('');

/**
 * The numbers from 1 to 6 all differ, so two swapped arguments would show in the expected text.
 * The 1 that stands before them there is not one of these fields.
 */
const signature = {
  name: 'RED',
  range: 2.5,
  parameters: { uMin: 1, uMax: 2, uMean: 3, vMin: 4, vMax: 5, vMean: 6, type: 0 },
};
/**
 * As with the signature, the numbers differ from each other, so an argument in the wrong place is
 * noticed.
 */
const color = { id: 1, name: 'RED', red: 200, green: 10, blue: 20, hueRange: 9, saturationRange: 0.2 };

/**
 * The two cameras differ in what the sensor itself is given: `Vision` lists only its signature,
 * `AIVision` its colour, its code and the tags. The code of the `AIVision` row names colour 1 once
 * as a number and once as the text `'1'`, and both must resolve to `RED`; the `-1` must add no
 * argument.
 */
const ofAllThree: Row[] = [
  ...plain(
    `Inertial inertial inertial Inertial
    Optical optical optical Optical
    Distance distance distance Distance
    Color colorsensor color ColorSensor`,
    false,
  ),
  [
    'Vision',
    [3],
    lines(
      'vision::signature Vision3__RED = vision::signature(1, 1, 2, 3, 4, 5, 6, 2.5, 0);',
      'vision::code Vision3__TWO = vision::code(Vision3__RED, Vision3__RED);',
      'vision Vision3 = vision(PORT3, 40, Vision3__RED);',
    ),
    lines(
      'vision_3__RED = Signature(1, 1, 2, 3, 4, 5, 6, 2.5, 0)',
      'vision_3__TWO = Code(vision_3__RED, vision_3__RED)',
      'vision_3 = Vision(Ports.PORT3, 40, vision_3__RED)',
    ),
    {
      config: JSON.stringify({
        config: { brightness: 40, signatures: [signature], codes: [{ name: 'TWO', code: 'RED, RED' }] },
      }),
    },
  ],
  [
    'AIVision',
    [3],
    lines(
      'aivision::colordesc AIVision3__RED(1, 200, 10, 20, 9, 0.2);',
      'aivision::codedesc AIVision3__TWO(1, AIVision3__RED, AIVision3__RED);',
      'aivision AIVision3(PORT3, AIVision3__RED, AIVision3__TWO, aivision::ALL_TAGS);',
    ),
    lines(
      'ai_vision_3__RED = Colordesc(1, 200, 10, 20, 9, 0.2)',
      'ai_vision_3__TWO = Codedesc(1, ai_vision_3__RED, ai_vision_3__RED)',
      'ai_vision_3 = AiVision(Ports.PORT3, ai_vision_3__RED, ai_vision_3__TWO, AiVision.ALL_TAGS)',
    ),
    {
      config: JSON.stringify({
        colors: [color],
        codes: [{ id: 1, name: 'TWO', color1: 1, color2: '1', color3: -1 }],
        tags: true,
      }),
    },
  ],
];

/**
 * One motor and one potentiometer for each joint of the `RoboticArm` row. The dash in `'-ABCD'`
 * fills place 0, so joint 1 gets port A and joint 4 port D.
 */
const joints = [1, 2, 3, 4];

/**
 * Some rows check conversions as well. In the `GPS` row an offset of 2 inches becomes 50.8 mm, and
 * the text `-07` is written as `-7`, without the zero in front. Port 8 of `Accel6G` becomes the
 * letter H. The arm's Python text is expected to be empty.
 */
const ofKeldaAndTorra: Row[] = [
  ...ofAllThree,
  ...plain(
    'Electromagnet electromagnet electromagnet Electromagnet\nExpander triport expander Triport',
    false,
  ),
  ...plain(
    `Bumper bumper bumper Bumper
    LimitSwitch limit limit_switch Limit
    Encoder encoder encoder Encoder
    RangeFinder sonar range_finder Sonar
    LineTracker line line_tracker Line
    Light light light Light
    ObjectSensor object_sensor object_sensor ObjectSensor
    Potentiometer pot potentiometer Potentiometer
    PotentiometerV2 potv2 potentiometer_v2 PotentiometerV2
    Gyro gyro gyro Gyro
    Accel2G accelerometer accel_2g Accelerometer
    Servo servo servo Servo
    LED led led Led
    DigitalIn digital_in digital_in DigitalIn
    DigitalOut digital_out digital_out DigitalOut`,
    true,
  ),
  [
    'Accel6G',
    [8],
    'accelerometer Accel6GH = accelerometer(Brain.ThreeWirePort.H, true);',
    'accel_6g_h = Accelerometer(brain.three_wire_port.h, True)\n',
  ],
  [
    'Quellor',
    [1],
    'quellor QuellorA = quellor(Brain.ThreeWirePort.A, true);',
    'quellor_a = Quellor(brain.three_wire_port.a, True)\n',
    { reversed: 'true' },
  ],
  [
    'MotorBolster',
    [1],
    'motorvell MotorBolsterA = motorvell(Brain.ThreeWirePort.A, false);',
    'motor_bolster_a = MotorVell(brain.three_wire_port.a, False)\n',
  ],
  [
    'GPS',
    [3],
    'gps GPS3 = gps(PORT3, 50.8, -7, mm, 180);',
    'gps_3 = Gps(Ports.PORT3, 50.8, -7, MM, 180)\n',
    { xOffset: '2', xOffsetUnit: 'in', yOffset: '-07' },
  ],
  [
    'RoboticArm',
    [1, 2, 3, 4, 1, 2, 3, 4],
    lines(
      ...joints.map((i) => `motor RoboticArm1_mJ${i} = motor(PORT${i}, ratio18_1, ${i === 2});`),
      ...joints.map((i) => `pot RoboticArm1_mJ${i}_pot = pot(Brain.ThreeWirePort.${'-ABCD'[i]});`),
      `RoboticArm RoboticArm1 = RoboticArm(${joints.map((i) => `RoboticArm1_mJ${i}, RoboticArm1_mJ${i}_pot`).join(', ')});`,
    ),
    '',
  ],
];

/**
 * For the lines whose motors are declared without a gear ratio, `Torra` and `Mibo`. `Kelda` has a
 * `MotorGroup` row of its own, with the ratio among the arguments.
 */
const withoutGears: Row[] = [
  ...plain('Pneumatic pneumatic pneumatic Pneumatic', false),
  [
    'MotorGroup',
    [1, 2],
    lines(
      'motor MotorGroup1MotorA = motor(PORT1, true);',
      'motor MotorGroup1MotorB = motor(PORT2, false);',
      'motor_group MotorGroup1 = motor_group(MotorGroup1MotorA, MotorGroup1MotorB);',
    ),
    lines(
      'motor_group_1_motor_a = Motor(Ports.PORT1, True)',
      'motor_group_1_motor_b = Motor(Ports.PORT2, False)',
      'motor_group_1 = MotorGroup(motor_group_1_motor_a, motor_group_1_motor_b)',
    ),
    { motor_a_reversed: 'true' },
  ],
];

/** The two sides of a drivetrain with four motors on the ports 1 to 4. */
function fourMotors(cppGear: string, pythonGear: string): [cpp: string[], python: string[]] {
  // Each side takes two neighbouring ports: called with port 3, it declares motors on 3 and 4 and
  // then the group that joins them. The group comes last because it names both motors.
  const cpp = (side: string, port: number, reversed: string) => [
    `motor ${side}MotorA = motor(PORT${port}, ${cppGear}${reversed});`,
    `motor ${side}MotorB = motor(PORT${port + 1}, ${cppGear}${reversed});`,
    `motor_group ${side} = motor_group(${side}MotorA, ${side}MotorB);`,
  ];
  // The same three steps in Python, where names are in lower case and the flag is `True` or
  // `False`.
  const python = (side: string, port: number, reversed: string) => [
    `${side}_motor_a = Motor(Ports.PORT${port}, ${pythonGear}${reversed})`,
    `${side}_motor_b = Motor(Ports.PORT${port + 1}, ${pythonGear}${reversed})`,
    `${side} = MotorGroup(${side}_motor_a, ${side}_motor_b)`,
  ];
  // The left side is on ports 1 and 2, the right side on 3 and 4 and reversed. The flags are
  // passed as text because the two languages spell them differently.
  return [
    [...cpp('DrivetrainLeft', 1, 'false'), ...cpp('DrivetrainRight', 3, 'true')],
    [...python('drivetrain_left', 1, 'False'), ...python('drivetrain_right', 3, 'True')],
  ];
}
/**
 * The gear text brings its own comma and space. `ratio18_1, ` gives `motor(PORT1, ratio18_1,
 * false)`, while the empty text below gives `motor(PORT1, false)`, with no comma left over.
 */
const geared = fourMotors('ratio18_1, ', 'GearSetting.RATIO_18_1, ');
const ungeared = fourMotors('', '');

/**
 * The default for two motors without gears, shared by `Torra` and `Mibo`: here too the right side
 * is the reversed one.
 */
const twoMotors = {
  cpp: ['motor DrivetrainLeft = motor(PORT1, false);', 'motor DrivetrainRight = motor(PORT2, true);'],
  python: ['drivetrain_left = Motor(Ports.PORT1, False)', 'drivetrain_right = Motor(Ports.PORT2, True)'],
};

/**
 * Only the Python text counts for `Pello`; the C++ text is left empty and the test below does not
 * compare it. Ports count from 1 in the row but from 0 in the program, so port 4 is written as 3.
 */
const pello = (type: string, ports: number[], python: string[], setting?: Settings): Row => [
  type,
  ports,
  '',
  lines(...python),
  setting,
];

/**
 * The type demands an entry for each configurable line. Several rows trace a setting into a
 * number: a `width` of 10 inches becomes 254 mm, a `gearRatio` of `3:2` becomes 1.5 and `1:3`
 * becomes 0.3333333333333333. A last port of 0 in a drivetrain stands for no sensor on a port:
 * `Torra` then gets a plain `drivetrain`, while `Mibo` with the `integrated` type still gets a
 * `smartdrive`, using `BrainInertial`. The order of the rows has no meaning, since the types are
 * sorted before they are compared.
 */
const table: Record<ConfigurableLine, Row[]> = {
  Kelda: [
    ...ofKeldaAndTorra,
    [
      'Controller',
      [],
      'controller Controller = controller(partner);',
      'controller = Controller(PARTNER)\n',
      { id: 'partner' },
    ],
    [
      'Motor',
      [3],
      'motor Motor3 = motor(PORT3, ratio36_1, false);\n',
      'motor_3 = Motor(Ports.PORT3, GearSetting.RATIO_36_1, False)\n',
      { gear: 'ratio36_1' },
    ],
    [
      'Kesh',
      [3],
      'motorkesh KESH_3 = motorkesh(PORT3, true);\n',
      'kesh_3 = MotorKesh(Ports.PORT3, True)\n',
      { reversed: 'true' },
    ],
    [
      'Rotation',
      [3],
      'rotation Rotation3 = rotation(PORT3, false);\n',
      'rotation_3 = Rotation(Ports.PORT3, False)\n',
      { reversed: 'True' },
    ],
    [
      'MotorGroup',
      [1, 2],
      lines(
        'motor MotorGroup1MotorA = motor(PORT1, ratio6_1, false);',
        'motor MotorGroup1MotorB = motor(PORT2, ratio6_1, true);',
        'motor_group MotorGroup1 = motor_group(MotorGroup1MotorA, MotorGroup1MotorB);',
      ),
      lines(
        'motor_group_1_motor_a = Motor(Ports.PORT1, GearSetting.RATIO_6_1, False)',
        'motor_group_1_motor_b = Motor(Ports.PORT2, GearSetting.RATIO_6_1, True)',
        'motor_group_1 = MotorGroup(motor_group_1_motor_a, motor_group_1_motor_b)',
      ),
      { gear: 'ratio6_1', motor_b_reversed: 'true' },
    ],
    [
      'Drivetrain2',
      [1, 2, 3],
      lines(
        'motor DrivetrainLeft = motor(PORT1, ratio18_1, true);',
        'motor DrivetrainRight = motor(PORT2, ratio18_1, false);',
        'gyro DrivetrainGyro = gyro(Brain.ThreeWirePort.C);',
        'smartdrive Drivetrain = smartdrive(DrivetrainLeft, DrivetrainRight, DrivetrainGyro, 319.19, 254, 130, mm, 1.5);',
      ),
      lines(
        'drivetrain_left = Motor(Ports.PORT1, GearSetting.RATIO_18_1, True)',
        'drivetrain_right = Motor(Ports.PORT2, GearSetting.RATIO_18_1, False)',
        'drivetrain_gyro = Gyro(brain.three_wire_port.c)',
        'drivetrain = SmartDrive(drivetrain_left, drivetrain_right, drivetrain_gyro, 319.19, 254, 130, MM, 1.5)',
      ),
      { hasGyro: 'true', reversed: 'true', width: '10', unit: 'in', gearRatio: '3:2' },
    ],
    [
      'Drivetrain4',
      [1, 2, 3, 4, 5],
      lines(
        ...geared[0],
        'gps DrivetrainGPS = gps(PORT5, 0, 0, mm, 180);',
        'smartdrive Drivetrain = smartdrive(DrivetrainLeft, DrivetrainRight, DrivetrainGPS, 319.19, 295, 130, mm, 1);',
      ),
      lines(
        ...geared[1],
        'drivetrain_gps = Gps(Ports.PORT5, 0, 0, MM, 180)',
        'drivetrain = SmartDrive(drivetrain_left, drivetrain_right, drivetrain_gps, 319.19, 295, 130, MM, 1)',
      ),
      { gyroType: 'gps' },
    ],
  ],
  Torra: [
    ...ofKeldaAndTorra,
    ...withoutGears,
    ['Controller', [], 'controller Controller = controller(primary);', 'controller = Controller(PRIMARY)\n'],
    ...plain('SignalTower signaltower signal_tower SignalTower', false),
    ['WendalArm', [10], 'arm Arm10 = arm(PORT10);', 'arm10 = Arm(Ports.PORT10)\n'],
    [
      'Motor',
      [2],
      'motor Motor2 = motor(PORT2, true);\n',
      'motor_2 = Motor(Ports.PORT2, True)\n',
      { reversed: 'true' },
    ],
    [
      'Rotation',
      [3],
      'rotation Rotation3 = rotation(PORT3, true);',
      'rotation_3 = Rotation(Ports.PORT3, True)\n',
      { reversed: 'true' },
    ],
    [
      'Drivetrain2',
      [1, 2, 3],
      lines(
        ...twoMotors.cpp,
        'inertial DrivetrainInertial = inertial(PORT3);',
        'smartdrive Drivetrain = smartdrive(DrivetrainLeft, DrivetrainRight, DrivetrainInertial, 259.34, 230, 110, mm, 1);',
      ),
      lines(
        ...twoMotors.python,
        'drivetrain_inertial = Inertial(Ports.PORT3)',
        'drivetrain = SmartDrive(drivetrain_left, drivetrain_right, drivetrain_inertial, 259.34, 230, 110, MM, 1)',
      ),
      { gyroType: 'inertial' },
    ],
    [
      'Drivetrain4',
      [1, 2, 3, 4, 0],
      lines(
        ...ungeared[0],
        'drivetrain Drivetrain = drivetrain(DrivetrainLeft, DrivetrainRight, 259.34, 230, 110, mm, 1);',
      ),
      lines(
        ...ungeared[1],
        'drivetrain = DriveTrain(drivetrain_left, drivetrain_right, 259.34, 230, 110, MM, 1)',
      ),
    ],
  ],
  Mibo: [
    ['Controller', [], 'controller Controller = controller();', 'controller = Controller()\n'],
    ...ofAllThree,
    ...withoutGears,
    ...plain(
      'Bumper bumper bumper Bumper\nTouchLED touchled touchled Touchled\nSonar sonar sonar Sonar\nGyro gyro gyro Gyro',
      false,
    ),
    ['Motor', [1], 'motor Motor1 = motor(PORT1, false);', 'motor_1 = Motor(Ports.PORT1, False)\n'],
    [
      'Drivetrain',
      [1, 2, 0],
      lines(
        ...twoMotors.cpp,
        'smartdrive Drivetrain = smartdrive(DrivetrainLeft, DrivetrainRight, BrainInertial, 200, 173, 76, mm, 1);',
      ),
      lines(
        ...twoMotors.python,
        'drivetrain = SmartDrive(drivetrain_left, drivetrain_right, brain_inertial, 200, 173, 76, MM, 1)',
      ),
      { gyroType: 'integrated' },
    ],
  ],
  Pello: [
    pello(
      'Trundle',
      [1, 2, 3, 4],
      [
        'drivetrain = Drivetrain("Drivetrain", 0, 3, 1)',
        'bumper = LEDBumper("LEDBumper", 1)',
        'magnet = Magnet("Magnet", 2)',
        'eye = Eye()',
      ],
    ),
    pello(
      'Robot Arm',
      [1, 3, 4],
      ['arm = Motor("Motor", 0)', 'magnet = Magnet("Magnet", 2)', 'base = Motor("Motor", 3)', 'eye = Eye()'],
    ),
    pello('Zipster', [4, 1], ['drivetrain = Drivetrain("Drivetrain", 3, 0, 1.5)']),
    pello('Drivetrain', [1, 2], ['drivetrain = Drivetrain("Drivetrain", 0, 1, 0.3333333333333333)'], {
      gearRatio: '1:3',
    }),
    pello('Motor', [4], ["motor_4 = Motor('Motor', 3)"]),
    pello('LEDBumper', [2], ["bumper = LEDBumper('LEDBumper', 1)"]),
    pello('Magnet', [3], ['magnet = Magnet("Magnet", 2)']),
    pello('Eye', [], ['eye = Eye()']),
  ],
};

// `Object.entries` types its keys as plain strings, hence the cast back to the names of the lines.
describe.each(Object.entries(table) as [ConfigurableLine, Row[]][])('%s', (line, rows) => {
  test.each(rows)('declares %s', async (type, ports, cpp, python, setting) => {
    // Devices of the row before must be gone, or the same port would be used twice.
    await emptyRobot(line);
    const device = addDevice(type, ports, { setting });
    expect(device.pythonConstructor).toBe(python);
    // The rows of `Pello` hold an empty text here, which is a gap and not an expectation.
    if (line !== 'Pello') expect(device.cppConstructor).toBe(cpp);
  });

  // Works in both directions: a type that the line offers but the table lacks fails, and so does a
  // row for a type that is not offered. Lengths count as well, so a type listed twice on one side
  // only is noticed.
  test('has no type that the table leaves out', async () => {
    await emptyRobot(line);
    expect(
      lineTypes()
        .map(({ label }) => label)
        .sort(),
    ).toEqual(rows.map(([type]) => type).sort());
  });

  test('reads back every device that it has stored', async () => {
    await configureRobot(line);
    // Taken before loading, because `loadDevices` works on the same manager.
    const before = manager.getConstructorList('python');
    // Going through JSON leaves only what a saved file could hold: `undefined` fields vanish, and
    // no object is shared with the devices still in the manager.
    manager.loadDevices(JSON.parse(JSON.stringify(manager.getStoredDevices())));
    expect(manager.getConstructorList('python')).toEqual(before);
  });
});

test('a device on an expander is declared after it, under the name of each language', async () => {
  await emptyRobot('Kelda');
  // The switch is added first on purpose. That it still comes second in both lists, at index 1,
  // shows that the list is not simply in the order of adding. `source` is the port of the
  // expander, and port 2 on it becomes the letter B, which gives the name `LimitSwitch4B`.
  addDevice('LimitSwitch', [2], { source: 4 });
  addDevice('Expander', [4]);
  expect(manager.getConstructorList('cpp')[1]).toBe('limit LimitSwitch4B = limit(Expander4.B);');
  expect(manager.getConstructorList('python')[1]).toBe('limit_switch_4b = Limit(expander_4.b)\n');
});

// The expected program is compared as a whole, spaces included. Speeds are mixed from two axes:
// with A at 40 and C at 10, the left side gets 50 and the right side 30. A speed must exceed 5 in
// size to count, so a stick at rest leaves the motors alone. The two remembered flags make each
// stop happen once after letting go, and not again in each round of the loop.
test('the controller drives and spins as its settings say, and lets go of the motors afterwards', async () => {
  await emptyRobot('Mibo');
  addDevice('Drivetrain', [1, 2, 0]);
  addDevice('Motor', [3]);
  // The motor is named as in C++, `Motor3`, yet the Python program must say `motor_3`. `eFlipped`
  // swaps the pair, so `EDown` spins forward. No device is called `Gone`, so the F buttons must
  // leave no trace in the program.
  addDevice('Controller', [], { setting: { drive: 'split', e: 'Motor3', eFlipped: 'true', f: 'Gone' } });
  // The backslash after the opening quote keeps the first line break out of the text. If there
  // were no code at all, `?.` would give `undefined` and the comparison would fail.
  expect(manager.getRemoteControllerCode('python')?.task).toBe(`\
# While this is on, the controller drives the robot as set in Devices
remote_control_code_enabled = True

def remote_control_loop():
    controller_is_driving = False
    controller_holds_e = False
    while True:
        # The joysticks drive the drivetrain
        controller_left_speed = controller.axisA.position() + controller.axisC.position()
        controller_right_speed = controller.axisA.position() - controller.axisC.position()
        if remote_control_code_enabled and (abs(controller_left_speed) > 5 or abs(controller_right_speed) > 5):
            drivetrain_left.set_velocity(controller_left_speed, PERCENT)
            drivetrain_left.spin(FORWARD)
            drivetrain_right.set_velocity(controller_right_speed, PERCENT)
            drivetrain_right.spin(FORWARD)
            controller_is_driving = True
        elif controller_is_driving:
            drivetrain_left.stop()
            drivetrain_right.stop()
            controller_is_driving = False

        # EUp and EDown spin motor_3
        if remote_control_code_enabled and controller.buttonEDown.pressing():
            motor_3.spin(FORWARD)
            controller_holds_e = True
        elif remote_control_code_enabled and controller.buttonEUp.pressing():
            motor_3.spin(REVERSE)
            controller_holds_e = True
        elif controller_holds_e:
            motor_3.stop()
            controller_holds_e = False

        wait(20, MSEC)`);
});

test('a controller that drives nothing starts no task, but a block can still switch it', async () => {
  await emptyRobot('Torra');
  // `tank` asks for driving, but the robot has no drivetrain, so there is nothing to drive.
  addDevice('Controller', [], { setting: { drive: 'tank' } });
  // The `$` ties the flag to the very end of the text, so no loop may follow it. `toEqual` also
  // rejects any further field that has a value, which is how the test sees that nothing is
  // started.
  expect(manager.getRemoteControllerCode('cpp')).toEqual({
    task: expect.stringMatching(/\nbool RemoteControlCodeEnabled = true;$/),
  });
});

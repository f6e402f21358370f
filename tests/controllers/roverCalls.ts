/**
 * What the robot on the desk does for each command of its library, and what it answers to each question. What it lacks is named on
 * its card, and so is a command without a row: nobody looks in the program for what is missing here.
 */
import type { TextKey } from '../../src/textKeys';
import type { Answer, LibraryCall, Rover } from './rover';
import type { LittleScreen } from './screen';

/** Of a motor at full speed, each second. */
const motorDegrees = 600;
/**
 * A number given in VOLT is measured against this, so 6 volts turn a motor at 50 percent; the
 * voltage row answers with it too.
 */
const fullVoltage = 12;
/** Milliseconds. */
const soundTime = 1500;
/**
 * Milliseconds for which is_calibrating answers yes after calibrate. The calibrate row itself
 * gives no promise, so a program that wants to wait has to ask.
 */
const calibrationTime = 1000;
const fadeTimes: Record<string, number> = { OFF: 0, FAST: 400, SLOW: 1500 };
/** How far what it kicks flies, in millimetres. */
const kicks: Record<string, number> = { SOFT: 100, MEDIUM: 200, HARD: 350 };
/** Half as fast, and half as fast again. */
const paces: Record<string, number> = { PRECISION: 0.5, BALANCED: 1, PERFORMANCE: 1.5 };
/**
 * For these owners, pressing asks whether the robot touches something; for the others it asks
 * whether it is pressed.
 */
const switches = ['Bumper', 'Limit'];

/** Devices that do not stand on the desk. The values are their names among the program's texts. */
const absent = {
  Accelerometer: 'device.Accel2G',
  Arm: 'device.WendalArm',
  DigitalIn: 'device.DigitalIn',
  DigitalOut: 'device.DigitalOut',
  Electromagnet: 'device.Electromagnet',
  Encoder: 'device.Encoder',
  Light: 'device.Light',
  Potentiometer: 'device.Potentiometer',
  Pneumatic: 'device.Pneumatic',
  PotentiometerV2: 'device.PotentiometerV2',
  Rotation: 'device.Rotation',
  Servo: 'device.Servo',
  SignalTower: 'device.SignalTower',
} as const satisfies Record<string, TextKey>;

/** What a program asked for in vain: one of those devices, or a phrase of the desk. */
export type Lack =
  | (typeof absent)[keyof typeof absent]
  | 'device.Vision'
  | 'blockeditor:flenn_options_vision_hoop'
  | 'blockeditor:flenn_options_vision_landing_pad'
  | `AprilTag ${number}`
  | 'friend'
  | 'sticks'
  | 'colors'
  | 'gestures'
  | 'pictures'
  | 'photos'
  | 'payload'
  | 'below'
  | `${string}()`;

/**
 * A light command that names no light goes to all of these.
 */
export const builtInLights = ['LED1', 'LED2', 'LED3', 'LED4', 'LED5', 'LED6'];

/** Who takes a command, where several devices know one of that name. */
const groups: Record<string, string> = {
  ...{ DriveTrain: 'wheels', SmartDrive: 'wheels', Robot: 'wheels', Drone: 'wheels' },
  ...{ Motor: 'motor', MotorGroup: 'motor', MotorKesh: 'motor', MotorVell: 'motor', Quellor: 'motor' },
  ...{ 'Brain.Lcd': 'screen', 'Controller.Lcd': 'screen', Screen: 'screen' },
};

/** What a call says, as its row needs it. */
const read = ({ title, device, values, keywords, pause = Number.POSITIVE_INFINITY }: LibraryCall) => {
  // Positional values stand first and keyword values after them. Rows that take the first of these
  // therefore get a keyword only where no positional value was given.
  const given = [...values, ...Object.values(keywords)];
  // The order of `given` is kept, so rows that pick numbers by place get the positional ones
  // before those given by keyword.
  const numbers = given.filter((value) => typeof value === 'number');
  const { precision } = keywords;
  // Multiplying by it brings a measure to millimetres or degrees, and dividing brings an answer
  // back to the unit of the call: 10 INCHES are 254 millimetres, 2 TURNS are 720 degrees. Other
  // units pass as they are.
  const factor = given.includes('INCHES') ? 25.4 : given.includes('TURNS') ? 360 : 1;
  return {
    title,
    device,
    given,
    keywords,
    numbers,
    pause,
    owner: title.replace(/\.\w+$/, ''),
    sign: given.some((value) => ['REVERSE', 'LEFT', 'DOWN'].includes(String(value))) ? -1 : 1,
    /** The first number in millimetres or degrees. */
    amount: (numbers[0] ?? 0) * factor,
    factor,
    text: values
      .map((value) =>
        typeof value === 'number' && typeof precision === 'number' ? value.toFixed(precision) : value,
      )
      .join(' '),
  };
};
type Call = ReturnType<typeof read>;

/** A promise settles when the robot has got there. */
type Row = (rover: Rover, call: Call) => Answer | Promise<void>;

const zero: Row = () => 0;
const no: Row = () => false;
const yes: Row = () => true;
/** It tells of this by itself, when it happens. */
const told: Row = () => undefined;
/** Nobody could see a difference: nothing on the desk is heavy, and each bump is a hard one. */
export const unseen: Row = () => undefined;

const turnTo: Row = (rover, { amount }) => rover.turnTo(amount);
/** After a whole turn it is 0, and not a hair's breadth below 360. */
const heading: Row = (rover, { pause }) => ((Number(rover.headingAfter(pause).toFixed(6)) % 360) + 360) % 360;
/**
 * Where the robot looks now becomes heading 0. It is stopped first, so that it does not turn on
 * while the new zero is taken.
 */
const calibrate: Row = (rover) => {
  rover.body.stop();
  rover.zeroHeading = rover.body.heading;
  rover.calibratedAt = Date.now() + calibrationTime;
};
/** From -180 to 180. */
const yaw: Row = (rover) => rover.heading - 360 * Math.round(rover.heading / 360);
/**
 * It is not folded into one turn, unlike heading and yaw: after a turn and a quarter it answers
 * 450, where heading answers 90 and yaw 90 as well.
 */
const rotation: Row = (rover) => rover.heading;
/**
 * The robot does not turn for this; only the zero moves. With the body at 130 and 90 asked for,
 * the zero becomes 40. The reset rows use it too: without a number the amount is 0, and the
 * present direction becomes the zero.
 */
const setHeading: Row = (rover, { amount }) => {
  rover.zeroHeading = rover.body.heading - amount;
};
/**
 * A call that names no axis means the upright one, the only one about which this robot turns.
 */
const axisOf = ({ given }: Call) => given.find((value) => /^[XYZ]AXIS$/.test(String(value))) ?? 'ZAXIS';
/** It drives on a floor that is level. */
const acceleration: Row = (_, call) => (axisOf(call) === 'ZAXIS' ? 1 : 0);
/**
 * On a level floor nothing tips the robot, so the other two axes answer 0.
 */
const turnRate: Row = ({ body }, call) => (axisOf(call) === 'ZAXIS' ? inUnits(body.turning, call, 'DPS') : 0);
/** Degrees a second as what the call asks for, or else as `usual`. */
const inUnits = (speed: number, { given }: Call, usual: 'DPS' | 'PERCENT') => {
  // One turn a minute is 360 degrees in 60 seconds, or 6 degrees a second: full speed, 600, makes
  // 100 RPM.
  if (given.includes('RPM')) return speed / 6;
  // A unit in the call goes before the usual one. As a percentage, 300 degrees a second are 50.
  return given.includes('DPS') || usual === 'DPS' ? speed : (100 * speed) / motorDegrees;
};

/**
 * The body measures in lengths of the desk. Dividing by the scale gives millimetres, and dividing
 * by the factor gives the unit that was asked for.
 */
const room: Row = (rover, { factor }) => rover.body.room / rover.scale / factor;
const isNear: Row = ({ body }) => body.seen !== null;
/** A dark line gives little light back. */
const reflectivity: Row = ({ body }) => (body.onLine ? 5 : 80);
/** What is before the robot's eye, or else below it. */
const color: Row = ({ body }) =>
  `Color.${(body.seen?.color ?? (body.onLine ? 'black' : 'none')).toUpperCase()}`;
/**
 * Degrees on the colour wheel, for each colour that a thing before the eye can have.
 */
const hues = { red: 0, green: 120, blue: 240 };

const place =
  (axis: keyof Rover['place']): Row =>
  (rover, { factor }) =>
    rover.place[axis] / factor;
/**
 * The field has a zero of its own: set_location shifts `middle` for it, while the set position
 * commands shift `origin` for `place`. Neither changes the other here.
 */
const onField =
  (axis: 'x' | 'y'): Row =>
  (rover, { factor }) =>
    rover.fieldPlace[axis] / factor;
/**
 * Nothing drives here. The zero of each axis is shifted by the difference between the wanted and
 * the present place: at x 30 with 100 asked for, the shift is 70.
 */
const setPlace: Row = (rover, { numbers, keywords, factor }) => {
  // Axes given by keyword are the only ones set, and the rest keep their zero. Without such
  // keywords the numbers count as x, y and z in this order, so two numbers leave z alone.
  const named = (['x', 'y', 'z'] as const).filter((axis) => axis in keywords);
  const axes = named.length > 0 ? named : (['x', 'y', 'z'] as const).slice(0, numbers.length);
  const { place: now } = rover;
  for (const [at, axis] of axes.entries())
    rover.origin[axis] += Number(keywords[axis] ?? numbers[at]) * factor - now[axis];
};

const isMoving: Row = ({ isBusy }) => isBusy;
const isStill: Row = ({ isBusy }) => !isBusy;
/**
 * A rover without a brain answers undefined.
 */
const battery: Row = ({ brain }) => brain?.battery;
const seconds: Row = (rover, { given }) =>
  (Date.now() - rover.timerBegan) / (given.includes('MSEC') ? 1 : 1000);
const resetTimer: Row = (rover) => {
  rover.timerBegan = Date.now();
};
/**
 * It stores a percentage, which later moves read; without a number that is 50. Driving and moving
 * share one value, while turning and climbing have their own.
 */
const setSpeed =
  (of: 'drive' | 'turn' | 'climb'): Row =>
  (rover, { numbers: [percent = 50] }) => {
    rover.speeds[of] = percent;
  };
/**
 * The promise looks at `soundUntil` anew each time, and does not keep an end of its own. That is
 * how Sound.stop can end the wait early, and how a later sound can make it longer.
 */
const sound: Row = (rover, { numbers: [time = soundTime] }) => {
  rover.soundUntil = Date.now() + time;
  return rover.until(() => Date.now() >= rover.soundUntil);
};
/**
 * A look that is not named here leaves the eyes in the middle, at 0.
 */
const gazes: Record<string, number> = { LOOK_LEFT: -7, LOOK_RIGHT: 7 };
const showFace: Row = (rover, { given }) => {
  rover.face = String(given[0]).toLowerCase();
  rover.gaze = gazes[String(given[1])] ?? 0;
};
/** As CSS writes it. */
const colorOf = ({ given }: Call, usual: string) =>
  String(given.find((value) => typeof value === 'string' && !/LED/.test(value)) ?? usual)
    .replace('Color.', '')
    .toLowerCase();
/** One light, or all that it is built with. */
const lightsOf = (rover: Rover, { device, given }: Call) => {
  // A device on a port is one light by itself, whatever else the call says.
  if (/PORT|Triport/.test(device)) return [rover.lightOf(device)];
  // Among the built-in lights a name such as LED3 picks one; without it all six are taken.
  const one = given.find((value) => /^LED\d$/.test(String(value)));
  return one ? [rover.lightOf(String(one))] : builtInLights.map((name) => rover.lightOf(name));
};
/**
 * The colour is worked out from the call only when it is made, so one maker serves rows with a
 * fixed colour and rows that read theirs.
 */
const shine =
  (color: (call: Call) => string): Row =>
  (rover, call) => {
    for (const light of lightsOf(rover, call)) light.shine(color(call));
  };
const lightUp =
  (power: (call: Call) => number): Row =>
  (rover, call) => {
    rover.eyeLight = power(call);
  };
/**
 * `way` tells how many degrees are left from the present position, with their sign. Without it the
 * motor runs on, and the program does not wait for it.
 */
const spin =
  (way?: (position: number, call: Call) => number): Row =>
  (rover, call) => {
    const motor = rover.motorOf(call.device);
    const degrees = way?.(motor.position, call);
    const { given, numbers } = call;
    // Volts count for this one turn and leave the stored percentage alone: 3 volts make 25
    // percent, and the next spin without volts has the old speed again.
    const percent = given.includes('VOLT') ? (100 * numbers[0]!) / fullVoltage : motor.percent;
    // A measured turn gets its direction from the degrees, an endless one from the words of the
    // call. To go from 90 to 30 degrees at 50 percent the degrees are -60 and the speed is -300.
    const speed = (Math.sign(degrees ?? call.sign) * motorDegrees * percent) / 100;
    // The time limit goes along only with a measured turn; an endless one is meant to last.
    motor.go(speed, degrees, degrees === undefined ? undefined : motor.timeout);
    // The wait ends when the motor stands still, for whatever reason, so a stop from elsewhere
    // frees the program too.
    return degrees === undefined ? undefined : rover.until(() => motor.speed === 0);
  };

/** In milliseconds; 0 is for ever. */
const timeLimit = ({ numbers: [time = 0], given }: Call) =>
  (given.includes('MSEC') ? 1 : 1000) * time || Number.POSITIVE_INFINITY;

const cursorAt =
  (side: 'row' | 'column'): Row =>
  ({ screen }) =>
    screen.cursor[side];

/** It hangs on the wall beyond the mat, and is the one that blocks ask for unless told otherwise. */
export const wallTag = { id: 1, x: 775, y: 66 };
/** What the camera could look for, and nobody has put there. */
const notThere: Record<string, Lack> = {
  SARVIK_ROBOT: 'friend',
  HOOP: 'blockeditor:flenn_options_vision_hoop',
  LANDING_PAD: 'blockeditor:flenn_options_vision_landing_pad',
  PAYLOAD: 'payload',
};

/** What its camera finds. A colour that somebody has taught it is none of those that the desk knows. */
const look = (rover: Rover, { given }: Call) => {
  // A picture is taken for each question, also for one that finds nothing.
  rover.takePicture();
  const kinds = given.map(String);
  for (const kind of kinds) {
    // What is not a tag counts here as the tag on the wall, so that it names no lack. TAG1 hangs
    // there and names none either, but TAG7 puts "AprilTag 7" on the card.
    const tag = Number(/^TAG(\d+)$/.exec(kind)?.[1] ?? wallTag.id);
    if (tag !== wallTag.id) rover.lacks.add(`AprilTag ${tag}`);
    // A colour or code that a program describes itself reads like this as text.
    if (/^Co(lor|de)desc/.test(kind)) rover.lacks.add('colors');
    if (kind in notThere) rover.lacks.add(notThere[kind]!);
  }
  // The things on the desk are seen by the camera that looks ahead. Asked for the one that looks
  // down, it notes the lack and finds nothing, whatever kinds were named.
  if (kinds.includes('DOWNWARD_CAMERA')) {
    rover.lacks.add('below');
    return [];
  }
  // One matching kind is enough. A call that names no kind gets an empty list.
  return rover.sights.filter((sight) => kinds.some((kind) => sight.kinds.includes(kind)));
};
/**
 * This stands in the list when nothing was found, so a program can read the first entry without
 * asking for the length: `exists` is false and all measures are 0.
 */
const nothing = {
  ...{ exists: false, id: 0, kinds: [], bearing: 0, angle: 0, width: 0, height: 0 },
  ...{ centerX: 0, centerY: 0, originX: 0, originY: 0 },
};
/**
 * The lack is noted when the command runs, not when its row is looked up, and the answer is
 * undefined, so the program goes on.
 */
const lacking =
  (what: Lack): Row =>
  ({ lacks }) =>
    void lacks.add(what);

/** A shape of these measures, with the first two as its place. */
const draw =
  (shape: (screen: LittleScreen, ...numbers: number[]) => void): Row =>
  ({ screen }, { numbers }) =>
    void shape(screen, ...numbers);

/**
 * Keys come in three forms, which `rowOf` tries in this order: a group with a command, the whole
 * title, and the bare command. A bare one serves each device that has no closer row, so a new one
 * may answer for more devices than intended.
 */
const rows: Record<string, Row> = {
  'wheels.drive': (rover, { sign }) => void rover.move({ drive: sign * rover.speeds.drive }),
  'wheels.drive_for': (rover, { sign, amount }) =>
    rover.move({ drive: sign * Math.sign(amount) * rover.speeds.drive }, Math.abs(amount)),
  'wheels.move_at': (rover, { amount }) => void rover.move({ drive: rover.speeds.drive, slide: amount }),
  'wheels.move_for': (rover, { owner, numbers: [first = 0, second = 0], factor }) => {
    // A drone names the angle first and the distance second; the others do it the other way round.
    const [distance, slide] = owner === 'Drone' ? [second * factor, first] : [first, second];
    // The length has no sign, so a negative distance is put into the speed: -200 drives 200
    // backwards.
    return rover.move({ drive: Math.sign(distance) * rover.speeds.drive, slide }, Math.abs(distance));
  },
  'wheels.move_with_vectors': (rover, { owner, numbers: [ahead = 0, right = 0, third = 0, fourth = 0] }) => {
    // For a drone the third number is the climb and the fourth the turn; for the others the third
    // is the turn, and they do not climb.
    const [up, turn] = owner === 'Drone' ? [third, fourth] : [0, third];
    if (owner === 'Drone') rover.climb(up);
    // The angle is counted from straight ahead towards the right: 50 ahead and 50 to the right
    // give 45, and only to the right gives 90.
    const slide = (Math.atan2(right, ahead) * 180) / Math.PI;
    // A turn alone is a move too, with a drive of 0. Both at 100 would make about 141 together,
    // hence the limit at 100.
    if (ahead || right || turn)
      void rover.move({ drive: Math.min(100, Math.hypot(ahead, right)), turn, slide });
    else rover.body.stop();
  },
  // To the right, ahead and up.
  'wheels.move_to': async (rover, { numbers: [right = 0, ahead = 0, up = 0], factor }) => {
    // The target is a place and not a distance, so the present place has to be taken off each of
    // the three numbers.
    const { x, y, z } = rover.place;
    const [across, along] = [right * factor - x, ahead * factor - y];
    // The way to the target is counted from the field's own ahead, but a slide from where the
    // robot looks. With the target at 45 degrees and the robot at 30, the slide is 15.
    const slide = (Math.atan2(across, along) * 180) / Math.PI - rover.body.heading;
    // This is not awaited at once, so that the climb begins in the same moment; the command ends
    // when both have got there.
    const flown = rover.move({ drive: rover.speeds.drive, slide }, Math.hypot(across, along));
    await Promise.all([flown, rover.climbBy(up * factor - z)]);
  },
  'wheels.turn': (rover, { sign }) => void rover.move({ turn: sign * rover.speeds.turn }),
  'wheels.turn_for': (rover, { sign, amount }) => rover.turnBy(sign * amount),
  'wheels.turn_to': turnTo,
  'wheels.turn_to_heading': turnTo,
  'wheels.turn_to_rotation': (rover, { amount }) => rover.turnBy(amount - rover.heading),
  'wheels.stop': (rover) => void rover.halt(),
  'wheels.stop_all_movement': (rover) => void rover.halt(),
  'wheels.hover': (rover) => void rover.halt(),
  'wheels.take_off': (rover, { amount }) => rover.takeOff(amount || 500),
  'wheels.land': (rover) => rover.land(),
  'wheels.climb': (rover, { sign }) => void rover.climb(sign * rover.speeds.climb),
  'wheels.climb_for': (rover, { sign, amount }) => rover.climbBy(sign * amount),
  'wheels.climb_to': (rover, { amount }) => rover.climbBy(amount - rover.place.z),
  'wheels.set_timeout': (rover, call) => {
    rover.timeout = timeLimit(call);
  },
  'wheels.set_stopping': (rover, { given: [mode] }) => {
    rover.stopping = String(mode);
  },
  'wheels.set_movement': (rover, { given: [profile] }) => {
    rover.pace = paces[String(profile)] ?? 1;
  },
  'wheels.set_steering': (rover, { given: [view] }) => {
    rover.isSteeredFromOutside = view === 'PILOT_VIEW';
  },
  set_drive_velocity: setSpeed('drive'),
  set_move_velocity: setSpeed('drive'),
  set_turn_velocity: setSpeed('turn'),
  set_climb_velocity: setSpeed('climb'),
  set_max_z_height: (rover, { amount }) => {
    // It is kept in millimetres, so it may be set in one unit and asked for in another: 20 INCHES
    // are stored as 508.
    rover.ceiling = amount;
  },
  get_max_z_height: ({ ceiling }, { factor }) => ceiling / factor,
  set_xy_position: setPlace,
  set_xyz_position: setPlace,
  get_x_position: place('x'),
  get_y_position: place('y'),
  get_z_position: place('z'),
  // Taking off and landing count as flight, since only `landed` has the motors off.
  get_flight_state: ({ flight }) => (flight === 'landed' ? 'MOTOR_OFF' : 'FLIGHT'),
  is_climb_active: ({ height }) => height.speed !== 0,
  // Hovering is flying with nothing to do; during take-off and landing it is false, even if the
  // rover is not busy.
  is_hovering: ({ flight, isBusy }) => flight === 'flying' && !isBusy,
  is_taking_off: ({ flight }) => flight === 'takingOff',
  is_landing: ({ flight }) => flight === 'landing',
  is_landed: ({ flight }) => flight === 'landed',
  is_safe_mode: no,
  'Range.get_distance': (rover, call) =>
    call.given.includes('DOWNWARD_RANGE') ? rover.height.position / call.factor : room(rover, call),

  'motor.spin': spin(),
  'motor.spin_for': spin((_, { sign, amount }) => sign * amount),
  'motor.spin_to_position': spin((position, { amount }) => amount - position),
  'motor.stop': (rover, { device }) => void rover.motorOf(device).halt(),
  'motor.set_position': (rover, { device, amount }) => void rover.motorOf(device).stop(amount),
  'motor.set_velocity': (rover, { device, numbers: [percent = 50] }) => {
    rover.motorOf(device).percent = percent;
  },
  'motor.set_timeout': (rover, call) => {
    // Each motor has a limit of its own, apart from the one for the wheels. A measured turn takes
    // it along when it begins.
    rover.motorOf(call.device).timeout = timeLimit(call);
  },
  'motor.set_stopping': (rover, { device, given: [mode] }) => {
    rover.motorOf(device).stopping = String(mode);
  },
  'motor.set_max_torque': unseen,
  'motor.position': (rover, { device, factor }) => rover.motorOf(device).position / factor,
  'motor.is_spinning': (rover, { device }) => rover.motorOf(device).speed !== 0,
  'motor.is_done': (rover, { device }) => rover.motorOf(device).speed === 0,
  'motor.velocity': (rover, call) => inUnits(rover.motorOf(call.device).speed, call, 'PERCENT'),
  'wheels.velocity': ({ body }, call) =>
    inUnits(((body.motion?.drive ?? 0) * motorDegrees) / 100, call, 'PERCENT'),
  // Nothing on the desk is heavy.
  ...{ current: zero, power: zero, torque: zero, efficiency: zero, temperature: zero },

  // The console of the brain on the workcell.
  'Brain.print': ({ brain }, { text }) => void brain?.print?.(text),
  'Brain.new_line': ({ brain }) => void brain?.print?.('\r\n'),
  'Brain.clear_console': ({ brain }) => void brain?.print?.('\x1b[2J'),

  'screen.print': ({ screen }, { text }) => void screen.print(text),
  'screen.print_at': ({ screen }, { text, keywords: { x, y } }) =>
    void screen.printAt(text, Number(x), Number(y)),
  'screen.next_row': ({ screen }) => {
    // Rows and columns count from 1, so a new row begins at column 1.
    screen.cursor = { row: screen.cursor.row + 1, column: 1 };
  },
  'screen.set_cursor': ({ screen }, { numbers: [row = 1, column = 1] }) => {
    screen.cursor = { row, column };
  },
  'screen.clear_screen': ({ screen }, call) => void screen.clear(colorOf(call, 'black')),
  'screen.clear_row': ({ screen }, { numbers: [row = screen.cursor.row] }) => void screen.clearRow(row),
  'screen.set_origin': ({ screen }, { numbers: [x = 0, y = 0] }) => {
    screen.origin = { x, y };
  },
  'screen.set_font': ({ screen }, { given: [font] }) => {
    // The height is the first number in the name of the font: MONO20 has even letters 20 high, and
    // PROP30 uneven ones 30 high.
    screen.letters = { height: Number(/\d+/.exec(String(font))), areEven: String(font).includes('MONO') };
  },
  'screen.set_pen_width': ({ screen }, { numbers: [width = 1] }) => {
    screen.pen.width = width;
  },
  'screen.set_pen_color': ({ screen }, call) => {
    screen.pen.color = colorOf(call, 'white');
  },
  'screen.set_fill_color': ({ screen }, call) => {
    screen.fill = colorOf(call, 'transparent');
  },
  'screen.set_text_fill_color': ({ screen }, call) => {
    screen.paper = colorOf(call, 'transparent');
  },
  'screen.draw_pixel': draw((screen, x = 0, y = 0) => screen.drawDot(x, y)),
  'screen.draw_line': draw((screen, x1 = 0, y1 = 0, x2 = 0, y2 = 0) => screen.drawLine(x1, y1, x2, y2)),
  'screen.draw_rectangle': draw((screen, x = 0, y = 0, width = 0, height = 0) =>
    screen.drawBox(x, y, width, height),
  ),
  'screen.draw_circle': draw((screen, x = 0, y = 0, radius = 0) => screen.drawCircle(x, y, radius)),
  'screen.show_file': lacking('pictures'),
  // It is drawn at once.
  'screen.wait_for_render': unseen,
  ...{ 'screen.row': cursorAt('row'), 'screen.get_row': cursorAt('row') },
  ...{ 'screen.column': cursorAt('column'), 'screen.get_column': cursorAt('column') },
  // Nobody touches the glass itself.
  'screen.x_position': zero,
  'screen.y_position': zero,

  heading,
  rotation,
  get_heading: heading,
  get_yaw: yaw,
  get_rotation: rotation,
  get_roll: zero,
  get_pitch: zero,
  // Roll and pitch stay 0, because the robot stands level.
  orientation: (rover, call) => (call.given.includes('YAW') ? yaw(rover, call) : 0),
  set_heading: setHeading,
  set_rotation: setHeading,
  reset_heading: setHeading,
  reset_rotation: setHeading,
  acceleration,
  get_acceleration: acceleration,
  rate: turnRate,
  gyro_rate: turnRate,
  get_turn_rate: turnRate,
  calibrate,
  // No timer has to run for this: calibrate stores the end, and each question compares it with the
  // clock.
  is_calibrating: ({ calibratedAt }) => Date.now() < calibratedAt,
  x_position: onField('x'),
  y_position: onField('y'),
  set_location: (rover, { numbers: [x = 0, y = 0, heading = 0], factor }) => {
    // The middle shifts by what is missing: with the robot at 50 and 80 asked for, by 30.
    rover.middle.x += x * factor - rover.fieldPlace.x;
    rover.middle.y += y * factor - rover.fieldPlace.y;
    // The heading is in degrees, so the factor for lengths must not touch it: with INCHES, 90
    // would become 2286.
    rover.zeroHeading = rover.body.heading - heading;
  },
  quality: () => 100,
  object_distance: room,
  distance: room,
  get_distance: room,
  is_object_detected: isNear,
  'ObjectSensor.is_object_detected': ({ body, threshold }) => (body.seen ? 80 : 0) > threshold,
  // A thing before the eye counts as 80 and none as 0, and the value must be above the threshold:
  // 79 still detects it, 80 does not.
  set_threshold: (rover, { numbers: [threshold = 50] }) => {
    rover.threshold = threshold;
  },
  found_object: isNear,
  is_near_object: isNear,
  object_size: () => 'ObjectSizeType.MEDIUM',
  /** Metres a second. */
  object_velocity: ({ body, scale }) => body.speed / scale / 1000,
  color,
  primary_color: color,
  wheel_color: color,
  brightness: reflectivity,
  reflectivity,
  'ObjectSensor.reflectivity': ({ body }) => (body.seen ? 80 : 0),
  hue: ({ body }) => (body.seen ? hues[body.seen.color] : 0),
  // The answer of the color row, such as Color.RED, is looked for among the given values, so the
  // two have to be written alike.
  detects: (rover, call) => call.given.includes(String(color(rover, call))),
  set_light: lightUp(({ given, numbers: [power] }) => power ?? (String(given[0]).endsWith('ON') ? 100 : 0)),
  set_light_power: lightUp(({ numbers: [power = 50] }) => power),
  led: lightUp(({ given: [isOn] }) => (isOn ? 100 : 0)),
  ...{ gesture_enable: lacking('gestures'), gesture_disable: lacking('gestures') },
  ...{ gesture_up: lacking('gestures'), gesture_down: lacking('gestures') },
  ...{ gesture_left: lacking('gestures'), gesture_right: lacking('gestures') },
  get_gesture: () => ({ type: '' }),
  position: lacking('sticks'),
  'Axis.changed': lacking('sticks'),
  'Controller.Axis.changed': lacking('sticks'),
  ...{ pressed: told, released: told, changed: told, crashed: told },
  ...{ object_detected: told, object_lost: told },
  set_crash_sensitivity: unseen,
  pressing: (rover, { owner }) => (switches.includes(owner) ? rover.isTouching : rover.isPressed),
  is_done: isStill,
  is_stopped: isStill,
  is_moving: isMoving,
  // Driving and turning are asked for apart; a turn on the spot leaves this false and makes
  // is_turn_active true.
  is_move_active: ({ body }) => body.speed !== 0,
  is_turn_active: ({ body }) => body.turning !== 0,
  'Controller.is_connected': yes,
  get_name: ({ brain }) => brain?.settings.robotname,
  get_battery_level: battery,
  capacity: battery,
  // Of a battery that is nearly full.
  voltage: (_, { given }) => fullVoltage * (given.includes('MV') ? 1000 : 1),
  is_enabled: yes,
  is_driver_control: yes,
  is_autonomous: no,
  time: seconds,
  // Programs begin their random numbers with these.
  system: () => Math.round(performance.now()),
  // The same clock as above, in microseconds.
  system_high_res: () => Math.round(performance.now() * 1000),
  reset: resetTimer,
  clear: resetTimer,
  'Timer.event': (rover, { numbers: [wait = 0] }) => void rover.setAlarm(wait),
  'Led.on': shine((call) => colorOf(call, 'green')),
  'Led.off': shine(() => 'transparent'),
  'Touchled.on': shine(() => 'green'),
  'Touchled.off': shine(() => 'transparent'),
  'Touchled.set_color': shine((call) => colorOf(call, 'green')),
  'Touchled.set_hue': shine(({ numbers: [hue = 0] }) => `hsl(${hue} 85% 55%)`),
  'Touchled.set_brightness': (rover, { device, numbers: [brightness = 50] }) => {
    rover.lightOf(device).brightness = brightness;
  },
  'Touchled.set_fade': (rover, { device, given: [fade] }) => {
    // The name is taken with or without its prefix, and one that is not in the table changes the
    // light at once.
    rover.lightOf(device).fade = fadeTimes[String(fade).replace('FadeType.', '')] ?? 0;
  },
  'Emoji.show': showFace,
  'Emoji.hide': (rover) => {
    rover.face = '';
  },
  // Whoever shows the next face at once would never see this one.
  'Emoji.act': (rover, call) => {
    // The face is set before the wait begins, so it is in sight all the while. The wait shares
    // `soundUntil` with the sounds: is_active answers yes during it, and Sound.stop ends it.
    showFace(rover, call);
    return sound(rover, call);
  },
  play: sound,
  play_file: sound,
  play_note: sound,
  play_sound: sound,
  'Sound.rest': (rover, { amount }) => {
    // A rest has its own end and leaves `soundUntil` alone, so it is no sound for is_active, and
    // Sound.stop does not shorten it.
    const end = Date.now() + amount;
    return rover.until(() => Date.now() >= end);
  },
  'Sound.stop': (rover) => {
    // 0 is long past, so is_active turns false and a program that waits for its sound goes on.
    rover.soundUntil = 0;
  },
  'Controller.rumble': (rover) => {
    rover.rumblesUntil = Date.now() + soundTime;
  },
  is_active: ({ soundUntil }) => Date.now() < soundUntil,
  set_headset_volume: ({ headset }, { amount }) => {
    headset.volume = amount;
  },
  get_headset_volume: ({ headset }) => headset.volume,
  mute_microphone: ({ headset }) => {
    headset.isMuted = true;
  },
  is_microphone_muted: ({ headset }) => headset.isMuted,

  get_data: (rover, call) => {
    const seen = look(rover, call);
    // The list is never empty, unlike that of AiVision.take_snapshot, which may be.
    return seen.length > 0 ? seen : [nothing];
  },
  'AiVision.take_snapshot': (rover, call) =>
    look(rover, call).map((each) => ({
      ...each,
      id: each.color ? `ClassroomElements.${each.color}_CUBE` : each.id,
    })),
  'Vision.take_snapshot': lacking('device.Vision'),
  // The number says which kind of thing is held: 0 is the ball, 1 the orange barrel and 2 the blue
  // one.
  has_ball: (rover) => rover.holds(0),
  has_orange_barrel: (rover) => rover.holds(1),
  has_blue_barrel: (rover) => rover.holds(2),
  has_barrel: (rover) => rover.holds(1) || rover.holds(2),
  // An unknown force kicks as far as MEDIUM does.
  kick: (rover, { given: [force] }) => void rover.kick(kicks[String(force)] ?? 200),
  'Kicker.place': (rover) => void rover.kick(40),
  ...{ take_picture: lacking('photos'), start_recording: lacking('photos') },
  ...{ stop_recording: lacking('photos'), 'Camera.show': lacking('photos') },
  ...{ 'Vision.show': lacking('photos'), 'Vision.hide': lacking('photos') },
  ...{ grab_payload: lacking('payload'), release_payload: lacking('payload') },
  send: lacking('friend'),
  // There is no other robot on the desk, and its message never comes: until Stop.
  receive: ({ lacks }) => {
    // The lack is noted before the wait, as nothing comes after it: this promise does not settle
    // by itself.
    lacks.add('friend');
    return new Promise(() => {});
  },
  'Link.is_connected': lacking('friend'),
  is_message_available: lacking('friend'),
  get_number: zero,
};

export function rowOf(title: string): Row | undefined {
  // The last dot parts owner and command, so Brain.Lcd.print has the owner Brain.Lcd and ends at
  // screen.print. A title without a dot leaves both empty and can only match as a whole.
  const [, owner = '', name = ''] = /^(.+)\.(\w+)$/.exec(title) ?? [];
  // This comes before the rows, or else a bare one such as `position` would answer for a device
  // that is not there.
  if (owner in absent) return lacking(absent[owner as keyof typeof absent]);
  // From the closest to the widest: ObjectSensor.reflectivity has its own row, and other sensors
  // get the bare one. An owner without a group makes a first key that no row has.
  return rows[`${groups[owner]}.${name}`] ?? rows[title] ?? rows[name];
}

/** A drone on the ground does not move. */
const isFlight = (title: string) => /^Drone\.(move|turn|climb|hover)(_|$)/.test(title);

export function perform(rover: Rover, call: LibraryCall): Answer | Promise<void> {
  if (isFlight(call.title) && rover.flight === 'landed') {
    // The rover remembers that it was held back. The program gets undefined at once and does not
    // wait for a move that never begins.
    rover.isKeptDown = true;
    return undefined;
  }
  // A command without a row becomes a lack under its bare name, so Motor.foo is noted as foo().
  const row = rowOf(call.title) ?? lacking(`${call.title.replace(/^.*\./, '')}()`);
  return row(rover, read(call));
}

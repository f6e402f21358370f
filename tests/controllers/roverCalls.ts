/**
 * What the robot on the desk does for each command of its library, and what it answers to each question. A command without a row
 * does nothing. A question always has one, or its device is in `absent`: nobody waits for a made-up value.
 */
import type { TextKey } from '../../src/textKeys';
import type { Answer, LibraryCall, Rover } from './rover';

/** Of a motor at full speed, each second. */
const motorDegrees = 600;
/** Milliseconds. */
const soundTime = 1500;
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
  | 'friend'
  | 'sticks'
  | 'colors'
  | 'gestures'
  | 'drawings'
  | 'photos'
  | 'payload';

/** Who takes a command, where several devices know one of that name. */
const groups: Record<string, string> = {
  ...{ DriveTrain: 'wheels', SmartDrive: 'wheels', Robot: 'wheels', Drone: 'wheels' },
  ...{ Motor: 'motor', MotorGroup: 'motor', MotorKesh: 'motor' },
  ...{ 'Brain.Lcd': 'screen', 'Controller.Lcd': 'screen', Screen: 'screen' },
};

/** What a call says, as its row needs it. */
const read = ({ title, device, values, keywords }: LibraryCall) => {
  const given = [...values, ...Object.values(keywords)];
  const numbers = given.filter((value) => typeof value === 'number');
  const { precision } = keywords;
  const factor = given.includes('INCHES') ? 25.4 : given.includes('TURNS') ? 360 : 1;
  return {
    title,
    device,
    given,
    keywords,
    numbers,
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

const turnTo: Row = (rover, { amount }) => rover.turnTo(amount);
/** After a whole turn it is 0, and not a hair's breadth below 360. */
const heading: Row = (rover) => ((Number(rover.heading.toFixed(6)) % 360) + 360) % 360;
/** From -180 to 180. */
const yaw: Row = (rover) => rover.heading - 360 * Math.round(rover.heading / 360);
const rotation: Row = (rover) => rover.heading;
const setHeading: Row = (rover, { amount }) => {
  rover.zeroHeading = rover.body.heading - amount;
};
const axisOf = ({ given }: Call) => given.find((value) => /^[XYZ]AXIS$/.test(String(value))) ?? 'ZAXIS';
/** It drives on a floor that is level. */
const acceleration: Row = (_, call) => (axisOf(call) === 'ZAXIS' ? 1 : 0);
const turnRate: Row = ({ body }, call) => (axisOf(call) === 'ZAXIS' ? inUnits(body.turning, call, 'DPS') : 0);
/** Degrees a second as what the call asks for, or else as `usual`. */
const inUnits = (speed: number, { given }: Call, usual: 'DPS' | 'PERCENT') => {
  if (given.includes('RPM')) return speed / 6;
  return given.includes('DPS') || usual === 'DPS' ? speed : (100 * speed) / motorDegrees;
};

const room: Row = (rover, { factor }) => rover.body.room / rover.scale / factor;
const isNear: Row = ({ body }) => body.seen !== null;
/** A dark line gives little light back. */
const reflectivity: Row = ({ body }) => (body.onLine ? 5 : 80);
/** What is before the robot's eye, or else below it. */
const color: Row = ({ body }) =>
  `Color.${(body.seen?.color ?? (body.onLine ? 'black' : 'none')).toUpperCase()}`;
const hues = { red: 0, green: 120, blue: 240 };

const place =
  (axis: keyof Rover['place']): Row =>
  (rover, { factor }) =>
    rover.place[axis] / factor;
const setPlace: Row = (rover, { numbers, keywords, factor }) => {
  const named = (['x', 'y', 'z'] as const).filter((axis) => axis in keywords);
  const axes = named.length > 0 ? named : (['x', 'y', 'z'] as const).slice(0, numbers.length);
  const { place: now } = rover;
  for (const [at, axis] of axes.entries())
    rover.origin[axis] += Number(keywords[axis] ?? numbers[at]) * factor - now[axis];
};

const isMoving: Row = ({ isBusy }) => isBusy;
const isStill: Row = ({ isBusy }) => !isBusy;
const battery: Row = ({ brain }) => brain?.battery;
const seconds: Row = (rover, { given }) =>
  (Date.now() - rover.timerBegan) / (given.includes('MSEC') ? 1 : 1000);
const resetTimer: Row = (rover) => {
  rover.timerBegan = Date.now();
};
const setSpeed =
  (of: 'drive' | 'turn' | 'climb'): Row =>
  (rover, { numbers: [percent = 50] }) => {
    rover.speeds[of] = percent;
  };
const sound: Row = (rover) => {
  rover.soundUntil = Date.now() + soundTime;
};
const showFace: Row = (rover, { given }) => {
  rover.face = String(given[0]).toLowerCase();
};
/** One light, or all. */
const shine =
  (color: (call: Call) => string): Row =>
  (rover, call) => {
    const one = call.given.find((value) => /^LED\d$/.test(String(value)));
    rover.lights = rover.lights.map((now, at) =>
      one && one !== `LED${at + 1}` ? now : color(call).toLowerCase(),
    );
  };
const spin =
  (way?: (position: number, call: Call) => number): Row =>
  (rover, call) => {
    const motor = rover.motorOf(call.device);
    const degrees = way?.(motor.position, call);
    const speed = (Math.sign(degrees ?? call.sign) * motorDegrees * motor.percent) / 100;
    motor.go(speed, degrees, degrees === undefined ? undefined : motor.timeout);
    return degrees === undefined ? undefined : rover.until(() => motor.speed === 0);
  };

/** In milliseconds; 0 is for ever. */
const timeLimit = ({ numbers: [time = 0], given }: Call) =>
  (given.includes('MSEC') ? 1 : 1000) * time || Number.POSITIVE_INFINITY;

const cursorAt =
  (side: 'row' | 'column'): Row =>
  ({ cursor }) =>
    cursor[side];

/** What its camera finds. A colour that somebody has taught it is none of those that the desk knows. */
const look = (rover: Rover, { given }: Call) => {
  if (given.some((value) => /^Co(lor|de)desc/.test(String(value)))) rover.lacks.add('colors');
  const isAhead = !given.includes('DOWNWARD_CAMERA');
  return rover.sights.filter(({ kinds }) => isAhead && given.some((kind) => kinds.includes(String(kind))));
};
const nothing = {
  ...{ exists: false, id: 0, kinds: [], bearing: 0, angle: 0, width: 0, height: 0 },
  ...{ centerX: 0, centerY: 0, originX: 0, originY: 0 },
};
const lacking =
  (what: Lack): Row =>
  ({ lacks }) =>
    void lacks.add(what);

const drawing = lacking('drawings');

const rows: Record<string, Row> = {
  'wheels.drive': (rover, { sign }) => void rover.move({ drive: sign * rover.speeds.drive }),
  'wheels.drive_for': (rover, { sign, amount }) =>
    rover.move({ drive: sign * Math.sign(amount) * rover.speeds.drive }, Math.abs(amount)),
  'wheels.move_at': (rover, { amount }) => void rover.move({ drive: rover.speeds.drive, slide: amount }),
  'wheels.move_for': (rover, { owner, numbers: [first = 0, second = 0], factor }) => {
    const [distance, slide] = owner === 'Drone' ? [second * factor, first] : [first, second];
    return rover.move({ drive: Math.sign(distance) * rover.speeds.drive, slide }, Math.abs(distance));
  },
  'wheels.move_with_vectors': (rover, { owner, numbers: [ahead = 0, right = 0, third = 0, fourth = 0] }) => {
    const [up, turn] = owner === 'Drone' ? [third, fourth] : [0, third];
    if (owner === 'Drone') rover.climb(up);
    const slide = (Math.atan2(right, ahead) * 180) / Math.PI;
    if (ahead || right || turn)
      void rover.move({ drive: Math.min(100, Math.hypot(ahead, right)), turn, slide });
    else rover.body.stop();
  },
  // To the right, ahead and up.
  'wheels.move_to': async (rover, { numbers: [right = 0, ahead = 0, up = 0], factor }) => {
    const { x, y, z } = rover.place;
    const [across, along] = [right * factor - x, ahead * factor - y];
    const slide = (Math.atan2(across, along) * 180) / Math.PI - rover.body.heading;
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
  set_drive_velocity: setSpeed('drive'),
  set_move_velocity: setSpeed('drive'),
  set_turn_velocity: setSpeed('turn'),
  set_climb_velocity: setSpeed('climb'),
  set_max_z_height: (rover, { amount }) => {
    rover.ceiling = amount;
  },
  get_max_z_height: ({ ceiling }, { factor }) => ceiling / factor,
  set_xy_position: setPlace,
  set_xyz_position: setPlace,
  get_x_position: place('x'),
  get_y_position: place('y'),
  get_z_position: place('z'),
  get_flight_state: ({ flight }) => (flight === 'landed' ? 'MOTOR_OFF' : 'FLIGHT'),
  is_climb_active: ({ height }) => height.speed !== 0,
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
  'motor.stop': (rover, { device }) => void rover.motorOf(device).stop(),
  'motor.set_position': (rover, { device, amount }) => void rover.motorOf(device).stop(amount),
  'motor.set_velocity': (rover, { device, numbers: [percent = 50] }) => {
    rover.motorOf(device).percent = percent;
  },
  'motor.set_timeout': (rover, call) => {
    rover.motorOf(call.device).timeout = timeLimit(call);
  },
  'motor.position': (rover, { device, factor }) => rover.motorOf(device).position / factor,
  'motor.is_spinning': (rover, { device }) => rover.motorOf(device).speed !== 0,
  'motor.is_done': (rover, { device }) => rover.motorOf(device).speed === 0,
  'motor.velocity': (rover, call) => inUnits(rover.motorOf(call.device).speed, call, 'PERCENT'),
  'wheels.velocity': ({ body }, call) =>
    inUnits(((body.motion?.drive ?? 0) * motorDegrees) / 100, call, 'PERCENT'),
  // Nothing on the desk is heavy.
  ...{ current: zero, power: zero, torque: zero, efficiency: zero, temperature: zero },

  'screen.print': (rover, { text }) => void rover.print(text),
  // Its rows are 20 dots high, its letters 10 wide.
  'screen.print_at': (rover, { text, keywords: { x, y } }) => {
    const { cursor } = rover;
    rover.cursor = { row: 1 + Math.floor(Number(y) / 20), column: 1 + Math.floor(Number(x) / 10) };
    rover.print(text);
    rover.cursor = cursor;
  },
  ...{ 'screen.draw_pixel': drawing, 'screen.draw_line': drawing, 'screen.draw_rectangle': drawing },
  ...{ 'screen.draw_circle': drawing, 'screen.show_file': drawing },
  'screen.next_row': (rover) => {
    rover.cursor = { row: rover.cursor.row + 1, column: 1 };
  },
  'screen.set_cursor': (rover, { numbers: [row = 1, column = 1] }) => {
    rover.cursor = { row, column };
  },
  'screen.clear_screen': (rover) => void rover.clearScreen(),
  'screen.clear_row': ({ screen, cursor }, { numbers: [row = cursor.row] }) => {
    if (row <= screen.length) screen[row - 1] = '';
  },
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
  is_calibrating: no,
  // From the middle of the field.
  x_position: ({ body, scale }, { factor }) => (body.x - body.mat.width / 2) / scale / factor,
  y_position: ({ body, scale }, { factor }) => (body.mat.height / 2 - body.y) / scale / factor,
  quality: () => 100,
  object_distance: room,
  distance: room,
  get_distance: room,
  is_object_detected: isNear,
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
  detects: (rover, call) => call.given.includes(String(color(rover, call))),
  gesture_enable: lacking('gestures'),
  get_gesture: () => ({ type: '' }),
  position: lacking('sticks'),
  'Axis.changed': lacking('sticks'),
  'Controller.Axis.changed': lacking('sticks'),
  pressing: (rover, { owner }) => (switches.includes(owner) ? rover.isTouching : rover.isPressed),
  is_done: isStill,
  is_stopped: isStill,
  is_moving: isMoving,
  is_move_active: ({ body }) => body.speed !== 0,
  is_turn_active: ({ body }) => body.turning !== 0,
  'Controller.is_connected': yes,
  get_name: ({ brain }) => brain?.settings.robotname,
  get_battery_level: battery,
  capacity: battery,
  // Of a battery that is nearly full.
  voltage: (_, { given }) => 12 * (given.includes('MV') ? 1000 : 1),
  is_enabled: yes,
  is_driver_control: yes,
  is_autonomous: no,
  time: seconds,
  // Programs begin their random numbers with these.
  system: () => Math.round(performance.now()),
  system_high_res: () => Math.round(performance.now() * 1000),
  reset: resetTimer,
  clear: resetTimer,
  'Timer.event': (rover, { numbers: [wait = 0] }) => void rover.setAlarm(wait),
  'Led.on': shine(({ given }) => String(given.find((value) => !/LED/.test(String(value))) ?? 'green')),
  'Led.off': shine(() => ''),
  'Emoji.show': showFace,
  // Whoever shows the next face at once would never see this one.
  'Emoji.act': (rover, call) => {
    showFace(rover, call);
    sound(rover, call);
    return rover.until(() => Date.now() >= rover.soundUntil);
  },
  play: sound,
  play_file: sound,
  play_note: sound,
  play_sound: sound,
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
    return seen.length > 0 ? seen : [nothing];
  },
  'AiVision.take_snapshot': (rover, call) =>
    look(rover, call).map((each) => ({
      ...each,
      id: each.color ? `ClassroomElements.${each.color}_CUBE` : each.id,
    })),
  'Vision.take_snapshot': lacking('device.Vision'),
  has_ball: (rover) => rover.holds(0),
  has_orange_barrel: (rover) => rover.holds(1),
  has_blue_barrel: (rover) => rover.holds(2),
  has_barrel: (rover) => rover.holds(1) || rover.holds(2),
  kick: (rover) => void rover.kick(),
  ...{ take_picture: lacking('photos'), start_recording: lacking('photos') },
  grab_payload: lacking('payload'),
  // There is no other robot on the desk, and its message never comes: until Stop.
  receive: ({ lacks }) => {
    lacks.add('friend');
    return new Promise(() => {});
  },
  'Link.is_connected': lacking('friend'),
  is_message_available: lacking('friend'),
  get_number: zero,
};

export function rowOf(title: string): Row | undefined {
  const [, owner = '', name = ''] = /^(.+)\.(\w+)$/.exec(title) ?? [];
  if (owner in absent) return lacking(absent[owner as keyof typeof absent]);
  return rows[`${groups[owner]}.${name}`] ?? rows[title] ?? rows[name];
}

/** A drone on the ground does not move. */
const isFlight = (title: string) => /^Drone\.(move|turn|climb|hover)(_|$)/.test(title);

export function perform(rover: Rover, call: LibraryCall): Answer | Promise<void> {
  if (isFlight(call.title) && rover.flight === 'landed') {
    rover.isKeptDown = true;
    return undefined;
  }
  return rowOf(call.title)?.(rover, read(call));
}

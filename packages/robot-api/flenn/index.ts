/** The Python library of the drone. Programs run on its handheld controller. */
import {
  attitude,
  controller,
  GET_DATA_HELP,
  programStop,
  screen,
  sharedClasses,
  sharedEnums,
  sound,
  waits,
} from '../cameraRobots/shared';
import { apiClass, kindOf, method, robotApi } from '../define';
import { programBasics, threads } from '../programs';
import { command, constants, part, question, reading } from '../pythonRows';
import type { ApiMember, RobotApi } from '../types';

export { LAST_TAG } from '../cameraRobots/shared';

/**
 * Filled into the longer parameter lists below, so that each distance takes its unit in the same
 * way. Without a question mark the parameter counts as required, and MM is only its example. The
 * type's name must match the DistanceUnits row of flennApi.
 */
const units = 'units: DistanceUnits = MM';
/**
 * Stands alone in turn and comes before the angle in turn_for, so both name the direction alike.
 */
const side = 'direction: TurnType = RIGHT';
/**
 * Shared by climb and climb_for. climb_to does without it, because a target height already settles
 * whether the drone climbs or sinks.
 */
const upOrDown = 'direction: ClimbType = UP';
/**
 * The four camera commands take it alone, while get_data adds a second parameter whose type,
 * Detection|Tag, is split at the bar into two allowed types.
 */
const camera = 'camera: CameraType = FORWARD_CAMERA';
/**
 * Makes the class of one part of the drone. For Module the class is spelt Module and its instance
 * drone.module, both in Python only because of the leading bar. The lower-case name has to agree
 * with the part that the drone's class lists, and the category holds for the class as a whole. No
 * constructors are given, so apiClass leaves that list empty.
 */
const ofDrone = (name: string, help: string, category: string, members: ApiMember[]) =>
  apiClass(`|${name}`, help, { category, instance: `|drone.${name.toLowerCase()}` }, members);

/**
 * The first five rows are the parts whose classes ofDrone makes below, so a part added here needs
 * a class there under the same name. Several rows come from short lists: climb yields
 * set_climb_velocity and is_climb_active, and its help gets a plain s, so a new motion must be a
 * verb that takes one. For the states, replace changes the first underscore only: taking_off reads
 * as "taking off", but a state with two would keep the second. The battery row carries a category
 * of its own, since the class is filed under motion.
 */
const drone = apiClass('|Drone', 'The drone.', { category: 'motion', instance: '|drone' }, [
  ...['Module', 'Range', 'Camera', 'Vision', 'Inertial'].map((name) =>
    part(name.toLowerCase(), name, 'A part of the drone.'),
  ),
  command(
    'take_off',
    `climb_to: number = 500, ${units}, ${waits}`,
    'Starts the motors and climbs to this height. When the program ends, the drone lands by itself.',
  ),
  command('land', waits, 'Sinks to the ground and stops the motors.'),
  command('hover', '', 'Stays where it is in the air.'),
  command('climb', upOrDown, 'Climbs or sinks until it is told otherwise.'),
  command(
    'climb_for',
    `${upOrDown}, distance: number = 300, ${units}, ${waits}`,
    'Climbs or sinks this far.',
  ),
  command('climb_to', `z: number = 1000, ${units}, ${waits}`, 'Climbs or sinks to this height.'),
  command(
    'move_at',
    'angle: number<degrees> = 0',
    'Flies until it is told otherwise. The angle 0 is forward, 90 is right.',
  ),
  command(
    'move_for',
    `angle: number<degrees> = 0, distance: number = 500, ${units}, ${waits}`,
    'Flies this far at this angle.',
  ),
  command(
    'move_to',
    `x: number = 0, y: number = 500, z: number = 500, ${units}, ${waits}`,
    'Flies to this point.',
  ),
  command(
    'move_with_vectors',
    'forward: number<percent> = 50, rightward: number<percent> = 0, upward: number<percent> = 0, rotation: number<percent> = 0',
    'Flies, climbs and turns at once, each in percent.',
  ),
  command('turn', side, 'Turns until it is told otherwise.'),
  command('turn_for', `${side}, angle: number<degrees> = 90, ${waits}`, 'Turns by this angle.'),
  command('turn_to', `heading: number<degrees> = 90, ${waits}`, 'Turns the short way to face this heading.'),
  command('set_steering', 'view: SteeringType = DRONE_VIEW', 'Sets from where "forward" is seen.'),
  command('set_movement', 'profile: MovementType = BALANCED', 'Sets how gently or briskly the drone flies.'),
  ...['climb', 'move', 'turn'].map((motion) =>
    command(
      `set_${motion}_velocity`,
      'percent: number<percent> = 50',
      `Sets how fast the drone ${motion}s from now on.`,
    ),
  ),
  command(
    'set_max_z_height',
    `height: number = 2000, ${units}`,
    'Sets the height that the drone never passes.',
  ),
  reading('get_max_z_height', 'The height that the drone never passes.', units),
  command(
    'set_xyz_position',
    `x?: number = 0, y?: number = 0, z?: number = 0, ${units}`,
    'The place where the drone is now gets this position.',
  ),
  ...['x', 'y', 'z'].map((axis) =>
    reading(`get_${axis}_position`, `Where the drone is along ${axis}.`, units),
  ),
  method('|get_flight_state', '', 'FlightState', 'What the drone is doing.'),
  question('is_safe_mode', 'True while safe mode limits the drone.'),
  ...['climb', 'move', 'turn'].map((motion) =>
    question(`is_${motion}_active`, `True while the drone ${motion}s.`),
  ),
  ...['hovering', 'taking_off', 'landing', 'landed'].map((state) =>
    question(`is_${state}`, `True while the drone is ${state.replace('_', ' ')}.`),
  ),
  { ...reading('get_battery_level', "How full the drone's battery is, in percent."), category: 'sensing' },
]);

/**
 * Order matters where two classes have the same spelling: robotApi keeps the later one, at the
 * place in the list where the earlier one stood. The shared classes come last, so one of them
 * would replace a class of the same name written above. The members of the two are not merged.
 */
const classes = [
  drone,
  ofDrone('Module', 'The gripper under the drone.', 'motion', [
    command('grab_payload', '', 'Takes hold of the payload.'),
    command('release_payload', '', 'Lets the payload go.'),
  ]),
  ofDrone('Range', 'The two distance sensors.', 'sensing', [
    reading(
      'get_distance',
      'How far away the nearest thing is.',
      `sensor: RangeType = FORWARD_RANGE, ${units}`,
    ),
  ]),
  ofDrone('Camera', 'The two cameras.', 'sensing', [
    command('take_picture', camera, 'Saves a picture on the controller.'),
    command('start_recording', camera, 'Starts a video.'),
    command('stop_recording', camera, 'Ends the video and saves it on the controller.'),
    command('show', camera, "Shows what the camera sees on the controller's screen."),
  ]),
  ofDrone('Vision', 'Finds things in what the cameras see.', 'sensing', [
    method('|get_data', `${camera}, kind: Detection|Tag = ALL_TAGS`, 'VisionObject[]', GET_DATA_HELP),
  ]),
  ofDrone('Inertial', 'The motion sensor.', 'sensing', attitude()),
  ...controller(['a', 'b', 'c', 'd'], 4, [
    part('screen', 'Screen', 'The screen.'),
    part('sound', 'Sound', 'The loudspeaker and the headset.'),
    programStop,
  ]),
  screen('controller.screen', [
    command('set_text_fill_color', 'color: Color = BLUE', 'Sets the colour behind text.'),
    command('wait_for_render', '', 'Waits until the screen has been drawn.'),
  ]),
  sound('controller.sound', [
    command('mute_microphone', '', 'Switches the microphone off.'),
    question('is_microphone_muted', 'True while the microphone is off.'),
    command('set_headset_volume', 'percent: number<percent> = 50', 'Sets how loud the headset is.'),
    reading('get_headset_volume', 'How loud the headset is, in percent.'),
  ]),
  ...sharedClasses,
];

/**
 * The drone's own part comes after the basics and the threads, so its classes and enumerations
 * replace theirs when the spelling and kind agree. In the same way the rows after sharedEnums
 * replace shared ones. UserImages and UserSounds have an empty list of values: they exist as types
 * that a parameter can name, but offer no fixed constants. Both also have an empty name, so only
 * their kind stops robotApi from taking one for the other.
 */
export const flennApi: RobotApi = robotApi(['orvane'], programBasics, threads, {
  classes,
  enums: [
    ...sharedEnums,
    kindOf('UserImages', "One of the project's pictures.", []),
    kindOf('UserSounds', "One of the project's sounds.", []),
    constants('DistanceUnits', 'A unit of distance.', 'MM INCHES'),
    constants('ClimbType', 'Up or down.', 'UP DOWN'),
    constants('SteeringType', 'From where "forward" is seen.', 'DRONE_VIEW PILOT_VIEW'),
    constants('MovementType', 'How the drone flies.', 'PRECISION BALANCED PERFORMANCE'),
    constants(
      'FlightState',
      'What the drone is doing.',
      'MOTOR_OFF CALIBRATION MOTOR_START FLIGHT_READY FLIGHT',
    ),
    constants('RangeType', 'A distance sensor.', 'FORWARD_RANGE DOWNWARD_RANGE'),
    constants('CameraType', 'A camera.', 'FORWARD_CAMERA DOWNWARD_CAMERA'),
    constants('Detection', 'Something to look for.', 'ALL_TAGS HOOP LANDING_PAD PAYLOAD ALL_VISION'),
    constants(
      'SoundType',
      'A built-in sound.',
      'SUCCESS FAULT SENSING DETECTED OBSTACLE LOOPING COMPLETE PAUSE RESUME SEND RECEIVE',
    ),
  ],
});

/** The hats of devices. A row gives the seed of the handler's name and the event, in C++ and in Python. */
import { hat } from '../rows';
import {
  getBumper,
  getController,
  getGPS,
  getGyroOrInertial,
  getLimitSwitch,
  getObjectSensor,
  getOpticalSensor,
  getSignalTower,
  getTouchLED,
  getWendalArm,
} from './devices';
import { type DeviceRow, group, when } from './family';
import { KELDA, type Line, MIBO, TORRA, TWINS, type Word } from './place';
import { oneOf } from './vocabulary';

/** A hat that reads the same in both languages. */
const alike = (type: string, seed: string, event: string, columns?: Parameters<typeof when>[3]): DeviceRow =>
  when(type, [seed, event], [seed, event], columns);

/**
 * The field's name serves both as the placeholder and as the key of its getter. With a bumper
 * `BumperA` and `pressed`, the seed is `BumperA_pressed` and the event `BumperA.pressed`. Without
 * `lines` the row is for all three lines. The key is then still present as undefined and would
 * override the `lines` of a surrounding group, so a row made here must carry its own.
 */
const pressedOrReleased = (type: string, field: string, device: Word, lines?: readonly Line[]) =>
  alike(type, `{${field}}_{EVENTTYPE}`, `{${field}}.{EVENTTYPE}`, { lines, words: { [field]: device } });

/**
 * The blocks store different words for an object that appears: `detects` in the optical sensor's
 * field, `detected` in the object sensor's. Both store `lost`. Since the word picks the spelling
 * for the language, a row made with `alike` can still end in `objectLost` or `object_lost`.
 */
const comesOrGoes = (field: string, comes: string): Word =>
  oneOf(field, { [comes]: ['objectDetected', 'object_detected'], lost: ['objectLost', 'object_lost'] });

/**
 * Names in templates are case-sensitive: `{GESTURE}` is the field's raw value and goes into the
 * seed, `{gesture}` is this word and gives the event. For `up` the seed ends in
 * `_detects_up_gesture` and the event is `gestureUp` or `gesture_up`.
 */
const gesture = oneOf('GESTURE', {
  up: ['gestureUp', 'gesture_up'],
  down: ['gestureDown', 'gesture_down'],
  left: ['gestureLeft', 'gesture_left'],
  right: ['gestureRight', 'gesture_right'],
});

/** The two periods of a match. They are no events of a device, and read the same in both languages. */
export const matchHats = [
  hat(['kelda_events_when_autonomous', 'mibo_events_when_autonomous'], { kind: 'auton', name: 'autonomous' }),
  hat(['kelda_events_when_driver', 'mibo_events_when_driver'], { kind: 'driver', name: 'drivercontrol' }),
];

/**
 * The types lack the line's prefix, which is added when the rows are registered:
 * `events_when_bumper` becomes `kelda_events_when_bumper` on Kelda. The last group sets `wendal`
 * in its place, while its `lines` still tie it to Torra. Device words sit in both seed and event,
 * so a hat whose device is missing fails before a handler is written. Some seeds differ between
 * the languages, as with `_an_object` and `_object`, so changing one does not change the other.
 */
export const eventRows = [
  pressedOrReleased('events_when_bumper', 'BUMPER', getBumper),
  pressedOrReleased('events_when_limit', 'LIMIT', getLimitSwitch, TWINS),
  pressedOrReleased('events_when_touchled', 'TOUCHLED', getTouchLED, MIBO),
  ...group({ lines: MIBO, words: { BUMPER: getBumper } }, [
    alike('events_bumper_pressed', '{BUMPER}Pressed', '{BUMPER}.pressed'),
    alike('events_bumper_released', '{BUMPER}Released', '{BUMPER}.released'),
  ]),
  when(
    'events_when_brain_button',
    ['button{brainButton}_{EVENTTYPE}', 'Brain.button{brainButton}.{EVENTTYPE}'],
    ['button{brainButton}_{EVENTTYPE}', 'brain.button{brainButton}.{EVENTTYPE}'],
    { lines: [...TORRA, ...MIBO] },
  ),
  when(
    'events_when_brain_screen',
    ['Brain_screen_{EVENTTYPE}', 'Brain.Screen.{EVENTTYPE}'],
    ['brainScreen_{EVENTTYPE}', 'brain.screen.{EVENTTYPE}'],
    { lines: KELDA },
  ),
  ...group({ words: { CONTROLLER: getController } }, [
    alike(
      'events_when_controller_button',
      '{CONTROLLER}{button}_{EVENTTYPE}',
      '{CONTROLLER}.{button}.{EVENTTYPE}',
    ),
    alike('events_when_controller_axis', '{CONTROLLER}{joystick}Changed', '{CONTROLLER}.{joystick}.changed'),
    alike('events_buttonpressed', 'Controller{BUTTON}Pressed', '{CONTROLLER}.{button}.pressed', {
      lines: MIBO,
    }),
  ]),
  ...group({ words: { OPTICAL: getOpticalSensor } }, [
    when(
      'event_optical_detect_object',
      ['{OPTICAL}_{OPTIONS}_an_object', '{OPTICAL}.{event}'],
      ['{OPTICAL}_{OPTIONS}_object', '{OPTICAL}.{event}'],
      { words: { event: comesOrGoes('OPTIONS', 'detects') } },
    ),
    alike('event_optical_detect_gesture', '{OPTICAL}_detects_{GESTURE}_gesture', '{OPTICAL}.{gesture}', {
      words: { gesture },
    }),
  ]),
  alike('events_gyro_changed', '{GYRO}Changed', '{GYRO}.changed', {
    lines: MIBO,
    words: { GYRO: getGyroOrInertial },
  }),
  alike('events_when_gps_heading_changed', '{GPS}_changed', '{GPS}.changed', {
    lines: TWINS,
    words: { GPS: getGPS },
  }),
  alike('events_object_sensor_object_changed', '{OBJECT_SENSOR}_object_{STATE}', '{OBJECT_SENSOR}.{event}', {
    lines: TWINS,
    words: { OBJECT_SENSOR: getObjectSensor, event: comesOrGoes('STATE', 'detected') },
  }),
  ...group({ lines: TORRA, prefix: 'wendal' }, [
    alike('events_when_signalTower_bumper_pressed', '{TOWER}_pressed', '{TOWER}.pressed', {
      words: { TOWER: getSignalTower },
    }),
    when(
      'events_when_control_stopped',
      ['{ARM}.controlStopped', '{ARM}.controlStopped'],
      ['{ARM}.control_stopped', '{ARM}.control_stopped'],
      { words: { ARM: getWendalArm } },
    ),
  ]),
];

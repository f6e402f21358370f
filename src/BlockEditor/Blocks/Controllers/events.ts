/** Hats that a device starts. */
import { controllerOptions } from '../controllerOptions';
import { type BlockRow, choice, dropdown, row } from '../defineBlocks';
import type { ControllerSet, TwinSet } from './controllerSet';

/**
 * Lists the hat blocks that start on a bumper, a button, an axis or a sensor. `eventRows` works
 * with any `ControllerSet`, and `twinEventRows` puts the rows for further devices of Kelda and
 * Torra after it. Types carry no line prefix yet.
 */
const { hat } = row;

/**
 * Shared by the bumper, button and limit hats, which thus all store the choice under `EVENTTYPE`.
 */
export const pressedOrReleased = choice('EVENTTYPE', controllerOptions.buttonEvent);

/**
 * `controllerField` is spread, so an empty one adds no field.
 */
export function eventRows({ lists, bumpers, controllerField }: ControllerSet): BlockRow[] {
  const optical = dropdown('OPTICAL', lists.opticalList);
  const button = dropdown('BUTTON', lists.controllerButtons);
  return [
    hat('events_when_bumper', dropdown('BUMPER', bumpers), pressedOrReleased),
    hat('events_when_controller_button', ...controllerField, button, pressedOrReleased),
    hat('events_when_controller_axis', ...controllerField, dropdown('AXIS', lists.controllerAxies)),
    hat('event_optical_detect_object', optical, dropdown('OPTIONS', lists.opticalOptions)),
    hat('event_optical_detect_gesture', optical, dropdown('GESTURE', lists.opticalGesture)),
  ];
}

/**
 * The last row is written out because its shape is `plainHat`.
 */
export const twinEventRows = (set: TwinSet): BlockRow[] => [
  ...eventRows(set),
  hat('events_when_limit', dropdown('LIMIT', set.lists.limitList), pressedOrReleased),
  hat('events_when_gps_heading_changed', dropdown('GPS', set.lists.gpsSensorList)),
  {
    type: 'events_object_sensor_object_changed',
    shape: 'plainHat',
    args: [
      dropdown('OBJECT_SENSOR', set.lists.objectSensorList),
      dropdown('STATE', set.lists.objectSensorOptions),
    ],
  },
];

/**
 * A stand-in for the AI camera, in a robot or on its own cable. It sees what stands before the robot that carries it. Without one
 * it has no eyes, and reports the tags and things in `sees`.
 */
import { FILE_TARGETS, MIBO_CAMERA_MARK, OPTRIX } from '../../packages/device-link/protocol/values';
import type { Desk } from '.';
import { Brain } from './brain';
import { ok } from './device';
import type { Sight } from './rover';
import { little, textBytes } from './wire';

/**
 * A detection setting carries `color` in its fourth byte or is taken as a code. A sighting begins
 * with `thing` or `tag`.
 */
const [color, thing, tag] = [1, 4, 8];
/**
 * The id comes first, then the names with a zero byte after each. The empty last entry puts one
 * after the final name too: id 4 gives 4, then "model 4", "ball" and "cube".
 */
const modelFile = (id: number, things = ['ball', 'cube']) =>
  Uint8Array.of(id, ...textBytes([`model ${id}`, ...things, ''].join('\0')));

const asSeen = ({ kinds, id, originX, originY, width, height }: Sight) => [
  kinds.includes('ALL_TAGS') ? tag : thing,
  ...[id, originX, originY, width, height],
];

/**
 * The handlers go into `extra`, which `StandInDevice.answer` consults before a device's own. They
 * all read the returned `camera` at each request, so a test can change `sees` or `disabled` at any
 * time.
 */
export function fitCamera(device: Brain, isBuiltIn = false, things?: string[]) {
  const camera = {
    colors: new Map<number, number[]>(),
    codes: new Map<number, number[]>(),
    disabled: 0,
    /** Kind, id and box. */
    sees: [
      [tag, 3, 250, 30, 40, 40],
      [thing, 0, 30, 160, 50, 50],
    ],
  };
  // A set bit switches detection off. Tags have a bit of their own, and every other kind falls
  // under the one for objects.
  const isOn = ([type]: number[]) =>
    !(camera.disabled & (type === tag ? OPTRIX.OPTRIX_DISABLE_BIT_TAGS : OPTRIX.OPTRIX_DISABLE_BIT_OBJDET));
  device.extra.OPTRIX_SETTINGS = (data) => {
    // The byte replaces the whole mask. Other flags are acknowledged and change nothing.
    if (data[1] === OPTRIX.OPTRIX_CMD_FLAG_ENABLE) camera.disabled = data[3]!;
    return [ok];
  };
  device.extra.OPTRIX_DETECTION_SETTINGS = (data) => {
    const view = new DataView(data.buffer, data.byteOffset);
    const id = data[2]!;
    // Id 0xff empties the map of that kind, so nothing is ever stored under it.
    if (id === 0xff) (data[3] === color ? camera.colors : camera.codes).clear();
    else if (data[3] === color)
      camera.colors.set(id, [...data.subarray(5, 8), view.getFloat32(8, true), view.getFloat32(12, true)]);
    else
      camera.codes.set(
        id,
        Array.from({ length: data[5]! }, (_, at) => view.getInt16(6 + 2 * at)),
      );
    return [ok];
  };
  device.extra.OPTRIX_GET_MODEL = () => [
    ok,
    ...(device.flash.get(FILE_TARGETS.FILE_TARGET_A1) ?? modelFile(isBuiltIn ? 4 : 1, things)),
  ];
  device.extra.OPTRIX_CLEAR_MODEL = () => {
    // Two zero bytes rather than no entry: without one, `OPTRIX_GET_MODEL` would fall back to the
    // ready-made model.
    device.flash.set(FILE_TARGETS.FILE_TARGET_A1, Uint8Array.of(0, 0));
    return [ok];
  };
  device.extra.OPTRIX_GET_OBJECTS = () => {
    // A rover that sees nothing gives an empty list and stays at that; `camera.sees` counts only
    // where there is no rover.
    const seen = (device.rover?.sights.map(asSeen) ?? camera.sees).filter(isOn);
    return [
      ok,
      seen.length,
      ...seen.flatMap(([type = 0, id = 0, ...box]) => [
        type,
        id,
        ...[...box, 0].flatMap((each) => little(each, 2)),
        93,
      ]),
    ];
  };
  return camera;
}

/** Plugs a sensor in beside the desk's controller. The content server has its models, which know these things, and newer firmware. */
export function plugCameraIn({ browser, server, brain }: Desk, things?: string[]) {
  const isMibo = brain.type.startsWith('Mibo');
  const device = new Brain(isMibo ? 'MiboAIVision' : 'AIVision');
  if (isMibo) device.productFlags = MIBO_CAMERA_MARK;
  browser.attach(device);
  server.publish({ product: 'AIV', firmware: [1, 2, 0, 0] });
  // The loop adds to the map it reads, so it walks over a copy. The catalog under `/AIV/` stays
  // and is served under the sensor's own folder as well.
  for (const [path, file] of [...server.files])
    server.files.set(path.replace('/AIV/', isMibo ? '/MIBOAIVision/' : '/AIVision/'), file);
  for (const id of [1, 2, 3, 5])
    server.files.set(`/nimbrel/public/AIVision/models/${id}.bin`, modelFile(id, things));
  return { device, camera: fitCamera(device, false, things) };
}

declare global {
  interface Window {
    sensor: ReturnType<typeof plugCameraIn>;
  }
}

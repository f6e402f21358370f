/** The AI camera's settings: each is one packet of 64 bytes. */
import { OrvaneAIObjectTypes } from '@pelmora/device-vocabulary';
import { viewOf } from './bytes';
import { OPTRIX } from './values';

const { OPTRIX_DETECT_TYPE_COLOR: color, OPTRIX_DETECT_TYPE_CODE: code } = OrvaneAIObjectTypes;
/** In place of an id: every colour, or every code. */
const all = 0xff;
const balanceWhite = 0x04;

export interface ColorDescription {
  id: number;
  red: number;
  green: number;
  blue: number;
  hueRange: number;
  saturationRange: number;
}

/** An unused place is absent, null, 0 or -1; `length` counts the others. */
export type CodeDescription = { id: number; length: number } & Partial<
  Record<`color${1 | 2 | 3 | 4 | 5}`, number | null>
>;

function packet(...start: number[]): Uint8Array {
  const bytes = new Uint8Array(64);
  bytes.set(start);
  return bytes;
}

/** A packet about one colour or code. */
const detectionPacket = (kind: OrvaneAIObjectTypes, id: number, ...rest: number[]): Uint8Array =>
  packet(OPTRIX.OPTRIX_DETECT_SETTINGS_CMD, 0, id, kind, id, ...rest);

export const cameraPackets = {
  autoWhiteBalance: () =>
    packet(OPTRIX.OPTRIX_SETTINGS_CMD, OPTRIX.OPTRIX_CMD_FLAG_SENSOR, 0, 0, 0, balanceWhite),
  /** Colour detection has no switch: it is always on. */
  switches(tags: boolean, objects: boolean, overlay: boolean) {
    const disabled =
      (tags ? 0 : OPTRIX.OPTRIX_DISABLE_BIT_TAGS) |
      (objects ? 0 : OPTRIX.OPTRIX_DISABLE_BIT_OBJDET) |
      (overlay ? 0 : OPTRIX.OPTRIX_DISABLE_BIT_USBOVL);
    return packet(OPTRIX.OPTRIX_SETTINGS_CMD, OPTRIX.OPTRIX_CMD_FLAG_ENABLE, 0, disabled);
  },
  setColor({ id, red, green, blue, hueRange, saturationRange }: ColorDescription) {
    const bytes = detectionPacket(color, id, red, green, blue);
    viewOf(bytes).setFloat32(8, hueRange, true);
    viewOf(bytes).setFloat32(12, saturationRange, true);
    return bytes;
  },
  /** The number of its colours, then their ids as big-endian words, without gaps. */
  setCode({ id, length, color1, color2, color3, color4, color5 }: CodeDescription) {
    const colors = [color1, color2, color3, color4, color5].map(Number).filter((each) => each > 0);
    return detectionPacket(code, id, length, ...colors.flatMap((each) => [each >> 8, each & 0xff]));
  },
  clearColor: (id: number) => detectionPacket(color, id),
  clearColors: () => detectionPacket(color, all),
  /** A code of one colour, whose id is -1. */
  clearCode: (id: number) => detectionPacket(code, id, 1, 0xff, 0xff),
  clearCodes: () => detectionPacket(code, all),
  askForCode: (id: number) => detectionPacket(code, id),
};

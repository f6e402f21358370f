/** What the AI camera tells of its model and of what it sees. Both readers answer null for an invalid reply. */
import type { AIModelMetadata, DetectedObject } from '@pelmora/device-vocabulary';
import type { Bytes } from './bytes';
import { acceptedPayload } from './replies';
import { ECMDS } from './values';

/** The model's id, then its name and the names of its classes, each ended by a zero. */
export function readModel(reply?: Bytes): AIModelMetadata | null {
  const { bytes } = acceptedPayload(reply, ECMDS.OPTRIX_GET_MODEL);
  if (bytes.length < 2) return null;
  const [name = '', ...classNames] = new TextDecoder().decode(bytes.subarray(2)).split('\0').slice(0, -1);
  return { id: bytes[1]!, name, classNames };
}

const objectSize = 13;

/** A count, then for each object: kind, id, four words of its box, its angle in tenths of a degree, and its score. */
export function readDetectedObjects(reply?: Bytes): DetectedObject[] | null {
  const payload = acceptedPayload(reply, ECMDS.OPTRIX_GET_OBJECTS);
  const count = payload.u8(1);
  if (payload.bytes.length < 2 + count * objectSize) return null;
  return Array.from({ length: count }, (_, index) => {
    const at = 2 + index * objectSize;
    return {
      type: payload.u8(at),
      id: payload.u8(at + 1),
      originX: payload.u16(at + 2),
      originY: payload.u16(at + 4),
      width: payload.u16(at + 6),
      height: payload.u16(at + 8),
      angle: payload.u16(at + 10) / 10,
      score: payload.u8(at + 12),
    };
  });
}

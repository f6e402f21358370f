/** What a camera has found, with its name: drawn as a box, and told in words. */
import { CAMERA_FIELD, type DetectedObject, OrvaneAIObjectTypes as Kind } from '@pelmora/device-vocabulary';
import { RCSettings, translate as t } from '../../settings';
import type { AIVisionColor } from '../sensorSettings';

export interface Names {
  colors: AIVisionColor[];
  codes: { id: number; name: string }[];
  classNames?: string[];
}

/** What a robot's own camera knows has names in every language. */
export const thingNames = (): string[] | undefined =>
  RCSettings.builtInCamera?.things?.map((thing) => t(`vision.thing.${thing}`));

export type Sighting = DetectedObject & { label: string; color: string };

export const cssColor = ({ red, green, blue }: AIVisionColor): string =>
  `rgb(${[red, green, blue].map(Number).join(' ')})`;

/** Objects of a kind that is not known are left out. */
export const sightingsOf = (objects: DetectedObject[], { colors, codes, classNames }: Names): Sighting[] =>
  objects.flatMap((object) => {
    const { id } = object;
    const hasId = (each: { id: number }) => Number(each.id) === id;
    switch (object.type) {
      case Kind.OPTRIX_DETECT_TYPE_COLOR: {
        const color = colors.find(hasId);
        return {
          ...object,
          label: color?.name ?? t('vision.colorNumber', { id }),
          color: color ? cssColor(color) : 'white',
        };
      }
      case Kind.OPTRIX_DETECT_TYPE_CODE: {
        const name = codes.find(hasId)?.name ?? t('vision.codeNumber', { id });
        return { ...object, label: `${name} ${Math.round(object.angle / 100)}°`, color: 'white' };
      }
      case Kind.OPTRIX_DETECT_TYPE_OBJECT:
        return {
          ...object,
          label: `${classNames?.[id] ?? t('vision.objectNumber', { id })} ${object.score}%`,
          color: '#ffd23f',
        };
      case Kind.OPTRIX_DETECT_TYPE_TAG:
        return { ...object, label: t('vision.tagNumber', { id }), color: '#5ce1e6' };
      default:
        return [];
    }
  });

/** By its middle, in the numbers that the blocks report. */
export const describeSighting = ({ label, originX, originY, width, height }: Sighting): string =>
  t('vision.sighting', {
    label,
    x: Math.round(originX + width / 2),
    y: Math.round(originY + height / 2),
    width: Math.round(width),
    height: Math.round(height),
  });

/** Over the whole canvas. A dark edge keeps each box visible on its own colour. */
export function drawSightings(
  context: CanvasRenderingContext2D,
  sightings: Sighting[],
  textSize: number,
): void {
  const { canvas } = context;
  const scale = canvas.width / CAMERA_FIELD.width;
  const labelHeight = textSize * 1.4;
  context.save();
  context.font = `700 ${textSize}px Nunito, sans-serif`;
  context.textBaseline = 'middle';
  context.textAlign = 'left';
  for (const { type, originX, originY, width, height, label, color } of sightings) {
    // A code lies around its colours, and has its name below theirs.
    const margin = type === Kind.OPTRIX_DETECT_TYPE_CODE ? 5 : 0;
    const [x, y] = [originX * scale - margin, originY * scale - margin];
    const [across, down] = [width * scale + 2 * margin, height * scale + 2 * margin];
    for (const [strokeStyle, lineWidth] of [
      ['#10151f', 5],
      [color, 2.5],
    ] as const) {
      Object.assign(context, { strokeStyle, lineWidth });
      context.strokeRect(x, y, across, down);
    }
    const labelWidth = context.measureText(label).width + 10;
    const left = Math.max(0, Math.min(x - 2.5, canvas.width - labelWidth));
    const top = Math.max(0, Math.min(margin ? y + down : y - labelHeight, canvas.height - labelHeight));
    context.fillStyle = '#10151f';
    context.fillRect(left, top, labelWidth, labelHeight);
    context.fillStyle = 'white';
    // Isolated, a label runs in the direction of its own words, whichever way the picture does.
    context.fillText(`\u2068${label}\u2069`, left + 5, top + labelHeight / 2);
  }
  context.restore();
}

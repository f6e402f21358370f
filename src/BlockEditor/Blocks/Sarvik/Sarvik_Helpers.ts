/** What the camera robot's blocks, their Python and their live runs agree on. */
import { colorsOfCode, identityOf, readAIVisionSettings } from '@pelmora/robot-config';
import type { AIVisionSettings } from '../../../FileSys/ProjectData/ProjectRecord';
import { projectManager } from '../../../FileSys/ProjectManager';
import { directionAngles } from '../CameraRobots/options';

const directionWords: Record<string, string> = { FWD: 'FORWARD', REV: 'REVERSE' };

export const convertDirection = (direction: string): string => directionWords[direction] ?? direction;
export const degreeFromDirection = (direction: string): string =>
  `${directionAngles[direction.toLowerCase()] ?? 0}`;
export const convertDistanceUnit = (unit: string): string => (unit.startsWith('IN') ? 'INCHES' : 'MM');

/** A colour or colour code that the camera was taught. */
export interface TaughtSignature {
  /** Stays when it gets another name. */
  id: string;
  label: string;
  /** Its name in a program. */
  name: string;
  /** The Python expression that makes it. */
  description: string;
}

/** The settings come from a file: only numbers and harmless letters of them get into a program. */
export function taughtSignatures(
  settings: AIVisionSettings | undefined = projectManager.currentProject?.aiVisionSettings,
): TaughtSignature[] {
  const { colors, codes } = readAIVisionSettings(JSON.stringify(settings));
  const nameOf = (kind: string, { name }: { name: string }) => `${kind}_${name.replace(/\W/g, '_')}`;
  const figures = (...list: unknown[]) => list.map((each) => Number(each) || 0).join(', ');
  return [
    ...colors.map((color) => {
      const { id, red, green, blue, hueRange, saturationRange } = color;
      const description = `Colordesc(${figures(id, red, green, blue, hueRange, saturationRange)})`;
      return {
        id: `color${identityOf(color)}`,
        label: color.name,
        name: nameOf('COLOR', color),
        description,
      };
    }),
    ...codes.map((code) => {
      const parts = [figures(code.id), ...colorsOfCode(code, colors).map((each) => nameOf('COLOR', each))];
      return {
        id: `code${identityOf(code)}`,
        label: code.name,
        name: nameOf('CODE', code),
        description: `Codedesc(${parts.join(', ')})`,
      };
    }),
  ];
}

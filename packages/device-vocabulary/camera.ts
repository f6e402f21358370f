import type { OrvaneAIObjectTypes } from './enums';

/** What an AI camera sees is told on a field of this size, counted from the top left. */
export const CAMERA_FIELD = { width: 320, height: 240 } as const;

export interface DetectedObject {
  type: OrvaneAIObjectTypes;
  /** Of the colour, the code or the tag; for a trained object its place among the model's classes. */
  id: number;
  originX: number;
  originY: number;
  width: number;
  height: number;
  /** Degrees, clockwise. The camera ports hand a code's angle on in hundredths. */
  angle: number;
  /** How sure the model is of a trained object, in percent. */
  score: number;
}

export interface AIModelMetadata {
  id: number;
  /** Empty while the camera holds no model. */
  name: string;
  classNames?: string[];
}

/** In the stage's own units. The origin is in the middle, and y grows upwards. */
export const STAGE_WIDTH = 480;
export const STAGE_HEIGHT = 360;

export interface Fence {
  left: number;
  right: number;
  top: number;
  bottom: number;
}

export const stageFence: Fence = {
  left: -STAGE_WIDTH / 2,
  right: STAGE_WIDTH / 2,
  top: STAGE_HEIGHT / 2,
  bottom: -STAGE_HEIGHT / 2,
};

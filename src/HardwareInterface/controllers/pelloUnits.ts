/** How the construction kit counts, for its blocks and its Python module. */
export const pelloUnits = {
  /** The robot's units of velocity for one percent. */
  driveScale: 0.5,
  motorScale: 1 / 3,
  /** What a program starts with, in these units: 50 percent. */
  driveVelocity: 25,
  motorVelocity: 17,
  /** Degrees that a wheel turns for each millimetre on the floor. */
  wheelDegreesPerMm: 360 / 160,
};

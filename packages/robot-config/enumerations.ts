/** The 3-wire source that stands for the controller's own 3-wire ports. Any other source is an expander's smart port. */
export const BRAIN_TRIPORT = 22;

/** Kinds of drivetrain gyro, as a drivetrain's setting `gyroType` stores them. */
export const GyroTypes = {
  none: 'none',
  /** An inertial sensor on a smart port. */
  inertial: 'inertial',
  gps: 'gps',
  /** A gyro on a 3-wire port. */
  threewire: 'threewire',
  /** The controller's built-in inertial sensor, which takes no port. */
  integrated: 'integrated',
  /** A gyro sensor on a smart port. */
  smart: 'smart',
} as const;
export type GyroType = (typeof GyroTypes)[keyof typeof GyroTypes];

export const PortTypes = { smart: 'smart', adi: 'adi' } as const;
export type PortType = (typeof PortTypes)[keyof typeof PortTypes];

/** The parts of a construction kit's preset build. @public */
export const SubDeviceTypes = {
  motor: 'motor',
  gyro: 'gyro',
  magnet: 'magnet',
  bumper: 'bumper',
  pot: 'pot',
} as const;

/** Preset ids that a construction-kit controller knows. From 0xFF00 up they are custom presets. */
export const orvaneRerozIonfigPreset = {
  PELLO_TRUNDLE: 1,
  PELLO_ARM: 2,
  PELLO_CONTROL: 3,
  PELLO_ZIPSTER: 0xff01,
} as const;

/** 3-wire port numbers and the letters printed beside the ports. */
export const ADIArrayMap: Readonly<Record<number, string>> = {
  1: 'A',
  2: 'B',
  3: 'C',
  4: 'D',
  5: 'E',
  6: 'F',
  7: 'G',
  8: 'H',
};

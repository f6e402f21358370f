/** What blocks take where nothing was chosen. Each call answers a record of its own. */
/** @public */
export const getDrivetrainDefaults = () => ({
  driveDirection: 'fwd',
  turnDirection: 'right',
  distanceUnit: 'mm',
  velocityUnit: 'pct',
  obstacle: 'object',
});

/** @public */
export const getMotorDefaults = () => ({
  motor: 'ArmMotor',
  direction: 'fwd',
  positionUnit: 'deg',
  velocityUnit: 'pct',
});

/** @public */
export const getMagnetDefaults = () => ({ magnet: 'Magnet', action: 'boost' });
/** @public */
export const getActionDefaults = () => ({ food: 'pickup', enemy: 'attack', act: 'sad' });
/** @public */
export const getSoundDefault = () => 'sounda';
/** @public */
export const getSoundDefaults = () => ({ play: 'honk' });

/** What blocks take where nothing was chosen. Each call answers a record of its own. */
export const getDrivetrainDefaults = () => ({
  driveDirection: 'fwd',
  turnDirection: 'right',
  distanceUnit: 'mm',
  velocityUnit: 'pct',
  obstacle: 'object',
});

export const getMotorDefaults = () => ({
  motor: 'ArmMotor',
  direction: 'fwd',
  positionUnit: 'deg',
  velocityUnit: 'pct',
});

export const getMagnetDefaults = () => ({ magnet: 'Magnet', action: 'boost' });
export const getActionDefaults = () => ({ food: 'pickup', enemy: 'attack', act: 'sad' });
export const getSoundDefault = () => 'sounda';
export const getSoundDefaults = () => ({ play: 'honk' });

/** The calls that Dibbit's blocks become. The generators write them, and the runner offers them, from this one table. */

/** A block's type after "dibbit_", and its call with the block's fields and inputs as arguments. */
type Calls = Record<string, [call: `${'drivetrain' | 'brain'}.${string}`, ...args: string[]]>;

export const drivetrainCalls: Calls = {
  drivetrain_drive: ['drivetrain.drive', 'DIRECTION'],
  drivetrain_drive_for: ['drivetrain.driveFor', 'DIRECTION', 'AMOUNT', 'UNITS'],
  drivetrain_drive_until: ['drivetrain.driveUntil', 'DIRECTION', 'OBSTACLES'],
  drivetrain_turn: ['drivetrain.turn', 'TURNDIRECTION'],
  drivetrain_turn_for: ['drivetrain.turnFor', 'TURNDIRECTION', 'AMOUNT'],
  drivetrain_turn_to_heading: ['drivetrain.turnToHeading', 'HEADING'],
  drivetrain_stop_driving: ['drivetrain.stop'],
  drivetrain_set_drive_velocity: ['drivetrain.setDriveVelocity', 'VELOCITY'],
  drivetrain_set_turn_velocity: ['drivetrain.setTurnVelocity', 'VELOCITY'],
  drivetrain_set_drive_timeout: ['drivetrain.setTimeout', 'TIMEOUT'],
  drivetrain_set_drive_heading: ['drivetrain.setHeading', 'HEADING'],
  drivetrain_set_drive_stopping: ['drivetrain.setStopping', 'MODE'],
};

export const actionCalls: Calls = {
  act_act: ['brain.act', 'ACT'],
  looks_set_led_color: ['brain.glow', 'COLOR'],
};

export const soundCalls: Calls = { sounds_play_sound: ['brain.playSound', 'SOUND'] };

export const sensingCalls: Calls = {
  sensing_reset_timer: ['brain.resetTimer'],
  sensing_timer_value: ['brain.time'],
  sensing_drive_is_done: ['drivetrain.isDone'],
  sensing_drive_is_moving: ['drivetrain.isMoving'],
  sensing_drive_heading: ['drivetrain.heading'],
  sensing_heading_of_gyro: ['drivetrain.heading'],
  sensing_drive_velocity: ['drivetrain.velocity'],
  sensing_drive_current: ['drivetrain.current'],
  sensing_calibrate_gyro: ['drivetrain.calibrate'],
  sensing_set_gyro_heading: ['drivetrain.setGyroHeading', 'VALUE'],
  sensing_brain_button_pressed: ['brain.isPressed', 'BUTTONS'],
  sensing_crash: ['brain.hasCrashed'],
  sensing_acceleration: ['brain.acceleration', 'DIRECTIONS'],
  sensing_line_detecting: ['brain.seesLine'],
  sensing_near_object: ['brain.seesObject'],
  sensing_bright_object: ['brain.seesBrightObject'],
  sensing_colors: ['brain.seesColor', 'COLORS'],
  sensing_eye_detect: ['brain.seesColor', 'COLORS'],
  sensing_color_name: ['brain.color'],
  sensing_hue: ['brain.hue'],
  sensing_distance: ['brain.distance', 'UNITS'],
  sensing_brightness: ['brain.brightness'],
  sensing_brightness_of: ['brain.brightness'],
  sensing_eye_brightness: ['brain.brightness'],
  sensing_eye_set_light_on: ['brain.setEyeLight', 'MODE'],
  sensing_eye_set_light_power: ['brain.setEyeLightPower', 'POWER'],
};

/** The words of these fields are written as their places here; those of all others as they are stored, in quotes. */
export const numberedWords: Record<string, string[]> = {
  ACT: ['sad', 'crazy', 'happy'],
  SOUND: ['honk', 'doorbell', 'crash', 'random'],
};

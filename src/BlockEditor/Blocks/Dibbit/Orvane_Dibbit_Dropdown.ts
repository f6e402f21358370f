/** The drop-downs of the Dibbit blocks. Each builder takes the name of the field that it makes. */
import { i18n } from '../../../i18n';
import { type DropdownBuilder, dropdownOf } from '../defineBlocks';
import { dibbitButtons, dibbitOptions, options } from '../options';
import { uiPictures } from '../pictures';

/**
 * Each dropdownOf call binds an option table and leaves the field name open, so one builder can
 * serve several blocks: dropdown('DIRECTION', spinDirection) supplies the name later. The buttons
 * builder at the end is written out by hand because its labels are pictures, whose file names also
 * need the theme suffix.
 */
export const spinDirection = dropdownOf(options.driveDirection);
export const turnDirection = dropdownOf(options.turnDirection);
export const rotationUnits = dropdownOf(options.rotationUnits);
export const brakeMode = dropdownOf(options.brakeMode);
export const driveUnits = dropdownOf(dibbitOptions.driveUnits);
export const obstacles = dropdownOf(dibbitOptions.obstacle);
export const actDropDown = dropdownOf(dibbitOptions.act);
export const sounds = dropdownOf(dibbitOptions.sound);
export const colorNames = dropdownOf(dibbitOptions.lightColor);
/** @public */
export const controllerButtons = dropdownOf(dibbitOptions.controllerButton);
/**
 * This and sensingColors read the same table, so a color added there appears both in the color
 * question and in the eye detection block.
 */
export const colors = dropdownOf(dibbitOptions.sensedColor);
export const sensingColors = dropdownOf(dibbitOptions.sensedColor);
export const acceleration = dropdownOf(dibbitOptions.axis);
export const distanceUnits = dropdownOf(dibbitOptions.distanceUnits);
export const eyeOnOff = dropdownOf(dibbitOptions.eyeLight);

/** The robot's own buttons, as the pictures that are printed on them. */
export const buttons: DropdownBuilder = (name, themeSuffix) => ({
  type: 'field_dropdown',
  name,
  options: dibbitButtons.map(({ picture, textKey, value }) => [
    {
      src: `${uiPictures}${picture}${themeSuffix}.svg`,
      width: 25,
      height: 25,
      alt: i18n.t(`blockeditor:${textKey}`),
    },
    value,
  ]),
});

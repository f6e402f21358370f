/** The camera robot's drop-downs. */
import { isVirtualMode } from '../../../AppInfo';
import { projectManager } from '../../../FileSys/ProjectManager';
import { getLogger } from '../../../logger';
import type { OptionRow } from '../../BlockEditorAccess';
import { emojis, ledPlaces, sarvikOptions, sharedOptions } from '../CameraRobots/options';
import type { PictureOption } from '../CameraRobots/twins';
import { blockText, type DropdownBuilder, dropdownOf, listOf, optionRow } from '../defineBlocks';
import { options } from '../options';
import { uiPictures } from '../pictures';
import { taughtSignatures } from './Sarvik_Helpers';

const log = getLogger('Sarvik_Dropdown');

export const spinDirection = dropdownOf(sarvikOptions.spinDirection);
/**
 * In the shared order, which the Pello kit shows reversed.
 */
export const turnDirection = dropdownOf(options.turnDirection);
export const principalAxisUnits = dropdownOf(sharedOptions.principalAxis);
export const distanceUnits = dropdownOf(options.distanceUnits);
export const coordinatesUnits = dropdownOf(sarvikOptions.coordinate);
export const LEDColorNames = dropdownOf(sarvikOptions.ledColor);
export const actDropDown = dropdownOf(sarvikOptions.act);
export const emojiDirection = dropdownOf(sarvikOptions.emojiDirection);
export const imageNames = dropdownOf(sarvikOptions.imageFile);

/** Worked out each time it is shown: a virtual robot has no console. @public */
export const printTargetDropdown = (name: string, withConsoleOption = false) =>
  listOf(() => {
    // Both conditions are needed for the console: the caller must ask for it and the robot must
    // not be virtual. In the other cases 'screen' is the only choice.
    const hasConsole = withConsoleOption && !isVirtualMode();
    return (hasConsole ? ['screen', 'console'] : ['screen']).map((each): OptionRow => [each, each, each]);
  })(name);

/**
 * The name becomes the file name, so each emoji in the list needs a PNG of exactly that name in
 * this folder.
 */
export const getEmojiImageOption = (name: string, alt: string): PictureOption => ({
  src: `${uiPictures}transparent_emoji_images/${name}.png`,
  alt,
  width: 25,
  height: 25,
});

/**
 * One word serves as picture name, as the end of the text key and as the field's value, so
 * renaming an emoji touches all three.
 */
export const selectedEmoji: DropdownBuilder = (name) => ({
  type: 'field_dropdown',
  name,
  options: emojis.map((emoji) => [getEmojiImageOption(emoji, blockText(`sarvik_emoji_${emoji}`)), emoji]),
});

/**
 * Only the exact suffix '_DARK' picks the 'hc' pictures; any other, even an empty one, gets
 * 'default'.
 */
export const getLEDImageOption = (name: string, alt: string, themeSuffix: string): PictureOption => ({
  src: `${uiPictures}led_images/sarvik-leds-${themeSuffix === '_DARK' ? 'hc' : 'default'}-${name}.svg`,
  alt,
  width: 32,
  height: 32,
});

/**
 * The value is the index from 0, but the picture number counts from 1: the first place has the
 * value '0' and, unless it is 'all', the picture 01. The place 'all' has a picture of its own name
 * but still an index as its value. Reordering ledPlaces would therefore change what an already
 * chosen value means. The zero in front is fixed text, so a tenth numbered place would ask for
 * 010.
 */
export const selectedLED: DropdownBuilder = (name, suffix) => ({
  type: 'field_dropdown',
  name,
  options: ledPlaces.map((place, index) => [
    getLEDImageOption(
      place === 'all' ? place : `0${index + 1}`,
      blockText(`com_options_${place}_LED`),
      suffix,
    ),
    `${index}`,
  ]),
});

/** The tags that come with the robot. */
function tagRows(): OptionRow[] {
  // It is enough that settings exist; what they contain does not matter here. The rows then run
  // from AprilTag ID 0 to AprilTag ID 4.
  if (projectManager.currentProject?.aiVisionSettings)
    return [0, 1, 2, 3, 4].map((id) => optionRow(`AprilTag ID ${id}`));
  log.debug('AI Vision settings are not defined! Pushing default signatures');
  return [];
}

/**
 * The order matters: getMoveToAIVisionObjectOptions drops the first three rows by position, so the
 * game elements must stay in front of the tags.
 */
export const getAllAIVisionObjectOptions = (): OptionRow[] => [
  ...sarvikOptions.gameElement.map(optionRow),
  ...tagRows(),
];

/** What can be driven to without being picked up. @public */
export const getMoveToAIVisionObjectOptions = (): OptionRow[] => getAllAIVisionObjectOptions().slice(3);

/** All that the camera knows by itself, and the colours and colour codes that it was taught for this project. */
export const getAIVisionSignatureOptions = (): OptionRow[] => [
  ...sarvikOptions.detection.map(optionRow),
  ...taughtSignatures().map(({ label, name }): OptionRow => [label, name]),
];

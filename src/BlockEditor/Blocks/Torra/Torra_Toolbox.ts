/** The palette of a program for the Torra controller. It grows with the robot: a device brings its blocks. */

import { isVirtualMode } from '../../../AppInfo';
import { Torra_ConfigData as config } from '../../ConfigData/Torra_ConfigData';
import { Wendal_ConfigData as workcell } from '../../ConfigData/Wendal_ConfigData';
import { mixedModeCategory } from '../Common/mixedModeBlocks';
import { category, filled, when } from '../Controllers/categories';
import { hasAny } from '../Controllers/dropdowns';
import { sectionOf } from '../Controllers/toolboxPieces';
import { twinCategories, twinPieces } from '../Controllers/twinToolbox';
import { type Category, toolboxText } from '../toolbox';
import { WendalToolboxInternals as wendal } from '../Wendal/Wendal_Toolbox';

/**
 * Made once at load and shared by both palettes below; its members are functions, so the sections
 * themselves are built on call.
 */
export const Torra_BaseToolbox = twinPieces('torra', 'Torra');

const pieces = Torra_BaseToolbox;
const section = sectionOf('torra');

const quellors = section(
  'three_wire_sub_category_quellor',
  'motion_spin_quellor',
  'motion_set_quellor_motor_velocity',
);
const brainButtons = section(
  'sub_category_brain_sensing',
  'sensing_brain_button_pressed',
  'events_when_brain_button',
);

/**
 * The twins' palette with what this robot adds. With a signal tower as the sole extra device, the
 * tower's category goes in the middle and its button comes before the brain's buttons, while
 * motion gains nothing. The getters are passed without their object, so they must not rely on
 * "this".
 */
const physicalCategories = (): Category[] =>
  twinCategories('torra', pieces, config, {
    motion: [
      ...when(hasAny(config.getQuellorOptions), quellors()),
      ...when(workcell.hasPneumatic(), wendal.pneumatics()),
    ],
    middle: [
      ...(hasAny(workcell.getWendalArmOptions) ? [wendal.arm()] : []),
      ...(hasAny(workcell.getSignalTowerOptions) ? [wendal.signalTower()] : []),
    ],
    brain: [...when(hasAny(workcell.getSignalTowerOptions), wendal.towerButton()), ...brainButtons()],
  });

/** There is one virtual Torra, and it has all of these. */
const virtualCategories = (): Category[] => [
  category.drivetrain(pieces.drivetrain({ hasGyro: true, isVirtual: true })),
  category.motion(pieces.motors({ isVirtual: true })),
  category.screen(pieces.screenTallyrun()),
  category.sensing(
    pieces.brainSensingTallyrun(),
    pieces.bumperSensingTallyrun(),
    pieces.distanceSensorSensingTallyrun(),
    pieces.opticalSensingTallyrun(),
    pieces.rotationSensing(),
    pieces.gpsSensingTallyrun(),
  ),
];

/**
 * The mode and the configuration are read on every call, so the palette must be made again after
 * either changes. Logic follows the device categories, and the mixed mode category comes last.
 */
export const createToolbox = (): string =>
  toolboxText(
    filled([
      ...(isVirtualMode() ? virtualCategories() : physicalCategories()),
      ...pieces.logic(),
      ...mixedModeCategory(),
    ]),
  );

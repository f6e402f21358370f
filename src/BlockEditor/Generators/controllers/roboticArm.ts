/** Kelda's four-joint arm, which only C++ programs can have. */

import { fieldOf } from '../rows';
import { getArm } from './devices';
import { does, group, reads } from './family';
import type { Word } from './place';

/**
 * The lookup goes through a Map because indexing the plain object would also find inherited names
 * such as `toString`. A value that is not in the table gives `otherwise`: SPEED=normal is listed
 * nowhere, so the joint speed becomes 50.0.
 */
const preset =
  (fieldName: string, values: Record<string, string>, otherwise: string): Word =>
  ({ block }) =>
    new Map(Object.entries(values)).get(fieldOf(block, fieldName)) ?? otherwise;

/** Where the tip of each tool is, from the end of the arm. */
const toolTip = preset(
  'TOOL',
  { marker: '1.05, 0.0, -1.0', electromagnet: '-0.7, 0.0, -2.0' },
  '0.0, 0.0, 0.0',
);

/**
 * The rows give no Python template, and writing such a block in Python throws; `undefined` keeps
 * the place free where options follow. `{SPEED}` takes a plugged number, whereas `{speed}` is a
 * preset picked from a field. `{toolTip}` fills all three arguments at once: a marker writes
 * `setToolTipOffset(1.05, 0.0, -1.0)`.
 */
export const roboticArmRows = group({ words: { ARM: getArm } }, [
  does('arm_linear_move', '{ARM}.moveToPositionLinear({X}, {Y}, {Z});'),
  does('arm_linear_moveangle', '{ARM}.moveToPositionLinear({X}, {Y}, {Z}, {ANGLE});'),
  does('arm_joint_move', '{ARM}.moveToPositionJoint({X}, {Y}, {Z});'),
  does('arm_joint_moveangle', '{ARM}.moveToPositionJoint({X}, {Y}, {Z}, {ANGLE});'),
  does('arm_setangle', '{ARM}.setAngle(armAngle::{ANGLE});'),
  does('arm_enter_mastering_mode', '{ARM}.enterMasteringMode();'),
  does('arm_set_mastering', '{ARM}.setMasteringValues({J1},{J2},{J3},{J4});'),
  ...group({ words: { toolTip } }, [does('arm_set_tool', '{ARM}.setToolTipOffset({toolTip});')]),
  does('arm_enable_manual_movement', '{ARM}.enableManualMovement();'),
  ...group({ inputs: ['COMMA', 'NONE'] }, [
    does('arm_set_linear_speed', '{ARM}.setLinearMoveSpeed({SPEED});'),
    does('arm_set_joint_speed', '{ARM}.setJointMoveSpeed({SPEED});'),
  ]),
  does('arm_set_linear_move_speed', '{ARM}.setLinearMoveSpeed({speed});', undefined, {
    words: { speed: preset('SPEED', { slow: '2.0', fast: '15.0' }, '5.0') },
  }),
  does('arm_set_joint_move_speed', '{ARM}.setJointMoveSpeed({speed});', undefined, {
    words: { speed: preset('SPEED', { slow: '25.0', fast: '100.0' }, '50.0') },
  }),
  does('arm_activate_emergency_stop', '{ARM}.emergencyStop();'),
  does('sensing_arm_set_origin', '{ARM}.setOrigin();'),
  does('sensing_arm_set_position', '{ARM}.setRelativePosition({X}, {Y}, {Z});'),
  reads('sensing_arm_get_position', '{ARM}.getAxisPosition({axis})'),
  reads('sensing_arm_get_joint_value', '{ARM}.getJointValue({JOINT})'),
]);

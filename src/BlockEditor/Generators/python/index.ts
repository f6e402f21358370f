/*
 * Prepares the one shared Python generator: it is connected with its own words and the robot APIs,
 * given the frame that assembles programs, and then filled by each group of common blocks.
 */
import type { RobotApi } from '@pelmora/robot-api';
import { BlockEditor } from '../../BlockEditorAccess';
import { blockEditorCoreBehaviors } from '../../Core/blockEditorCoreBehaviors';
import { connectGenerator } from '../setUp';
import { defineCommentBlocksToPython } from './CommentBlock';
import { defineCommonConsoleBlocksToPython } from './Common_Console';
import { defineCommonControlBlocksToPython } from './Common_Control';
import { defineCommonEventBlocksToPython } from './Common_Events';
import { defineCommonOperatorBlocksToPython } from './Common_Operators';
import { defineCommonProceduresBlocksToPython } from './Common_Procedures';
import { defineCommonVariablesBlocksToPython } from './Common_Variables';
import { pythonFrame } from './frame';
import { defineMixedModeBlocksToPython } from './MixedMode';

/**
 * Names that generated programs use themselves: the frame, for one, writes `scripts`, `script`,
 * `Thread` and `Event`. A person's variable called `wait` would hide the function that the period
 * loops call.
 */
const ownWords = `
  brain brain_inertial competition console controller drivetrain drone inertial robot timer urandom scripts script
  wait SECONDS MSEC Event Thread Competition start_thread lumora_thread wendal_thread stop_program get_Task_func
  highlight_block unhighlight_block highlightBlock initializeRandomSeed calibrate_drivetrain convert_color_to_string
  screen_precision console_precision remote_control_code_enabled`;

/** Makes the Python generator ready for the common blocks. A line's own generators are registered after this. */
export function defineCommonBlocksToPython(...apis: RobotApi[]): void {
  const { Python } = BlockEditor;
  connectGenerator(Python, ownWords, apis);
  blockEditorCoreBehaviors();
  // The frame writes functions before the lines that attach and start them, because Python must
  // have run a `def` before top-level code can use its name.
  Python.frame = pythonFrame;
  defineCommonControlBlocksToPython();
  defineCommonEventBlocksToPython();
  defineCommonOperatorBlocksToPython();
  defineCommonVariablesBlocksToPython();
  defineCommonProceduresBlocksToPython();
  defineCommentBlocksToPython();
  defineMixedModeBlocksToPython();
  defineCommonConsoleBlocksToPython();
}

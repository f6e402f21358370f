/*
 * Sets up the C++ generator in one call: connects it with its word list and the given APIs, hands
 * it the function that assembles a whole program, and registers the common blocks.
 */
import type { RobotApi } from '@pelmora/robot-api';
import { BlockEditor } from '../../BlockEditorAccess';
import { connectGenerator } from '../setUp';
import { defineCommonOperatorBlocksToCPP } from './Common_Operators';
import { defineCommonProceduresBlocksToCPP } from './Common_Procedures';
import {
  defineCommentBlocksToCPP,
  defineCommonConsoleBlocksToCPP,
  defineCommonControlBlocksToCPP,
  defineCommonEventBlocksToCPP,
} from './Common_Statements';
import { defineCommonVariablesBlocksToCPP } from './Common_Variables';
import { cppFrame } from './frame';
import { libraryNames } from './libraryNames';

/**
 * Names that the finished programs use themselves, besides those of the standard headers. A new
 * helper or library word in the generated code belongs here too.
 */
const ownWords = `
  Brain BrainInertial Competition Controller Drivetrain wait seconds msec event thread task repeat waitUntil
  pelmoraInit isRobotReady initializeRandomSeed calibrateDrivetrain convertString convertColorToString
  Screen_precision Console_precision Brain_precision RemoteControlCodeEnabled`;

/** Makes the C++ generator ready for the common blocks. A line's own generators are registered after this. */
export function defineCommonBlocksToCPP(...apis: RobotApi[]): void {
  const { CPP } = BlockEditor;
  connectGenerator(CPP, `${ownWords} ${libraryNames}`, apis);
  // The blocks only yield pieces of code; this function later joins them into one program.
  CPP.frame = cppFrame;
  defineCommonControlBlocksToCPP();
  defineCommonEventBlocksToCPP();
  defineCommonOperatorBlocksToCPP();
  defineCommonVariablesBlocksToCPP();
  defineCommonProceduresBlocksToCPP();
  defineCommentBlocksToCPP();
  defineCommonConsoleBlocksToCPP();
}

/*
 * Readies the JavaScript generator in one call: it is connected with the names in `ownWords`, gets
 * its frame, and then each define function adds its blocks. All of them work on the one generator
 * that `BlockEditor` holds.
 */
import { BlockEditor } from '../../BlockEditorAccess';
import { connectGenerator } from '../setUp';
import { defineCommonOperatorBlocksToJavaScript } from './Common_Operators';
import {
  defineCommonProceduresBlocksToJavaScript,
  defineCommonStatementsToJavaScript,
} from './Common_Statements';
import { defineCommonVariablesBlocksToJavaScript } from './Common_Variables';
import * as dibbit from './Dibbit';
import * as lines from './drivetrains';
import { javaScriptFrame } from './frame';

/** What the runner offers to a program. */
const ownWords = `
  brain drivetrain driveFor turnFor turnToHeading turnToRotation setMagnetState console_precision highlightBlock
  wait waitForConfigReady stopProject startScript newMessage whenTimer print nextRow clearConsole setPrintColor
  RangeError JSInterpreterEndEvent`;

/** Makes the JavaScript generator ready for the blocks of all lines: they are few. */
export function defineBlocksToJavaScript(): void {
  const { JavaScript } = BlockEditor;
  connectGenerator(JavaScript, ownWords, []);
  JavaScript.frame = javaScriptFrame;
  defineCommonOperatorBlocksToJavaScript();
  defineCommonVariablesBlocksToJavaScript();
  defineCommonProceduresBlocksToJavaScript();
  defineCommonStatementsToJavaScript();
  // Calls each runtime export of the module without arguments, so a constant or a helper exported
  // there would be called too. The functions in `lines` are named one by one instead: a new one
  // needs its own call below.
  for (const define of Object.values(dibbit)) define();
  lines.defineKeldaDrivetrainBlocksToJavaScript();
  lines.defineMiboDrivetrainBlocksToJavaScript();
  lines.definePGDrivetrainBlocksToJavaScript();
  lines.definePGMagnetBlocksToJavaScript();
}

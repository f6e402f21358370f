/** What the programs of the camera robot and the drone share: both are Python under a header of their own. */
import type { RobotApi } from '@pelmora/robot-api';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { lines } from '../BlockEditor/Generators/frames';
import type { LineId, ProgramLanguage } from '../lines/types';
import { getLogger } from '../logger';
import type { TextKey } from '../textKeys';
import { checkProgram, inRegion, pythonText, refuseEmpty, userCode, withHighlight } from './pass';
import { refuseOtherLine, runBlocks } from './runEntry';

const log = getLogger('codeGen');

interface PythonRobot {
  robot: LineId;
  /** The key of what people are told in a build for another line. */
  notBuilt: TextKey;
  setUp(): void;
  /** The lines that make the objects and names of a program. */
  declarations(): string[];
  api(): RobotApi;
}

/** A variable called like something that the header declares would take its place. */
export function keepNamesFree(declarations: () => string[]): void {
  const { Python } = BlockEditor;
  const { takenNames } = Python;
  Python.takenNames = (workspace) => [
    ...takenNames(workspace),
    ...declarations().flatMap((line) => /^\w+/.exec(line) ?? []),
  ];
}

export function pythonRobot({ robot, notBuilt, setUp, declarations, api }: PythonRobot) {
  const header = () =>
    lines(['import math', 'import random', 'from orvane import *', '', ...declarations(), '']);
  const headers = (_language?: ProgramLanguage | null, withRegion = false): string =>
    withRegion ? inRegion(header()) : header();

  function code(_language: ProgramLanguage = 'python'): string {
    setUp();
    return refuseEmpty(userCode(BlockEditor.Python));
  }

  function program(highlight = false, language: ProgramLanguage = 'python'): string {
    refuseOtherLine(robot, notBuilt);
    checkProgram();
    const lights = highlight && { prefix: 'highlightBlock(%1)\n' };
    return withHighlight(BlockEditor.Python, lights, () => headers(language, true) + code(language));
  }

  const run = (language = 'python'): string | undefined =>
    language === 'python'
      ? runBlocks(() => program(false, language))
      : void log.error('Cannot run code. Unrecognized language option was passed:', language);

  return { headers, code, program, run, text: pythonText({ setUp, header, api }) };
}

/** How a program for a Kelda, Mibo or Torra controller is put together. The lines' own modules say what differs. */
import type { RobotApi } from '@pelmora/robot-api';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { appState, isForArm, isVirtualMode } from '../AppInfo';
import { BlockEditor, setTargetLang } from '../BlockEditor/BlockEditorAccess';
import { getMainWorkspace } from '../BlockEditor/BlockEditorController';
import { NO_SIGNATURE } from '../BlockEditor/Core/placeholders';
import { lines } from '../BlockEditor/Generators/frames';
import { InvalidDeviceError, InvalidSignatureError } from '../codeGenErrors';
import { sourceOfBlocks } from '../FileSys/ProjectData/generatedRegion';
import { i18n } from '../i18n';
import type { ProgramLanguage, TextSupport } from '../lines/types';
import { getLogger } from '../logger';
import {
  baseHeadersPart1,
  baseHeadersPart2,
  baseHeadersPart3,
  cppDrivetrainCalibrationFunc,
  macros,
  pythonDrivetrainCalibrationFunc,
} from './controllerTexts';
import { javaScriptProgram } from './javaScript';
import { blockLights, checkProgram, userCode, withHighlight } from './pass';
import { runBlocks } from './runEntry';
import { virtualProgram, virtualText } from './virtualRobot';

const log = getLogger('codeGen');

type Piece = (language: ProgramLanguage) => string;

const written = (pieces: Piece[], language: ProgramLanguage): string =>
  pieces.map((piece) => piece(language)).join('');

export interface ControllerLine {
  prefix: 'kelda' | 'mibo' | 'torra';
  /** Registers the generators of the line's blocks. */
  setUp(): void;
  api(): RobotApi;
  /** What the configuration writes, and then what else stands before the code of the blocks. */
  header: Piece[];
  pieces: Piece[];
  hasVisionSensor(): boolean;
}

const generatorOf = (language: ProgramLanguage) =>
  language === 'python' ? BlockEditor.Python : BlockEditor.CPP;

export const cppHeader = ({ part2 = baseHeadersPart2, macroBlock = macros } = {}): string =>
  `${baseHeadersPart1}\n\n#include "orvane.h"\n\n${part2}\n\n${macroBlock}\n${baseHeadersPart3}`;

/** The declarations of the devices that are built in, then of those that were configured. */
export function declarations(language: ProgramLanguage, builtIn: string[] = []): string {
  if (language !== 'python')
    return `${[...builtIn, ...RerozIonfigManager.getConstructorList('cpp')].join('\n')}\n\n`;
  return `# Robot configuration code\n${[...builtIn, ...RerozIonfigManager.getConstructorList(language)].join('')}\n\n`;
}

export const builtInInertial = (language: ProgramLanguage): string[] =>
  ({ cpp: ['inertial BrainInertial = inertial();'], python: ['brain_inertial = Inertial()\n'], js: [] })[
    language
  ];

/** Every gyro is calibrated: also the one that is built into the brain, and the Mibo's own kind. */
export const isSmartDriveConfiged = (): boolean => RerozIonfigManager.drivetrainHasGyro();

export function calibrationFunc(language: ProgramLanguage): string {
  if (!isSmartDriveConfiged()) return '';
  return language === 'python' ? pythonDrivetrainCalibrationFunc() : cppDrivetrainCalibrationFunc();
}

/** Whether a top block of the program, switched on or not, has one of the types. */
export const checkWorkspaceForCategoryBlocks = (_category: string, types: readonly string[]): boolean =>
  getMainWorkspace()
    ?.getTopBlocks(false)
    .some(({ type }) => types.includes(type)) ?? false;

interface MagnetData {
  hasElectromagnet(): boolean;
  getElectromagnetOptions(): readonly (readonly string[])[];
}

/** How long each electromagnet is switched on, in milliseconds. */
export function durationCode(data: MagnetData, language: ProgramLanguage): string {
  setTargetLang(language);
  if (language === 'python' || !data.hasElectromagnet()) return '';
  return lines(data.getElectromagnetOptions().map(([name]) => `double ${name}_duration = 500.0;`));
}

function clearTaskCode(language: ProgramLanguage): void {
  setTargetLang(language);
  Object.assign(generatorOf(language), { RC_TASK_START: '', RC_TASK_STOP: '' });
}

/** The task that lets a handheld controller drive the robot. */
export function controllerCode(language: ProgramLanguage = 'cpp'): string {
  clearTaskCode(language);
  const code = RerozIonfigManager.getRemoteControllerCode(language === 'python' ? language : 'cpp');
  const [task, globals, start] = [code?.task, code?.globals, code?.start].map((text) => text?.trim() ?? '');
  return task ? `\n\n${task}${globals && `\n\n${globals}`}\n\n${start}\n\n` : '';
}

/** Adds no text itself: it has `main` begin with the call of the init function. */
export function initialCode(language: ProgramLanguage = 'cpp'): string {
  clearTaskCode(language);
  if (language !== 'python') {
    BlockEditor.CPP.DRIVETRAIN_CALIBRATE ||=
      '// Initializing Robot Configuration. DO NOT REMOVE!\n  pelmoraInit();';
  }
  return '';
}

/** A block can switch remote control off although no controller is configured. */
const remoteSwitch = (before: string, code: string): string =>
  code.includes('RemoteControlCodeEnabled') && !before.includes('RemoteControlCodeEnabled')
    ? 'bool RemoteControlCodeEnabled = true;\n'
    : '';

/** Only a virtual robot's program can light blocks up: a controller runs its program by itself. */
export function controllerProgram(
  line: ControllerLine,
  highlight: boolean,
  language: ProgramLanguage,
): string {
  line.setUp();
  checkProgram();
  if (language === 'js') return javaScriptProgram(highlight);
  if (language === 'python' && isVirtualMode()) return virtualProgram(highlight);
  const [header, pieces] = [written(line.header, language), written(line.pieces, language)];
  const generator = generatorOf(language);
  // Only the arm's programs run in the page, where blocks can be lit.
  const lights = highlight && language === 'python' && isForArm() && blockLights;
  const code = withHighlight(generator, lights, () => userCode(generator));
  // An error names a line: it is that of the source beside the blocks.
  if (language === 'python') return sourceOfBlocks(pieces + code, header, language);
  const before = header + pieces;
  return `${before}${remoteSwitch(before, code)}${before.endsWith('\n\n') ? '' : '\n'}${code}`;
}

/** What the code editor needs of the line. A virtual robot has a library and a header of its own. */
export function controllerText(line: ControllerLine): TextSupport {
  const virtual = virtualText(line.setUp);
  const real: TextSupport = {
    api: line.api,
    setUp: line.setUp,
    header(language) {
      const header = written(line.header, language);
      // The user's lines may switch remote control off, and a controller may come or go later.
      return header + (language === 'cpp' ? remoteSwitch(header, 'RemoteControlCodeEnabled') : '');
    },
    blocks(language) {
      line.setUp();
      checkProgram();
      return written(line.pieces, language) + userCode(generatorOf(language));
    },
  };
  const of = (language: string | null) => (language !== 'cpp' && isVirtualMode() ? virtual : real);
  return {
    api: () => of(appState.getAppState().lang).api(),
    setUp: line.setUp,
    header: (language) => of(language).header(language),
    blocks: (language) => of(language).blocks(language),
  };
}

/** Whether a snapshot block anywhere in the workspace has no signature chosen. */
export const checkForInvalidSignatures = (prefix: ControllerLine['prefix']): boolean =>
  (getMainWorkspace()?.getBlocksByType(`${prefix}_sensing_snapshot`) ?? []).some((block) =>
    [null, NO_SIGNATURE].includes(block.getFieldValue('SIGNATURE')),
  );

/** A device without a port stays in the project, where it can be given one. No compiler would take its declaration. */
function refuseUnpluggedDevices(): void {
  const [device] = RerozIonfigManager.getOrphanDevices();
  if (device && !isVirtualMode() && !isForArm())
    throw new InvalidDeviceError(i18n.t('Device without a port', { name: device.name }));
}

/** A line's run entry point. `highlight` counts for a virtual robot and for the arm only. */
export const runControllerCode = (
  line: ControllerLine,
  language: string,
  highlight = false,
): string | undefined =>
  runBlocks(() => {
    if (language === 'js')
      return line.prefix === 'torra' ? undefined : controllerProgram(line, true, language);
    if (language !== 'cpp' && language !== 'python') {
      const word = line.prefix === 'kelda' ? 'Unrecognized' : 'Unrecongized';
      return void log.error(`Cannot run code. ${word} language option was passed:`, language);
    }
    refuseUnpluggedDevices();
    const program = controllerProgram(line, highlight, language);
    if (line.hasVisionSensor() && checkForInvalidSignatures(line.prefix)) {
      throw new InvalidSignatureError(i18n.t('Invalid Vision Sensor Signature or Code Selected'));
    }
    return program;
  });

/**
 * Hidden globals that blocks need in the generated program. The blocks declare them and the generators use them, both by
 * the names made here.
 */
import { getTargetLang } from '../BlockEditorAccess';

/** Python's have a first value, those of C++ a type. One with the empty type is a Python variable that starts at 0. */
export type DeveloperVariable = { name: string; initValue: string } | { name: string; type: string };

/** A device or a print target: its label, its name in C++ and its name in Python. */
export type NameRow = readonly [label: string, cpp: string, python: string];

/** By the type of the block that declares them. A block that holds Python may use any of them. */
export const variablesOfBlocks = new Map<string, () => DeveloperVariable[]>();

export const isPythonPass = (): boolean => getTargetLang() === 'python';

export const brainTarget: NameRow = ['Brain', 'Brain', 'brain'];
export const consoleTarget: NameRow = ['Console', 'Console', 'console'];

/** Holds the number of decimals with which numbers are printed there. Only the workcell's C++ calls the screen "Brain". */
export function precisionVariable([, cpp, python]: NameRow, cppScreen = 'Screen'): DeveloperVariable {
  if (isPythonPass())
    return { name: `${python === 'brain' ? 'screen' : python.toLowerCase()}_precision`, type: '' };
  return { name: `${cpp === 'Brain' ? cppScreen : cpp}_precision`, type: 'int' };
}

export type CameraKind = 'vision' | 'aiVision';

/** The names of a camera's variables: what its last snapshot found, and which of these objects the program asks about. */
export const cameraVariableNames = {
  cppIndex: (cppName: string): string => `${cppName}_objectIndex`,
  pythonIndex: (kind: CameraKind, pythonName: string): string =>
    (kind === 'vision' ? `pelmora_${pythonName}_object_index` : `${pythonName}_index`).toLowerCase(),
  pythonObjects: (kind: CameraKind, pythonName: string): string =>
    (kind === 'vision' ? `pelmora_${pythonName}_objects` : `${pythonName}_objects`).toLowerCase(),
};

export const cameraIndexVariable = (kind: CameraKind, [, cpp, python]: NameRow): DeveloperVariable =>
  isPythonPass()
    ? { name: cameraVariableNames.pythonIndex(kind, python), initValue: '0' }
    : { name: cameraVariableNames.cppIndex(cpp), type: 'int' };

/** In C++ the camera keeps its objects itself. */
export const cameraObjectVariables = (kind: CameraKind, [, , python]: NameRow): DeveloperVariable[] =>
  isPythonPass() ? [{ name: cameraVariableNames.pythonObjects(kind, python), initValue: '[]' }] : [];

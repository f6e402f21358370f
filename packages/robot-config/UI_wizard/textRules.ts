/** What the text fields of the configuration and of the name prompts accept. */
import { configuration } from '../Manager/configuration';
import type { DeviceObject } from '../Manager/DeviceObject';
import { RCSettings } from '../settings';

export enum TextErrorType {
  none = 0,
  isEmpty,
  hasSpace,
  startsWithNumber,
  invalidCharacter,
  duplicateName,
  reservedWord,
  tooLong,
  zero,
  /** The number lies outside the limits of its field. */
  valueOOB,
}

export enum TextValidationType {
  /** A decimal number, such as an offset. */
  float = 'float',
  /** A decimal number above zero, such as a width. */
  posFloat = 'posFloat',
  /** A name that the program text uses: of a device, or of a variable in a text program. */
  name = 'name',
  /** A name that only people read, such as that of a motor's direction. */
  label = 'label',
}

/** Keys of the text catalogue. A number outside its limits only marks the field. */
const errorTexts: Record<TextErrorType, string | null> = {
  [TextErrorType.none]: null,
  [TextErrorType.isEmpty]: 'Name Required',
  [TextErrorType.hasSpace]: 'No Spaces',
  [TextErrorType.startsWithNumber]: 'Letter Required',
  [TextErrorType.invalidCharacter]: 'Invalid Character',
  [TextErrorType.duplicateName]: 'Name Taken',
  [TextErrorType.reservedWord]: 'Reserved Word',
  [TextErrorType.tooLong]: 'Name too long',
  [TextErrorType.zero]: 'No Zeros',
  [TextErrorType.valueOOB]: null,
};

/** What is wrong with a field, as a key of the text catalogue. A name is told which letters it may have. */
export const complaint = (error: TextErrorType, field?: TextValidationType): string | null =>
  error === TextErrorType.invalidCharacter && field === TextValidationType.name
    ? 'Name Letters'
    : errorTexts[error];

/** Longer names do not fit on the blocks. */
const longestName = 32;

function checkNumber(text: string, positive: boolean): TextErrorType {
  const form = positive ? /^(\d+\.?\d*|\.\d+)$/ : /^[+-]?(\d+\.?\d*|\.\d+)$/;
  if (!form.test(text)) return TextErrorType.invalidCharacter;
  return positive && Number(text) === 0 ? TextErrorType.zero : TextErrorType.none;
}

/** Names that differ only in capitals are too easily mixed up. A device also holds the name that Python knows it by. */
export const isNotDuplicate = (name: string, except?: DeviceObject | null): boolean =>
  !configuration.devices.some(
    (device) =>
      device !== except &&
      [device.name, device.getCodeName('python')].some((each) => each.toLowerCase() === name.toLowerCase()),
  );

/** The drivetrain, its parts and the built-in sensor are declared under these names, whenever they are added. */
const declaredNames = /^(drivetrain(_?(left|right|gyro|gps|inertial).*)?|brain_?inertial)$/i;

function checkName(name: string): TextErrorType {
  if (/\s/.test(name)) return TextErrorType.hasSpace;
  if (/^\d/.test(name)) return TextErrorType.startsWithNumber;
  if (!/^\w+$/.test(name)) return TextErrorType.invalidCharacter;
  if (name.length > longestName) return TextErrorType.tooLong;
  // The names of the configured devices are reserved words too, but "taken" says it better.
  if (
    RCSettings.CHECK_DUPLICATE_NAMES_ENABLED &&
    (!isNotDuplicate(name) || RCSettings.doesVariableExist?.(name))
  )
    return TextErrorType.duplicateName;
  const isReserved = () => declaredNames.test(name) || RCSettings.ReservedWords?.().includes(name);
  return RCSettings.CHECK_RESERVED_WORDS_ENABLED && isReserved()
    ? TextErrorType.reservedWord
    : TextErrorType.none;
}

/** Quotation marks and backslashes would end the text in which a program holds the label. */
function checkLabel(label: string): TextErrorType {
  if (label.trim() === '') return TextErrorType.isEmpty;
  if (/["\\\p{Cc}]/u.test(label)) return TextErrorType.invalidCharacter;
  return label.length > longestName ? TextErrorType.tooLong : TextErrorType.none;
}

const checks: Record<TextValidationType, (text: string) => TextErrorType> = {
  [TextValidationType.float]: (text) => checkNumber(text, false),
  [TextValidationType.posFloat]: (text) => checkNumber(text, true),
  [TextValidationType.name]: checkName,
  [TextValidationType.label]: checkLabel,
};

export interface TextRules {
  validateFor?: TextValidationType;
  min?: number | string;
  max?: number | string;
}

/** The error of a text, or none. `accepted` is the text that the field holds already: a name may stay what it is. */
export function checkText(text: string, rules: TextRules, accepted?: string): TextErrorType {
  if (rules.validateFor) {
    const error = text === '' ? TextErrorType.isEmpty : checks[rules.validateFor](text);
    const isOwnName = error === TextErrorType.duplicateName && text === accepted;
    if (error !== TextErrorType.none && !isOwnName) return error;
  }
  const value = Number.parseInt(text, 10);
  const { min = Number.NEGATIVE_INFINITY, max = Number.POSITIVE_INFINITY } = rules;
  return value < Number(min) || value > Number(max) ? TextErrorType.valueOOB : TextErrorType.none;
}

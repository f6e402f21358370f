/** A vision sensor's configuration as it comes from outside: pasted as JSON, or as the constructors of a C++ program. */
import { log } from '../log';
import { translate as t } from '../settings';
import {
  isIdentifier,
  membersOf,
  signatureNumbers,
  type VisionCode,
  type VisionConfig,
  type VisionSignature,
} from './visionConfig';

type Parsed<Data, Empty> = { err: 0; data: Data; msg: '' } | { err: -1; data: Empty; msg: string };

/**
 * Takes what stands between the first opening and the first closing parenthesis, so the arguments
 * must hold no parentheses of their own.
 */
function argumentsOf(RHS: string): string | undefined {
  const [open, close] = [RHS.indexOf('('), RHS.indexOf(')')];
  return open < 0 || close < 0 ? undefined : RHS.slice(open + 1, close);
}
/**
 * A missing argument becomes NaN, which `checkConfigIntegrity` later refuses.
 */
const integer = (text = '') => Number.parseInt(text, 10);

/**
 * Reads the nine arguments by position. The first is the signature's number in its sensor and is
 * not kept, since the order of the list gives it again; the eighth is the range, the only one read
 * with decimals. With any other count `data` is an empty string, which has no name, so the whole
 * configuration is refused later.
 */
export function parseSignature(name: string, RHS: string): Parsed<VisionSignature, ''> {
  const pieces = argumentsOf(RHS)?.split(',');
  if (pieces?.length !== 9) return { err: -1, data: '', msg: 'constructor RHS format is wrong!' };
  const at = (place: number) => integer(pieces[place]);
  const parameters = {
    uMin: at(1),
    uMax: at(2),
    uMean: at(3),
    vMin: at(4),
    vMax: at(5),
    vMean: at(6),
    rgb: '',
    type: at(8),
    name,
  };
  return { err: 0, data: { name, parameters, range: Number.parseFloat(pieces[7]!) }, msg: '' };
}

export function parseCodes(name: string, RHS: string): Parsed<VisionCode | undefined, never> {
  const code = argumentsOf(RHS);
  return { err: 0, data: code ? { code: code.trim(), name } : undefined, msg: '' };
}

export function parseVision(
  _name: string,
  RHS: string,
): Parsed<{ port: number | '#'; brightness: number }, undefined> {
  const text = argumentsOf(RHS);
  if (!text) return { err: -1, data: undefined, msg: 'could not parse the vision parameters' };
  const [first = '', second] = text.split(',');
  const rest = first.trim().replace(/^(orvane::)?PORT/, '');
  // "PORT12" loses its prefix and gives 12, "7" has none and gives 7, and "port" has neither
  // prefix nor number and gives "#".
  const isUnnumbered = rest === first.trim() && Number.isNaN(integer(rest));
  return { err: 0, data: { port: isUnnumbered ? '#' : integer(rest), brightness: integer(second) }, msg: '' };
}

/** What the declarations of one sensor say, not yet checked. Names lose the sensor's name that a program puts before them. */
export function readConstructors(program: string): unknown {
  // Brightness stays NaN if no sensor is declared. JSON turns that into null, and the check
  // refuses it.
  const config = { brightness: Number.NaN, signatures: [] as unknown[], codes: [] as unknown[] };
  // Only the part up to the first double underscore is cut: "Eye__SIG_1" becomes "SIG_1", in the
  // declarations and in the arguments that refer to them alike.
  const statements = program
    .replace(/\b\w+?__(?=\w)/g, '')
    .matchAll(/\bvision(::signature|::code)?\s+(\w+)\s*([=(][^;]*);/g);
  for (const [, kind, name = '', RHS = ''] of statements) {
    if (kind === '::signature') config.signatures.push(parseSignature(name, RHS).data);
    else if (kind) config.codes.push(parseCodes(name, RHS).data);
    else config.brightness = parseVision(name, RHS).data?.brightness ?? Number.NaN;
  }
  return config;
}

/** Its names and numbers become program text, so nothing else passes. */
export function checkConfigIntegrity(value: unknown): value is VisionConfig {
  // `Object` turns null into an empty object, so that taking it apart does not throw.
  const { brightness, signatures, codes } = Object(value) as VisionConfig;
  if (!brightness || !Number.isFinite(brightness) || !Array.isArray(signatures) || !Array.isArray(codes))
    return false;
  const names = [...signatures, ...codes].map((each) => each?.name);
  // Signatures and codes share one set of names, because both become variables of the same
  // program. This test also proves that each entry is an object, which the steps below rely on.
  if (!names.every(isIdentifier) || new Set(names).size < names.length) return false;
  const isSignature = (member: string) => signatures.some(({ name }) => name === member);
  return (
    signatures.every(({ parameters, range }) =>
      [range, ...signatureNumbers.map((key) => parameters?.[key])].every(Number.isFinite),
    ) && codes.every((code) => typeof code.code === 'string' && membersOf(code).every(isSignature))
  );
}

/** Takes the inner record as JSON, and answers it in its stored form. */
export function validateConfig(
  text: string,
): { isValid: true; msg: ''; config: string } | { isValid: false; msg: string } {
  try {
    const config: unknown = JSON.parse(text);
    // The stored form wraps the record in `config`, where `readVisionConfig` looks for it.
    if (checkConfigIntegrity(config)) return { isValid: true, msg: '', config: JSON.stringify({ config }) };
  } catch (error) {
    log.info('The pasted configuration is no JSON:', error);
  }
  return { isValid: false, msg: t('Invalid configuration!') };
}

/** The configuration of the colour vision sensor, and its declarations. */
import type { TargetLanguage } from '../settings';

export interface VisionSignature {
  name: string;
  parameters: Record<'uMin' | 'uMax' | 'uMean' | 'vMin' | 'vMax' | 'vMean' | 'type', number> & {
    rgb: number | string;
    name: string;
  };
  range: number;
}

/** `code` names the signatures that lie side by side, separated by commas. */
export interface VisionCode {
  name: string;
  code: string;
}

export interface VisionConfig {
  brightness: number;
  signatures: VisionSignature[];
  codes: VisionCode[];
}

export interface VisionRecord {
  name: string;
  id: string;
  config: VisionConfig;
  port: number;
}

const untrained = (name: string): VisionSignature => ({
  name,
  parameters: { uMin: 0, uMax: 0, uMean: 0, vMin: 0, vMax: 0, vMean: 0, rgb: 0, type: 0, name },
  range: 2.5,
});

export const getDefaultConfig = (): { config: VisionConfig } => ({
  config: {
    brightness: 50,
    signatures: Array.from({ length: 7 }, (_, index) => untrained(`SIG_${index + 1}`)),
    codes: [],
  },
});

export const signatureNumbers = ['uMin', 'uMax', 'uMean', 'vMin', 'vMax', 'vMean', 'type'] as const;

export const isIdentifier = (name: unknown): boolean =>
  typeof name === 'string' && /^[A-Za-z_]\w*$/.test(name);
export const asNumber = (value: unknown): number => (Number.isFinite(Number(value)) ? Number(value) : 0);
export const membersOf = ({ code }: VisionCode): string[] =>
  String(code)
    .split(',')
    .map((each) => each.trim());

/** Those that a program can declare, each name once. A name follows its sensor's, so it may begin with a digit. */
export function withUsableNames<T extends { name: string }>(list: T[], taken: { name: string }[] = []): T[] {
  const names = new Set(taken.map(({ name }) => name));
  return (Array.isArray(list) ? list : []).filter(
    (each) =>
      typeof each?.name === 'string' &&
      /^\w+$/.test(each.name) &&
      !names.has(each.name) &&
      names.add(each.name),
  );
}

/** A stored configuration, without what no program could use. Fails with the parser's error when the text is no JSON. */
export function readVisionConfig(text: string | undefined): VisionConfig {
  const stored: VisionConfig = (text && JSON.parse(text)?.config) || getDefaultConfig().config;
  const signatures = withUsableNames(stored.signatures);
  const isSignature = (member: string) => signatures.some(({ name }) => name === member);
  const codes = withUsableNames(stored.codes, signatures).filter((code) =>
    membersOf(code).every(isSignature),
  );
  return { brightness: asNumber(stored.brightness), signatures, codes };
}

/** Declares a sensor with its signatures and codes. A C++ header of its own also needs the library's include line. */
export function generateVisionHeaders(
  { name, config, port }: VisionRecord,
  usePrefix: boolean,
  asHeader = false,
  lang: TargetLanguage = 'cpp',
): string {
  const isPython = lang === 'python';
  const named = (part: string) => (usePrefix ? `${name}__${part}` : part);
  const declare = (cpp: string, python: string, variable: string, args: unknown[]) =>
    isPython
      ? `${variable} = ${python}(${args.join(', ')})`
      : `${cpp} ${variable} = ${cpp}(${args.join(', ')});`;
  const signatures = config.signatures.map(({ name: signature, parameters: p, range }, index) =>
    declare(
      'vision::signature',
      'Signature',
      named(signature),
      [index + 1, p?.uMin, p?.uMax, p?.uMean, p?.vMin, p?.vMax, p?.vMean, range, p?.type].map(asNumber),
    ),
  );
  const codes = config.codes.map((code) =>
    declare('vision::code', 'Code', named(code.name), membersOf(code).map(named)),
  );
  const sensor = declare('vision', 'Vision', name, [
    `${isPython ? 'Ports.' : ''}PORT${port}`,
    config.brightness,
    ...config.signatures.map((signature) => named(signature.name)),
  ]);
  const include = asHeader && !isPython ? ['#include "orvane.h"'] : [];
  return [...include, ...signatures, ...codes, sensor].join('\n');
}

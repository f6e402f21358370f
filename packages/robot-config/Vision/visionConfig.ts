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
    declare('vision::signature', 'Signature', named(signature), [
      ...[index + 1, p.uMin, p.uMax, p.uMean, p.vMin, p.vMax, p.vMean, range, p.type],
    ]),
  );
  const codes = config.codes.map(({ name: code, code: members }) =>
    declare(
      'vision::code',
      'Code',
      named(code),
      members.split(',').map((member) => named(member.trim())),
    ),
  );
  const sensor = declare('vision', 'Vision', name, [
    `${isPython ? 'Ports.' : ''}PORT${port}`,
    config.brightness,
    ...config.signatures.map((signature) => named(signature.name)),
  ]);
  const include = asHeader && !isPython ? ['#include "orvane.h"'] : [];
  return [...include, ...signatures, ...codes, sensor].join('\n');
}

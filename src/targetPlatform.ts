/**
 * What this build is called. What its robot can do is asked of the line's description (`lines/`); the flags are for what is
 * no trait of a line, such as the address of its one article.
 */
import { capitalised } from '@pelmora/basics';

const line = import.meta.env.VITE_PRODUCT_NAME || import.meta.env.VITE_PRODUCT_LINE;

export const targetIsKelda = line === 'kelda';
export const targetIsMibo = line === 'mibo';
export const targetIsTorra = line === 'torra';
export const targetIsPello = line === 'pello';
export const targetIsDibbit = line === 'dibbit';
export const targetIsSarvik = line === 'sarvik';
export const targetIsFlenn = line === 'flenn';
/** The simulator edition: virtual robots only. */
export const targetIsPlaygrounds = line === 'lumora';
/** @public */
export const targetIsNotPlaygrounds = !targetIsPlaygrounds;

/** @public */
export const targetIsDibbitOrPello = targetIsDibbit || targetIsPello;
/** @public */
export const targetIsMiboOrKelda = targetIsMibo || targetIsKelda;
/** @public */
export const targetIsMiboOrTorra = targetIsMibo || targetIsTorra;
/** @public */
export const targetIsMiboOrKeldaOrTorra = targetIsMibo || targetIsKelda || targetIsTorra;
/** @public */
export const targetIsKeldaOrTorra = targetIsKelda || targetIsTorra;
/** @public */
export const targetIsSarvikOrFlenn = targetIsSarvik || targetIsFlenn;

/** The line's name: a translation key and, in lower case, a path segment on the content server. */
export const currentTargetName = line ? capitalised(line) : 'Pelmora';
export const targetPlatformName = currentTargetName;

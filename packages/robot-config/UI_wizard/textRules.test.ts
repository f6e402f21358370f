/*
 * Runs `checkText` on a table of texts and rules, against a line holding one stored motor and a
 * list of one reserved word. The expected result is a key of `TextErrorType`, so a row that breaks
 * reports the name of an error and not its number.
 */
import { afterEach, describe, expect, it } from 'vitest';
import { RerozIonfigManager } from '../Manager/RerozIonfigManager';
import { startLine, stored } from '../Manager/testLine';
import { RCSettings } from '../settings';
import { checkText, TextErrorType, type TextRules, TextValidationType } from './textRules';

const { float, posFloat, name, label } = TextValidationType;

afterEach(() => {
  // The settings are shared by the whole module, so the list is cleared after each row.
  RCSettings.ReservedWords = null;
});

describe('a text field', () => {
  // Limits are compared with the whole number that `parseInt` reads: "8.9" counts as 8 and passes
  // a maximum of 8, and "abc" gives NaN, which is neither below nor above a limit.
  it.each<[string, TextRules, keyof typeof TextErrorType]>([
    ['9', { min: 1, max: 8 }, 'valueOOB'],
    ['0', { min: 1, max: 8 }, 'valueOOB'],
    ['8.9', { min: 1, max: 8 }, 'none'],
    ['abc', { min: 1, max: 8 }, 'none'],
    ['9 cm', { validateFor: posFloat, min: 1, max: 8 }, 'invalidCharacter'],
    ['-12.5', { validateFor: float }, 'none'],
    ['1e5', { validateFor: float }, 'invalidCharacter'],
    ['-12.5', { validateFor: posFloat }, 'invalidCharacter'],
    ['0.00', { validateFor: posFloat }, 'zero'],
    ['', { validateFor: posFloat }, 'isEmpty'],
    ['left arm', { validateFor: name }, 'hasSpace'],
    ['2arms', { validateFor: name }, 'startsWithNumber'],
    ['arm-2', { validateFor: name }, 'invalidCharacter'],
    ['a'.repeat(33), { validateFor: name }, 'tooLong'],
    ['while', { validateFor: name }, 'reservedWord'],
    ['motor3', { validateFor: name }, 'duplicateName'],
    ['arm_2', { validateFor: name }, 'none'],
    ['nach oben, schräg', { validateFor: label }, 'none'],
    ['say "up"', { validateFor: label }, 'invalidCharacter'],
  ])('with "%s" and %o reports %s', (text, rules, error) => {
    startLine();
    // The row "motor3" depends on this device, whose name takes it.
    RerozIonfigManager.loadDevices([stored('Motor', [3])]);
    RCSettings.ReservedWords = () => ['while'];
    expect(TextErrorType[checkText(text, rules)]).toBe(error);
  });
});

/**
 * Questions that are answered by typing. They stay when someone clicks outside them; Escape declines. Both dialog hosts
 * have them: the main window's for the program, the block editor's for the workspace.
 */
import type { ReactNode } from 'react';
import { i18n } from '../../i18n';
import type { NamedSizes, SizeEntry, TextCheck } from './bodies';
import { accept, decline, ok } from './buttons';
import type { DialogContent, DialogHost } from './host';
import { allOf, anyText, changedFrom, finishedNumber, notBlank } from './textChecks';

/** Every item of a list is a place on its "set list" block, and that block must stay readable. */
const mostItems = 20;
const mostRowsOrColumns = 10;

type TextAnswer = (text: string | null) => void;

interface TextPrompt {
  title?: string;
  message?: ReactNode;
  /** What the field holds: shown beside it. */
  label: string;
  start: string;
  check: TextCheck;
  shape?: (text: string) => string;
  /** Gets the text that was accepted, or null. */
  answer: TextAnswer;
}

export const textPrompt = ({ title, message, answer, ...field }: TextPrompt): DialogContent => ({
  title,
  message,
  body: { view: 'textPrompt', ...field, onAccept: answer },
  closeOnEscape: true,
  onGone: () => answer(null),
});

const sizePrompt = (
  title: string,
  label: string,
  start: string,
  sizes: SizeEntry[],
  answer: (answer: NamedSizes | null) => void,
): DialogContent => ({
  title,
  body: { view: 'sizePrompt', label, start, sizes, onAccept: answer },
  closeOnEscape: true,
  onGone: () => answer(null),
});

/** The prompts that both hosts offer, with the same arguments. */
export const createPrompts = ({ renderPrompt }: DialogHost) => ({
  showBlockEditorPrompt(title: string, message: string, defaultValue: string, callback: TextAnswer): void {
    const check = changedFrom(defaultValue);
    renderPrompt(textPrompt({ title, label: message, start: defaultValue, check, answer: callback }));
  },

  showBlockEditorListPrompt(
    title: string,
    message: string,
    defaultValue: string,
    defaultLength: number,
    callback: (list: { name: string; length: number } | null) => void,
  ): void {
    const sizes: SizeEntry[] = [
      { key: 'length', label: i18n.t('Number of items'), start: defaultLength, most: mostItems },
    ];
    renderPrompt(sizePrompt(title, message, defaultValue, sizes, callback));
  },

  showBlockEditorArrayPrompt(
    title: string,
    message: string,
    defaultValue: string,
    defaultLength: number,
    defaultWidth: number,
    callback: (array: NamedSizes | null) => void,
  ): void {
    const sizes: SizeEntry[] = [
      { key: 'length', label: i18n.t('Rows'), start: defaultLength, most: mostRowsOrColumns },
      { key: 'width', label: i18n.t('Columns'), start: defaultWidth, most: mostRowsOrColumns },
    ];
    renderPrompt(sizePrompt(title, message, defaultValue, sizes, callback));
  },
});

/** What only the program asks. */
export const createProgramQuestions = ({ renderPrompt }: DialogHost) => ({
  /** Answers whether the person agreed, and whether to ask again next time. `onGone` hears that there was no answer. */
  showBlockEditorConfirm(
    message: string,
    callback: (yes: boolean, showAgain: boolean) => void,
    onGone = () => callback(false, true),
  ): number {
    return renderPrompt({
      message,
      body: { view: 'askAgain', onAnswer: callback },
      closeOnEscape: true,
      onGone,
    });
  },

  showValuePrompt(
    title: string,
    message: string,
    defaultValue: string,
    callback: TextAnswer,
    check = notBlank,
  ): void {
    renderPrompt(textPrompt({ title, label: message, start: defaultValue, check, answer: callback }));
  },
});

/** What only the block editor asks. */
export const createBlockEditorQuestions = ({ renderPrompt }: DialogHost) => ({
  showBlockEditorAlert(message: string, callback?: () => void): void {
    renderPrompt({ message, buttons: [ok(undefined, callback)], onGone: callback });
  },

  showBlockEditorConfirm(message: string, callback: (yes: boolean) => void): void {
    renderPrompt({
      message,
      buttons: [decline(i18n.t('No'), () => callback(false)), accept(i18n.t('Yes'), () => callback(true))],
      onGone: () => callback(false),
    });
  },

  /** Takes any text, also the empty one and the one it starts with. */
  showBaseBlockEditorPrompt(
    title: string,
    message: string,
    defaultValue: string,
    callback: TextAnswer,
  ): void {
    const check = anyText;
    renderPrompt(textPrompt({ title, label: message, start: defaultValue, check, answer: callback }));
  },

  /** Each validator answers what is wrong with the text, in translated words, or nothing. */
  showBlockEditorInputPrompt(
    title: string,
    message: string,
    defaultValue: string,
    callback: TextAnswer,
    validators: readonly ((text: string) => string | null | undefined)[] = [],
  ): void {
    const check = allOf([notBlank, ...validators, finishedNumber]);
    renderPrompt(textPrompt({ title, label: message, start: defaultValue, check, answer: callback }));
  },
});

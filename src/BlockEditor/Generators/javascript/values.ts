/** How JavaScript tells numbers from words: it would join them where blocks calculate. */
import { BlockEditor } from '../../BlockEditorAccess';
import type { Block } from '../rows';
import { mustBecomeNumber } from '../valueKinds';

const { JavaScript } = BlockEditor;

/** 0 for words that are no number. */
export const asNumber = (code: string): [code: string, order: number] => [
  `Number(${code}) || 0`,
  JavaScript.ORDER_LOGICAL_OR,
];

/** What a reporter of a variable, a list or an argument reads. Where only a number fits, words are made one. */
export const readFrom = (code: string, reporter: Block): [code: string, order: number] =>
  mustBecomeNumber(JavaScript, reporter) ? asNumber(code) : [code, JavaScript.ORDER_MEMBER];

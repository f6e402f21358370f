/** The dialogs that the editor needs. The program around it shows them in its own way. */
import { Blockly } from './library';
import { text } from './texts';

/**
 * The value is null when people close the dialog without an answer, as in the library's own
 * prompt.
 */
type Answer<Value> = (value: Value | null) => void;

export interface EditorQuestions {
  alert(message: string, closed?: () => void): void;
  confirm(message: string, answer: (yes: boolean) => void): void;
  prompt(title: string, label: string, start: string, answer: Answer<string>): void;
  list(
    title: string,
    label: string,
    start: string,
    length: number,
    answer: Answer<{ name: string; length: number }>,
  ): void;
  array(
    title: string,
    label: string,
    start: string,
    length: number,
    width: number,
    answer: Answer<{ name: string; length: number; width: number }>,
  ): void;
}

/**
 * Each dialog throws until setQuestions has run. A question asked too early fails at once and does
 * not leave its caller waiting for an answer.
 */
const notAsked = () => {
  throw new Error('the editor has no dialogs yet');
};

export const questions: EditorQuestions = {
  alert: notAsked,
  confirm: notAsked,
  prompt: notAsked,
  list: notAsked,
  array: notAsked,
};

/** Gives the editor, and the library under it, their dialogs. */
export function setQuestions(given: EditorQuestions): void {
  // Copied into the one shared object, so modules that imported it earlier ask through the new
  // dialogs too.
  Object.assign(questions, given);
  Blockly.dialog.setAlert((message, closed) => questions.alert(message, closed));
  Blockly.dialog.setConfirm((message, answer) => questions.confirm(message, answer));
  // The library gives a prompt one message only. It becomes the title, and the label is looked up
  // anew for each question.
  Blockly.dialog.setPrompt((message, start, answer) =>
    questions.prompt(message, text('value'), start, answer),
  );
}

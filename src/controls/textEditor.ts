import { createPort } from './port';

/** What text projects use of the code editor's files. */
export interface TextEditorFiles {
  getValue(): string;
  save(): void;
  load(source: string, language: 'cpp' | 'python'): Promise<void>;
}

export const textEditorPort = createPort<TextEditorFiles>();

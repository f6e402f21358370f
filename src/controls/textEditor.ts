import { createPort } from './port';

/** What text projects use of the code editor's files. */
export interface TextEditorFiles {
  getValue(): string;
  save(): void;
  load(source: string, language: 'cpp' | 'python'): Promise<void>;
  /** The lines that the system writes into a source, for product lines that need more there than device declarations. */
  getGeneratedCode?(language: 'cpp' | 'python'): string;
}

export const textEditorPort = createPort<TextEditorFiles>();

/** The code editor's library with its own Python, and nothing of ours. */
import { editor, languages, standardLanguages } from '../../src/texteditor/codeEditor';

languages.register({ id: 'python' });
languages.setLanguageConfiguration('python', standardLanguages.python.conf);
languages.setMonarchTokensProvider('python', standardLanguages.python.language);

Object.assign(window, {
  showText: (value: string) =>
    void editor.create(document.body, { value, language: 'python', minimap: { enabled: false } }),
});

/** Connects the code editor to projects, blocks and help. It is small: the editor itself is loaded when it is first needed. */
import { setCodeFieldColours, setCodeFieldEditor } from '@pelmora/blockeditor-component';
import { addConversionEntries } from '../BlockEditor/Core/mixedModeMenu';
import { helpIndexPort } from '../controls/help';
import { textEditorPort } from '../controls/textEditor';
import type { Finding } from '../ErrorProcessor/Finding';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { afterEditorWords } from './afterEditorWords';
import { helpIndex } from './components/help/helpIndex';
import { followCppObstacle } from './followCppObstacle';
import type { File } from './models/File';
import { colourCode } from './orvaneHighlighterLanguages';
import { updateProblems } from './problems';
import { currentApi, currentHeader, currentText, loadRobotText } from './robotText';

/** The file that holds the text of the last text project. */
let file: File | undefined;

/**
 * Nothing here loads the editor: its modules are imported inside callbacks, so they are fetched
 * when a port or a block field first asks for them.
 */
export function joinTextEditor(): void {
  textEditorPort.connect({
    // Opening has two stages: the wait for the modules, and then a plain function that loads a
    // text at once. `file` changes only when that second function is called.
    async open() {
      const files = await (await afterEditorWords(() => import('./TextEditorFiles'))).loadTextEditorFiles();
      return (source, language) => {
        file = files.load(source, language);
      };
    },
    // Before the first load there is no `file`, so the value is an empty text and saving does
    // nothing.
    getValue: () => file?.getValue() ?? '',
    save: () => file?.save(),
    getGeneratedCode: (language) => currentText() && currentHeader(language),
    getLibrary: currentApi,
  });
  addConversionEntries();
  followCppObstacle();
  setCodeFieldEditor(async () => {
    const { editBlockText } = await afterEditorWords(() => import('./blockEditorTextEditor'));
    // The robot's text has to be there before the caller gets `editBlockText` and can start it.
    await loadRobotText();
    return editBlockText;
  });
  setCodeFieldColours(colourCode);
  helpIndexPort.connect(helpIndex);
  const report = (findings: Finding[] = []) => updateProblems(findings, file?.getValue());
  GlobalEventSystem.on('Editor.ErrorReport', report);
  // Called without an argument, so that whatever the event carries is not taken for findings. The
  // empty default replaces the earlier list.
  GlobalEventSystem.on('ProjectManager.ProjectLoad', () => report());
}

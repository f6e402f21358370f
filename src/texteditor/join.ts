/** Connects the code editor to projects, blocks and help. It is small: the editor itself is loaded when it is first needed. */
import { RerozIonfigManager } from '@pelmora/robot-config';
import { helpIndexPort } from '../controls/help';
import { textEditorPort } from '../controls/textEditor';
import { projectManager } from '../FileSys/ProjectManager';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { helpIndex } from './components/help/helpIndex';
import type { File } from './models/File';
import { updateProblems } from './problems';
import { currentHeader, currentText, headerChanges } from './robotText';

/** The file that holds the text of the last text project. */
let file: File | undefined;

function updateRegion(): void {
  const project = projectManager.currentProject;
  if (project?.mode === 'Text') project.updateGeneratedCode();
}

export function joinTextEditor(): void {
  textEditorPort.connect({
    async open() {
      const files = await (await import('./TextEditorFiles')).loadTextEditorFiles();
      return (source, language) => {
        file = files.load(source, language);
      };
    },
    getValue: () => file?.getValue() ?? '',
    save: () => file?.save(),
    replace: (source) => file?.setDataDirtyWithUndo(source),
    getGeneratedCode: (language) => currentText() && currentHeader(language),
  });
  helpIndexPort.connect(helpIndex);
  RerozIonfigManager.addDeviceChangeListener((_devices, makeDirty) => makeDirty && updateRegion());
  for (const change of headerChanges) GlobalEventSystem.on(change, updateRegion);
  GlobalEventSystem.on('Editor.ErrorReport', updateProblems);
  GlobalEventSystem.on('ProjectManager.ProjectLoad', () => updateProblems([]));
}

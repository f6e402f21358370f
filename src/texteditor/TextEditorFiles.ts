/** The texts that the editors show, and what follows from an edit of one of them. */
import { appState } from '../AppInfo';
import { textHistoryStore } from '../controls/textEditor';
import { projectManager } from '../FileSys/ProjectManager';
import { robotName } from '../lines';
import type { TextLanguage } from '../lines/types';
import { buildCodeContext } from './autocomplete/codeContext';
import { customEnumStore, IntellisenseDB } from './autocomplete/IntellisenseDB';
import { BuildContext } from './autocomplete/OrvaneContextBuilder';
import { editor, KeyCode, type Marker } from './codeEditor';
import { pasteCommand, pasteFromMenu } from './controls/paste';
import { keepRegion } from './keepRegion';
import {
  addCustomVariableHighlighting,
  registerLanguages,
  removeCustomVariableHighlighting,
} from './languages';
import { FileType, getTextEditorLanguage } from './languages/identifiers';
import { registerTheme } from './languages/themes';
import type { File } from './models/File';
import { FileGroup } from './models/FileGroup';
import { Init } from './orvaneLanguageClient';
import { followEdits } from './projectEdits';
import { currentApi, currentHeader, currentLanguage, loadRobotText, robotTextStore } from './robotText';
import { plainSigns } from './utils/plainSigns';

export class TextEditorFiles {
  readonly pythonFiles = new FileGroup(FileType.Python, 'py');
  readonly cppFiles = new FileGroup(FileType.Cpp, 'cpp');
  /** Hears the edits inside a block, while its editor is open. */
  onBlockEditorChange?: () => void;
  private readonly edits = followEdits(projectManager);
  /** The language and the file that completion serves. */
  private served?: { language: TextLanguage; file: File; header(): string };
  private colouredFor?: { api: unknown; devices: string[] };
  /** Writes the robot's lines in the program of each language anew. */
  private readonly writeRegion: Record<TextLanguage, () => void>;

  constructor() {
    const follow = (language: TextLanguage) => {
      const { editorFile } = this.groupOf(language);
      editorFile.onDidChangeContent = () => this.onEditorContentChange(editorFile);
      return keepRegion(editorFile, language, () => currentHeader(language));
    };
    this.writeRegion = { python: follow('python'), cpp: follow('cpp') };
    this.blockEditorFile.onDidChangeContent = () => {
      this.buildContext();
      this.onBlockEditorChange?.();
    };
    robotTextStore.subscribe(() => this.followRobot());
    customEnumStore.subscribe(() => registerLanguages(true));
    this.followRobot();
  }

  groupOf = (language = currentLanguage()): FileGroup =>
    language === 'cpp' ? this.cppFiles : this.pythonFiles;

  get editorFile(): File {
    return this.groupOf().editorFile;
  }

  /** Blocks hold Python, whichever language the code viewer shows. */
  get blockEditorFile(): File {
    return this.pythonFiles.blockFile;
  }

  /** Puts a project's text into the editor, with nothing to undo and nothing to save. */
  load(source: string, language: TextLanguage): File {
    const file = this.groupOf(language).editorFile;
    file.data = plainSigns(source, language);
    file.updateBuffer();
    this.edits.reset();
    this.showHistory(file);
    this.initialize(language, file);
    return file;
  }

  /** Has completion serve the file. The header tells what its text can use beside its own names. */
  initialize(language: TextLanguage, file: File, header = () => currentHeader(language)): void {
    this.served = { language, file, header };
    const { targetMode, robotModel, hardwareTarget } = appState.getAppState();
    void Init(language, robotName, targetMode, robotModel, hardwareTarget);
    const { headerFile } = this.groupOf(language);
    headerFile.data = header();
    headerFile.updateBuffer();
    this.buildContext();
  }

  /** In place of those that the file had. */
  updateMarkers(file: File, markers: Marker[]): void {
    editor.setModelMarkers(file.buffer, 'compiler', markers);
  }

  private buildContext(): void {
    if (!this.served) return;
    const { language, file } = this.served;
    const { headerFile } = this.groupOf(language);
    void BuildContext(
      language,
      () => file.buffer.getLinesContent(),
      () => headerFile.buffer.getLinesContent(),
    );
  }

  private onEditorContentChange(file: File): void {
    this.edits.edited();
    this.buildContext();
    // The library notes an edit in its history after it has told of it.
    queueMicrotask(() => this.showHistory(file));
  }

  private showHistory(file: File): void {
    textHistoryStore.set({ canUndo: file.buffer.canUndo(), canRedo: file.buffer.canRedo() });
  }

  /** Colours and completion know the robot's library and the names of its devices. */
  private followRobot(): void {
    const language = currentLanguage();
    const api = currentApi();
    const header = currentHeader(language).split('\n');
    const devices = [...buildCodeContext(header, new IntellisenseDB(language)).instances.keys()];
    this.writeRegion[language]();
    for (const file of [...this.pythonFiles.files, ...this.cppFiles.files]) file.updateLanguage();
    const before = this.colouredFor;
    this.colouredFor = { api, devices };
    if (before?.api !== api || `${before.devices}` !== `${devices}`) {
      const languageID = getTextEditorLanguage(language, appState.getAppState());
      removeCustomVariableHighlighting(languageID, 'orvaneclassinstance', before?.devices);
      addCustomVariableHighlighting(languageID, 'orvaneclassinstance', devices);
      registerLanguages(true);
    }
    if (this.served) this.initialize(this.served.language, this.served.file, this.served.header);
  }
}

let files: TextEditorFiles | undefined;

/** The one set of files. It is made when an editor is first needed. */
export function textEditorFiles(): TextEditorFiles {
  if (!files) {
    registerTheme();
    // In this window that key opens the help.
    editor.addKeybindingRule({ keybinding: KeyCode.F1, command: '-editor.action.quickCommand' });
    // The library's own fails without a word.
    editor.registerCommand(pasteCommand, pasteFromMenu);
    files = new TextEditorFiles();
  }
  return files;
}

export async function loadTextEditorFiles(): Promise<TextEditorFiles> {
  await loadRobotText();
  return textEditorFiles();
}

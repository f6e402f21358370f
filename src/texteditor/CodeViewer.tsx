/** The program that the blocks make, beside them. From here a project of blocks becomes a text project. */
import { type ComponentType, useCallback, useEffect, useState } from 'react';
import { appState } from '../AppInfo';
import { BlockEditor } from '../BlockEditor/BlockEditorAccess';
import { obstacleTo } from '../BlockEditor/Core/blockLanguages';
import { onProgramChange } from '../BlockEditor/Core/programListeners';
import { getMainWorkspace } from '../BlockEditor/Core/registry';
import { reasonInWords, runGenerator } from '../codeGen/runEntry';
import { MODALCONTROL } from '../controls/dialogs';
import { lineOfBlock } from '../ErrorProcessor/lineMapping';
import { sourceOfBlocks, withRegion } from '../FileSys/ProjectData/generatedRegion';
import { convertToText, tellOutcome } from '../FileSys/projectOperations';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { i18n } from '../i18n';
import { robotFor } from '../lines';
import type { TextLanguage } from '../lines/types';
import { useAppState } from '../useAppState';
import { useStore } from '../useStore';
import { ActionButton, ActionButtonColors } from '../widget/ActionButton';
import { ButtonBase } from '../widget/ButtonBase';
import { Problems } from './components/Problems';
import type { CodeEditor } from './controls/CodeEditor';
import { EditorView } from './controls/EditorView';
import { toMarkers } from './controls/markers';
import type { File } from './models/File';
import { type Problem, problemsStore } from './problems';
import { currentHeader, currentText, robotTextStore } from './robotText';
import { loadTextEditorFiles, textEditorFiles } from './TextEditorFiles';

/** A block that is typed into changes many times a second. */
const regenerateAfter = 150;

/** Throws where the blocks make no program. */
const currentSource = (language: TextLanguage): string =>
  sourceOfBlocks(currentText()?.blocks(language) ?? '', currentHeader(language), language);

/** Findings are marked at their line of their block. Answers what keeps the blocks from being a program, if anything. */
function updateText(file: File, language: TextLanguage): string | undefined {
  try {
    const generator = language === 'cpp' ? BlockEditor.CPP : BlockEditor.Python;
    // `lineOfBlock` needs the ids recorded with the code to turn a block and a line within it into
    // a line of the whole text. A trace that yields nothing counts as an empty program.
    const { code = '', blockIds = [] } = generator.traceBlocks(() => currentSource(language)) ?? {};
    const findings = problemsStore.get().problems.map((problem) => ({
      ...problem,
      line: problem.blockId ? lineOfBlock(problem.blockId, blockIds, problem.blockLine) : 0,
      column: 1,
    }));
    // The text goes in before the markers, whose lines were counted in the new code.
    file.setDataDirtyWithUndo(code);
    textEditorFiles().updateMarkers(file, toMarkers(findings, file));
    return undefined;
  } catch (error) {
    // Blocks that make no program leave just the header's region in the viewer, not the previous
    // program, which would no longer match them. The returned reason becomes the note above the
    // editor.
    file.setDataDirtyWithUndo(withRegion('', currentHeader(language), language));
    return reasonInWords(error);
  }
}

/**
 * The source is made before the question is asked, so a yes converts the program as it was at the
 * click. Where `runGenerator` gives undefined, no question appears.
 */
function askToConvert(language: TextLanguage): void {
  const source = runGenerator(() => currentSource(language));
  if (source === undefined) return;
  const convert = async () => {
    const outcome = await convertToText(source, language);
    tellOutcome(outcome);
  };
  const question = i18n.t('text.convertQuestion', { language: i18n.t(`text.language.${language}`) });
  MODALCONTROL.showCustomPrompt(question, i18n.t('text.convert'), i18n.t('Cancel'), (yes) => {
    if (yes) void convert();
  });
}

function showBlock({ blockId }: Problem): void {
  if (blockId) getMainWorkspace()?.centerOnBlock(blockId, true);
}

function CodeViewer() {
  const state = useAppState();
  useStore(robotTextStore);
  const [{ failure }, setShown] = useState<{ failure?: string }>({});
  const offered = (['python', 'cpp'] as const).filter((each) => robotFor(state).kinds.includes(each));
  const possible = offered.filter((each) => !obstacleTo(each));
  // The chosen language wins if the robot offers it and nothing stands in its way. With `cpp`
  // chosen, both offered and an obstacle to `cpp`, `possible` is `['python']` and Python is shown;
  // where nothing is possible, Python stands in too.
  const language = possible.find((each) => each === state.lang) ?? possible[0] ?? 'python';
  const obstacle = offered.map(obstacleTo).find(Boolean);
  const file = textEditorFiles().groupOf(language).viewerFile;

  // Writes a fallback language back, so that the state agrees with what is shown. In other modes
  // `lang` is left alone, for there it is the project's own. Once both agree the condition is
  // false, so the write does not repeat.
  useEffect(() => {
    if (state.mode === 'Blocks' && state.lang !== language) void appState.setAppState({ lang: language });
  }, [state, language]);

  // Stays the same function until the file or language changes. Each `update` sets a fresh object
  // and so renders again, and without this `EditorView` would be handed a new callback every time.
  const onEditor = useCallback(
    (view: CodeEditor) => {
      let codeGenDebounceTimer: ReturnType<typeof setTimeout> | undefined;
      const update = () => setShown({ failure: updateText(file, language) });
      const updateSoon = () => {
        clearTimeout(codeGenDebounceTimer);
        // What was changed just before a pull waits, too: the hand feels the work.
        const wait = () => (getMainWorkspace()?.isDragging() ? updateSoon() : update());
        // Each change starts the wait anew: changes at 0, 100 and 200 ms lead to one run at about
        // 350 ms. During a drag the timer just sets itself again.
        codeGenDebounceTimer = setTimeout(wait, regenerateAfter);
      };
      const ends = [
        onProgramChange(({ changesProgram }) => changesProgram && updateSoon()),
        GlobalEventSystem.subscribe('ProjectManager.ProjectLoad', updateSoon),
        robotTextStore.subscribe(updateSoon),
        problemsStore.subscribe(updateSoon),
      ];
      // The first run does not wait, so the viewer opens with the present program.
      update();
      // The new text has pushed the cursor to its end, and folding would bring that into view.
      view.editor.setPosition({ lineNumber: 1, column: 1 });
      void view.foldRegion();
      // At most one timer is pending, so clearing the latest ends the chain; left alone, it would
      // still write into the file after this editor's clean-up.
      return () => {
        clearTimeout(codeGenDebounceTimer);
        for (const end of ends) end();
      };
    },
    [file, language],
  );

  return (
    <div className="code_viewer">
      {failure && (
        <p className="code_viewer_note" role="status">
          {i18n.t('text.noProgram', { reason: failure })}
        </p>
      )}
      <EditorView file={file} editorName="viewer" onEditor={onEditor} />
      <Problems fileName={file.name} isOfBlocks onChoose={showBlock} />
      {obstacle && <p className="code_viewer_note">{i18n.t(obstacle)}</p>}
      <div className="code_viewer_bar" title={obstacle && i18n.t(obstacle)}>
        {offered.map((each) => (
          <ButtonBase
            key={each}
            domClassName="side_panel_btn"
            label={i18n.t(`text.language.${each}`)}
            isPressed={each === language}
            isActive={possible.includes(each)}
            onClickCallback={() => void appState.setAppState({ lang: each })}
          />
        ))}
        <ActionButton
          label={i18n.t('text.convertToText')}
          color={ActionButtonColors.blue}
          onClickCallback={() => askToConvert(language)}
        />
      </div>
    </div>
  );
}

/** While nobody sees it, it costs the blocks nothing. */
const WhileShowing = ({ isShowing }: { isShowing: boolean }) => isShowing && <CodeViewer />;

/**
 * The files must be loaded first, because `CodeViewer` calls `textEditorFiles()` while it renders
 * and cannot wait there.
 */
export async function loadCodeViewer(): Promise<ComponentType<{ isShowing: boolean }>> {
  await loadTextEditorFiles();
  return WhileShowing;
}

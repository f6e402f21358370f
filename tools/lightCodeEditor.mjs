/**
 * The code editor's library always brings along what no program of a robot needs, such as the comparison of two texts. A build
 * keeps the names of these modules, which others ask for, and nothing behind them.
 */
const unused = [
  'browser/widget/diffEditor/diffEditorWidget',
  'browser/widget/multiDiffEditor/multiDiffEditorWidget',
  'common/diff/linesDiffComputers',
  // It draws on the graphics card where an option says so.
  'browser/gpu/viewGpuContext',
  'browser/viewParts/gpuMark/gpuMark',
  'browser/viewParts/rulersGpu/rulersGpu',
  'browser/viewParts/viewLinesGpu/viewLinesGpu',
  // These wait for languages that offer definitions, repairs, colours to choose, or other ways to paste.
  'common/model/tokens/treeSitter/treeSitterSyntaxTokenBackend',
  'contrib/codeAction/browser/codeActionController',
  'contrib/colorPicker/browser/hoverColorPicker/hoverColorPickerParticipant',
  'contrib/dropOrPasteInto/browser/copyPasteController',
  'contrib/gotoSymbol/browser/link/goToDefinitionAtPosition',
  'contrib/inlayHints/browser/inlayHintsHover',
];

const found = new Set();

export const lightCodeEditor = {
  name: 'light-code-editor',
  apply: 'build',
  transform: {
    filter: { id: new RegExp(`/monaco-editor/esm/vs/editor/(${unused.join('|')})\\.js$`) },
    handler(code, id) {
      const names = /^export \{ (.+) \};$/m.exec(code)?.[1].split(', ');
      if (!names) throw new Error(`The code editor's library names its parts in another way now: ${id}`);
      found.add(id.replace(/^.*\/vs\/editor\/|\.js$/g, ''));
      // Who looks for such a part of an editor finds none.
      return { code: names.map((name) => `export class ${name} { static get() {} }`).join('\n'), map: null };
    },
  },
  buildEnd(error) {
    const missing = unused.filter((name) => !found.has(name));
    if (!error && found.size > 0 && missing.length > 0)
      throw new Error(`The code editor's library no longer brings ${missing.join()}: adapt this list.`);
  },
};

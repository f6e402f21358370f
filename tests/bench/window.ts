/** The whole program, with handles for what the bench drives. */
import '../../webapp/styles/index.css';
import { blockEditorPort } from '../../src/controls/blockEditor';
import { PRINTCONSOLECONTROLLER } from '../../src/controls/console';
import { startLanguage } from '../../src/i18n';
import { startProgram } from '../../src/index';
import { startTheme } from '../../src/layout/windowTheme';
import { type BenchLine, benchProgram, timed } from './program';

declare global {
  interface Window {
    bench: {
      /**
       * The page with the bare block library offers only this one, which is why the others are
       * optional.
       */
      openProject(blockCount: number, line?: BenchLine): Promise<number>;
      /** Adds the motors, one after the other. Answers how often the palette was rebuilt for them. */
      addMotors?(names: string[]): Promise<number>;
      addDevices?(): Promise<void>;
      print?(lines: number): void;
      loadProgram?(xmlText: string): Promise<void>;
    };
  }
}

async function start(): Promise<void> {
  startTheme();
  await startLanguage();
  await startProgram();
  const editor = await blockEditorPort.ready();
  // Set last, once the language, the program and the block editor are ready, so whoever finds
  // window.bench can call it at once.
  window.bench = {
    // The time covers building the XML, the editor's promise and the next drawn frame.
    openProject: (blockCount, line) => timed(() => editor.loadProgram(benchProgram(blockCount, line))),
    loadProgram: (xmlText) => editor.loadProgram(xmlText),
    // Imported at the first call, so the device helpers add nothing to the page's start.
    addMotors: async (names) => (await import('./devices')).addMotors(names),
    addDevices: async () => (await import('./devices')).addDevices(),
    print(lines) {
      // Each line takes three calls: print(1) writes "step 0: heading 90.00" and then ends the
      // line.
      for (let line = 0; line < lines; line++) {
        PRINTCONSOLECONTROLLER.addText(`step ${line}: `);
        PRINTCONSOLECONTROLLER.addText('heading 90.00');
        PRINTCONSOLECONTROLLER.addNewLine();
      }
    },
  };
}

void start();

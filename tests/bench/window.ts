/** The whole program, with handles for what the bench drives. */
import '../../webapp/styles/index.css';
import { blockEditorPort } from '../../src/controls/blockEditor';
import { PRINTCONSOLECONTROLLER } from '../../src/controls/console';
import { startLanguage } from '../../src/i18n';
import { startProgram } from '../../src/index';
import { startTheme } from '../../src/layout/windowTheme';
import { benchProgram, timed } from './program';

declare global {
  interface Window {
    bench: {
      openProject(blockCount: number): Promise<number>;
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
  window.bench = {
    openProject: (blockCount) => timed(() => editor.loadProgram(benchProgram(blockCount))),
    loadProgram: (xmlText) => editor.loadProgram(xmlText),
    print(lines) {
      for (let line = 0; line < lines; line++) {
        PRINTCONSOLECONTROLLER.addText(`step ${line}: `);
        PRINTCONSOLECONTROLLER.addText('heading 90.00');
        PRINTCONSOLECONTROLLER.addNewLine();
      }
    },
  };
}

void start();

// @vitest-environment jsdom
/** Every example of Kelda, Torra and Mibo, with the devices that it brings, passes the compilers. */
import { readFileSync } from 'node:fs';
import { expect, test } from 'vitest';
import type { ExampleRecord } from '../src/data/ExamplesData';
import { cppErrors } from './judges/cpp';
import { microPythonErrors, ruffErrors } from './judges/python';
import { switchLine } from './switchLine';

/** Arabic names of variables and My Blocks could stand in no program text as they are. German has names of its own for devices. */
test.each([
  ['Kelda', 'Second', 'ar'],
  ['Kelda', 'Second', 'de'],
  ['Torra', 'Second', 'ar'],
  ['Mibo', 'Second', 'de'],
  ['Mibo', 'First', 'ar'],
] as const)('%s, %s generation, in %s', async (line, targetGen, language) => {
  switchLine(line.toLowerCase() as Lowercase<typeof line>);
  const { appState } = await import('../src/AppInfo');
  const { RerozIonfigManager } = await import('@pelmora/robot-config');
  const { emptyRobot } = await import('./robots/configured');
  const { openProgram } = await import('./judges/openProgram');
  const { unknownChoices } = await import('./blocks/everyBlock');
  const { withRegion } = await import('../src/FileSys/ProjectData/generatedRegion');
  const { projectOf } = await import('../src/layout/scenes/exampleList');
  const text = await import('../src/texteditor/robotText');
  const robot = (await import('../src/lines')).currentLine.robots.brain;
  const { inReadersLanguage } = await import('../src/data/ExamplesData');
  await (await import('../src/i18n')).i18n.changeLanguage(language);
  const lists: Record<string, ExampleRecord[]> = inReadersLanguage(
    JSON.parse(readFileSync(`webapp/public/static/sample_files/sampleFilesData${line}.json`, 'utf8')),
  );
  await text.loadRobotText();
  const generate = await robot.generate?.();
  const languages = targetGen === 'First' ? (['cpp'] as const) : (['cpp', 'python'] as const);
  for (const lang of languages) {
    for (const example of [...lists.blocks!, ...lists[lang]!]) {
      const project = projectOf(example, { targetGen });
      if (line === 'Mibo') expect(project.targetBrainGen).toBe(targetGen);
      await appState.setAppState({ mode: project.mode as 'Blocks' | 'Text', lang, targetGen });
      await emptyRobot(line, { generation: targetGen, lang: project.workspace ? 'cpp' : lang });
      RerozIonfigManager.loadDevices(project.rerozIonfig as unknown[]);
      (await robot.blocks?.())?.create();
      if (project.workspace)
        expect(unknownChoices(openProgram(String(project.workspace))), example.name).toEqual([]);
      const code = project.workspace
        ? (generate?.(lang) ?? '')
        : withRegion(String(project.textContent), text.currentHeader(lang), lang);
      const devices = RerozIonfigManager.currentConfiguration.map((device) => device.getCodeName(lang));
      expect(
        devices.filter((name) => !code.includes(name)),
        example.name,
      ).toEqual([]);
      if (example.name === 'Ready for a match') {
        // Without it the driver's part of a match is dead.
        expect(code).toMatch(/controller_?1\.axis/i);
        // Without a match the other part is: a note names the block under which it runs all the same.
        if (project.workspace) {
          const program = openProgram(String(project.workspace));
          expect(project.workspace).toContain(`${program.getBlocksByType('kelda_events_when_started')[0]}`);
        }
      }
      const api = text.currentApi();
      const errors =
        lang === 'cpp'
          ? await cppErrors(code, api)
          : [...ruffErrors(code, api), ...(await microPythonErrors(code))];
      expect(errors, `${example.name} in ${lang}`).toEqual([]);
    }
  }
  // Those of its virtual robot are made for another line, too. Their blocks must be known here.
  for (const { file } of lists.blocksskills ?? [])
    expect(() => openProgram(String(file.workspace))).not.toThrow();
});

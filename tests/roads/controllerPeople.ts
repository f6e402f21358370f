/** What people do with a controller that takes programs into its slots. */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { CompilationRequest } from '../../applications/desktop/CompilerTypes';
import type { LineId } from '../../src/lines/types';
import { markWhole } from '../../tools/lateFiles.mjs';
import { pythonFile } from '../../tools/pythonFiles.mjs';
import { compile, startCompileService } from '../services/compileService';
import { expect, inPage, type Peer } from '../visit';
import { control } from './keyboard';
import { dialog, openFile, press } from './people';
import { block, input, stack, typed } from './programs';

/** The brain of the desk, or of the tablet, runs its programs. Comes after the peer that brings the brain. */
export const runsPrograms = (overBluetooth?: { lockCode?: string; writeTime?: number }): Peer =>
  inPage(new URL('../controllers/workingInPage.ts', import.meta.url), { overBluetooth });

/** The camera robots' lines run no Python in the page, so their builds lack the files that a stand-in runs its programs with. */
export const withPython: Peer = async (page) => {
  await page.route('**/python/**', (route) => {
    const name = route.request().url().split('/').pop() ?? '';
    const body = Buffer.from(markWhole(name, pythonFile(name) ?? ''));
    // The type matters for scripts only.
    return route.fulfill({ contentType: 'text/javascript', body });
  });
};

/** A stand-in compile service that the page's settings name. It lasts as long as the page, and may mishear what it is asked. */
export const compilerThatHears =
  (change: (call: string) => string) =>
  (baseURL: string | undefined, ...names: ('compilerService' | 'linterService')[]): Peer =>
  async (page) => {
    const { origin } = new URL(baseURL ?? '');
    const service = await startCompileService(origin, change);
    page.on('close', service.close);
    const json = Object.fromEntries(['compilerService', ...names].map((name) => [name, service.address]));
    // The network wants a sign-in first, and its page comes in the settings' place.
    let signIns = 2;
    const signIn = { contentType: 'text/html', body: '<title>Sign in</title>' };
    await page.route('**/settings.json', (route) => route.fulfill(signIns-- > 0 ? signIn : { json }));
  };

export const withCompiler = compilerThatHears(String);

/** Gives the desktop shell's stand-in a compiler. */
export const withShellCompiler: Peer = async (page) => {
  await page.exposeFunction('compileInShell', ({ cppCode, ...rest }: CompilationRequest) =>
    compile({ ...rest, src: cppCode }),
  );
  await page.addInitScript(() => {
    const { compileInShell } = window as unknown as {
      compileInShell(request: object): ReturnType<typeof compile>;
    };
    window.desktopAPI!.compiler = {
      async compileCPP(request) {
        const { result, messages, image = '' } = await compileInShell(request);
        return {
          result,
          output: messages.join('\n'),
          image: Uint8Array.from(atob(image), (each) => each.charCodeAt(0)),
        };
      },
    };
  });
};

type Kind = 'blocks' | 'cpp' | 'python';

/** The line's new project of that kind, with some fields changed. */
export function projectFile(line: LineId, kind: Kind, fields: object): string {
  const start = readFileSync(
    new URL(`../../src/FileSys/DefaultProjects/${line}/${kind}.json`, import.meta.url),
    'utf8',
  );
  return JSON.stringify({ ...JSON.parse(start), ...fields });
}

/** Opens it under the name "Claw". */
export async function openProject(page: Page, line: LineId, kind: Kind, fields: object) {
  await openFile(page, `Claw.${line}${kind}`, projectFile(line, kind, fields));
  await expect(page.getByRole('banner')).toContainText('Claw');
  if (kind !== 'blocks') await expect(page.locator('.view-lines')).toBeVisible();
}

/** The blocks of a line, as they stand in project files. */
export function blocksOf(line: LineId) {
  const print = (inside: string) =>
    block(
      `${line}_console_print`,
      '<field name="andsetcursortonextrow_mutator">true</field>',
      input('DATA', inside),
    );
  return {
    program: (...blocks: string[]) =>
      `<xml>${stack(block(`${line}_events_when_started`), ...blocks).replace('>', ' x="70" y="110">')}</xml>`,
    say: (text: string) => print(typed(text)),
    wait: (seconds: number) => block(`${line}_control_wait`, input('DURATION', typed(seconds))),
    divideByZero: print(
      block(
        `${line}_operator_math`,
        input('NUM1', typed(7)),
        '<field name="MATH">/</field>',
        input('NUM2', typed(0)),
      ),
    ),
  };
}

/** Answers the explanation of the browser's list, for the brain's port and then for its console's. */
export async function choosePorts(page: Page): Promise<void> {
  await expect(dialog(page)).toContainText('with its cable');
  await dialog(page).getByRole('button', { name: 'Connect' }).click();
  await expect(dialog(page)).toContainText('One more step');
  await dialog(page).getByRole('button', { name: 'Connect' }).click();
}

export async function pickSlot(page: Page, slot: number): Promise<void> {
  await press(page, /^Slot \d$/);
  await page.getByRole('menuitemradio', { name: `Slot ${slot}` }).click();
}

export const robotPanel = (page: Page) => page.locator('#robot_panel');
export const consoleText = (page: Page) => control(page, 'Console', ['region']);

export async function typeLine(page: Page, text: string): Promise<void> {
  const toggle = page.locator('.console_dock_toggle');
  if ((await toggle.getAttribute('aria-expanded')) === 'false') await toggle.click();
  await page.getByRole('textbox', { name: 'Type a line for your program' }).fill(text);
  await page.keyboard.press('Enter');
}

/** Python takes seconds to load on a busy machine. */
export const afterPythonStart = { timeout: 40_000 };
export const runningSlot = (page: Page) =>
  page.evaluate(() => (window.desk ?? window.phone.controller).brain.running?.slot);

/** The text of the editor's line that is marked as wrong. */
export const faultyLine = (page: Page) =>
  page.evaluate(() => {
    const mark = document.querySelector('.squiggly-error')?.parentElement;
    const lines = [...document.querySelectorAll<HTMLElement>('.view-line')];
    return lines.find((line) => line.style.top === mark?.style.top)?.textContent?.trim();
  });

/** What people do with a controller that takes programs into its slots. */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import type { LineId } from '../../src/lines/types';
import { startCompileService } from '../services/compileService';
import { expect, inPage, type Peer } from '../visit';
import { button, dialog, openFile, press, program } from './people';
import { block, stack } from './programs';

/** The brain of the desk, or of the tablet, runs its programs. Comes after the peer that brings the brain. */
export const runsPrograms = (overBluetooth?: { lockCode?: string }): Peer =>
  inPage(new URL('../controllers/workingInPage.ts', import.meta.url), { overBluetooth });

/** The page's settings name the stand-in compile service, which lasts as long as the page. */
export const withCompiler =
  (baseURL: string | undefined, ...names: ('compilerService' | 'linterService')[]): Peer =>
  async (page) => {
    const service = await startCompileService(new URL(baseURL ?? '').origin);
    page.on('close', service.close);
    const json = Object.fromEntries(['compilerService', ...names].map((name) => [name, service.address]));
    await page.route('**/settings.json', (route) => route.fulfill({ json }));
  };

/** Opens the line's new project of that kind with some fields changed, under the name "Claw". */
export async function openProject(page: Page, line: LineId, kind: 'blocks' | 'cpp' | 'python', fields: object) {
  const start = readFileSync(new URL(`../../src/FileSys/DefaultProjects/${line}/${kind}.json`, import.meta.url), 'utf8');
  await openFile(page, `Claw.${line}${kind}`, JSON.stringify({ ...JSON.parse(start), ...fields }));
  if (kind === 'blocks') await expect(page.getByRole('banner')).toContainText('Claw');
  else await expect(program(page)).toHaveCount(0);
}

const value = (name: string, inside: string) => `<value name="${name}">${inside}</value>`;
const shadow = (text: string | number) => `<shadow type="math_number_string"><field name="NUM">${text}</field></shadow>`;

/** The blocks of a line, as they stand in project files. */
export function blocksOf(line: LineId) {
  const print = (inside: string) =>
    block(`${line}_console_print`, '<field name="andsetcursortonextrow_mutator">true</field>', value('DATA', inside));
  return {
    program: (...blocks: string[]) =>
      `<xml>${stack(block(`${line}_events_when_started`), ...blocks).replace('>', ' x="70" y="110">')}</xml>`,
    say: (text: string) => print(shadow(text)),
    wait: (seconds: number) => block(`${line}_control_wait`, value('DURATION', shadow(seconds))),
    divideByZero: print(
      block(`${line}_operator_math`, value('NUM1', shadow(7)), '<field name="MATH">/</field>', value('NUM2', shadow(0))),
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

export async function declineToSave(page: Page): Promise<void> {
  await dialog(page).getByRole('checkbox').click();
  await press(page, 'No');
}

export const robotPanel = (page: Page) => page.locator('#robot_panel');
export const consoleText = (page: Page) => page.getByRole('region', { name: 'Console' });

export async function typeLine(page: Page, text: string): Promise<void> {
  const toggle = button(page, 'Console');
  if ((await toggle.getAttribute('aria-expanded')) === 'false') await toggle.click();
  await page.getByRole('textbox', { name: 'Type a line for your program' }).fill(text);
  await page.keyboard.press('Enter');
}

/*
 * Builds a wall follower from blocks, lets it find the way out of a shortened maze, then converts
 * it to Python and runs it again. Most steps go through the keyboard helpers, and the playground
 * is reached through its iframe. In between, the run is stopped halfway, the playground is closed
 * under a running program and the tab is closed with unsaved work. The maze is changed once, near
 * the start, and the last run still depends on it. A second, short test opens a project for a
 * virtual robot on a line without playgrounds.
 */
import { readFileSync } from 'node:fs';
import type { Page } from '@playwright/test';
import { expectAccessible } from '../axe';
import { expect, patient, test } from '../visit';
import {
  control,
  forEveryone,
  keys,
  pressAll,
  pressByKeys,
  said,
  stepTo,
  tabTo,
  takeBlock,
} from './keyboard';
import { closeAndComeBack, expectWord, stopByKeys } from './mishaps';
import { button, choose, dialog, openFile, press } from './people';

const lumora = forEveryone({ line: 'lumora' });

/**
 * The locator is looked up anew at each use, so it also holds after the playground was closed and
 * opened again.
 */
const playground = (page: Page) => page.frameLocator('.lumora_window iframe').locator('body');
const board = (page: Page) => playground(page).locator('.engine_board');

/** The Tab key leads from the view's own buttons into its page. */
async function pressInPlayground(page: Page, words: string): Promise<void> {
  // The page in the iframe loads by itself. Tab could lead nowhere if it were pressed before the
  // control is there.
  await patient(control(playground(page), words)).toBeVisible();
  await tabTo(control(page, 'Close the playground'));
  await pressAll(playground(page), words);
}

/** A way out two squares from the start: the walk through the whole maze takes minutes. */
async function openShortWay(page: Page): Promise<void> {
  const wall = (row: number, column: number) =>
    control(playground(page), `Wall in row ${row}, column ${column}`);
  await pressInPlayground(page, 'Change the maze');
  await tabTo(wall(1, 2));
  await expectAccessible(page);
  // Fifteen steps down and one to the right lead from wall (1, 2) to wall (16, 3), which the next
  // line checks before anything is changed.
  await keys(page, ...Array(15).fill('ArrowDown'), 'ArrowRight');
  await expect(wall(16, 3)).toBeFocused();
  // After Enter on wall (16, 3), three steps right lead to column 6, and the step down then
  // reaches wall (17, 6), the second one to change.
  await keys(page, 'Enter', 'ArrowRight', 'ArrowRight', 'ArrowRight');
  await stepTo(wall(17, 6), 'ArrowDown');
  await keys(page, 'Enter');
  await pressAll(playground(page), 'Done');
}

/** For ever: turn right, turn left until the way is free, drive one square. */
async function buildWallFollower(page: Page): Promise<void> {
  const type = async (text: string) => {
    await keys(page, 'Enter');
    await page.keyboard.type(text);
    await keys(page, 'Enter');
  };
  // The order of these calls matters: each key press and each new block starts from where the one
  // before left the focus.
  await takeBlock(page, 'Logic', 'pg_control_forever');
  await takeBlock(page, 'Drivetrain', 'pg_drivetrain_turn_for');
  await takeBlock(page, 'Drivetrain', 'pg_drivetrain_drive_for');
  await keys(page, 'Onward', 'Onward');
  await type('250');
  // The loop has to stand before the drive block taken earlier, hence the ArrowUp: turn, repeat
  // until free, drive.
  await takeBlock(page, 'Logic', 'pg_control_repeat_until', 'ArrowUp');
  await takeBlock(page, 'Drivetrain', 'pg_drivetrain_turn_for');
  // The new block turns the same way as the first one, so the next choice in its list is taken to
  // make it turn back.
  await keys(page, 'Onward', 'Enter', 'ArrowDown', 'Enter');
  await takeBlock(page, 'Logic', 'pg_operator_comparison');
  await takeBlock(page, 'Sensing', 'pg_sensing_distance_distance');
  await keys(
    page,
    'Onward',
    'Onward',
    'Onward',
    'Enter',
    'ArrowDown',
    'ArrowDown',
    'ArrowDown',
    'Enter',
    'Onward',
  );
  // Together with the comparison chosen above this gives "distance > 150", which the converted
  // Python is checked for later.
  await type('150');
}

const startByKeys = (page: Page) => keys(page, 'ControlOrMeta+Shift+Enter');
/**
 * The figure must begin with a digit from 1 to 9, so "90°" counts and a plain "0°" doesn't: the
 * robot has turned.
 */
const isUnderWay = (page: Page) => patient(board(page)).toContainText(/[1-9]\d*°/);

async function expectWayOut(page: Page): Promise<void> {
  await patient(playground(page)).toContainText(said('You found the way out!'));
  // The program repeats for ever and doesn't end at the way out, so it has to be stopped.
  await stopByKeys(page);
  await expect(control(page, 'Stop')).toBeDisabled();
}

test('the maze is solved in blocks and again in Python, by everyone, whatever goes wrong', async ({
  page,
  visit,
}) => {
  test.setTimeout(400_000);
  await visit(lumora);
  await pressAll(page, 'Select Playground');
  await expectAccessible(page);
  await pressByKeys(page.getByRole('button', { name: said('playground.BrickwindPlus') }));
  await pressAll(page, 'Close the playground');
  await buildWallFollower(page);
  await expect(page.locator('.next_step')).toHaveText(said('hint.start'));
  await pressAll(page, 'Open Playground');
  await openShortWay(page);

  // Stop in the middle of a turn, from inside the playground.
  const heard = page.getByRole('status');
  await pressAll(page, 'Start');
  await expect(page.locator('.next_step')).toHaveCount(0);
  await pressAll(dialog(page), 'No');
  await isUnderWay(page);
  await expect(heard.filter({ hasText: said('robot.running') })).toHaveCount(1);
  // One Tab from this button moves the focus into the iframe. The keys for Stop are then pressed
  // in there and must still reach the program around it.
  await tabTo(control(page, 'Close the playground'));
  await keys(page, 'Tab');
  await expect(playground(page).locator(':focus')).toBeVisible();
  await stopByKeys(page);
  await expect(control(page, 'Stop')).toBeDisabled();
  await expect(heard.filter({ hasText: said('robot.ready') })).toHaveCount(1);
  // The accessibility check takes a while, so equal figures before and after it mean that the
  // robot stands still. The whole block is tried again, as the robot may need a moment to come to
  // rest.
  await expect(async () => {
    const figures = await board(page).textContent();
    await expectAccessible(page, '.topmenu');
    expect(await board(page).textContent()).toBe(figures);
  }).toPass();
  // The first run must not have got out already, or the message awaited after the second run would
  // prove nothing.
  await expect(playground(page)).not.toContainText(said('You found the way out!'));

  await pressInPlayground(page, 'Reset the playground');
  await pressAll(page, 'Start');
  await expectWayOut(page);
  await expectAccessible(page);

  await pressAll(page, 'Code', 'Convert to text project');
  await pressAll(dialog(page), 'Convert');
  // This saves the blocks. The Python project made from them stays unsaved, and closeAndComeBack
  // needs that, since it expects the browser to ask before closing.
  await Promise.all([page.waitForEvent('download'), pressAll(dialog(page), 'Save')]);
  const source = (place: Page) => place.locator('.main_panel .view-lines').first();
  // The editor may draw its blanks as no-break spaces, which \s matches too.
  await expect(source(page)).toContainText(/front_distance.get_distance\(MM\)\s>\s150/);
  // The character before the 0 must not be a digit, so "90°" doesn't pass for a robot that faces
  // its first direction again.
  await expect(board(page)).toContainText(/\D0°/);
  await expectAccessible(page);

  // The playground is lost in the middle of the run.
  await startByKeys(page);
  await isUnderWay(page);
  await keys(page, 'Escape');
  await pressAll(page, 'Close the playground');
  await expectWord(page, 'simulator.lost');
  await expect(control(page, 'Stop')).toBeDisabled();

  // The Python project was never saved. Its program and its maze are there again.
  const next = await closeAndComeBack(page, lumora);
  await expect(source(next)).toContainText('front_distance');
  await startByKeys(next);
  await pressAll(dialog(next), 'No');
  await expectWayOut(next);
});

test('on a line without playgrounds a project for a virtual robot finds back to the real one', async ({
  page,
  visit,
}) => {
  await visit({ line: 'torra' });
  const project = JSON.parse(readFileSync('src/FileSys/DefaultProjects/torra/blocks.json', 'utf8'));
  // The target comes after the spread and so replaces the one in the default project.
  await openFile(page, 'Virtual.torrablocks', JSON.stringify({ ...project, target: 'Virtual' }));
  await expect(dialog(page)).toContainText('no playground');
  await press(page, 'Cancel');
  await expect(button(page, 'Download')).toHaveCount(0);
  await choose(page, 'Tools', 'Use the real robot');
  await expect(button(page, 'Download')).toBeVisible();
});

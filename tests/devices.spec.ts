/*
 * Builds robots in the side panel of a running page and compares what the panel shows with the
 * project file that is saved. Controls are found by role and exact name inside the panel, so a
 * changed label breaks these steps. The long journey goes by keyboard through keys, fill and pick,
 * while later tests use the mouse where leaving a field or a double click matters. Within a test
 * each step builds on the one before: a port taken by the first device is refused to the next, and
 * a renamed motor must be followed by the controller and the blocks.
 */
import AxeBuilder from '@axe-core/playwright';
import type { Page } from '@playwright/test';
import { tabTo } from './roads/keyboard';
import { dialog, openFile, programBlock, saved } from './roads/people';
import { expect, test, visitWith } from './visit';

const panel = (page: Page) => page.getByRole('complementary', { name: 'Side panel' });
/**
 * With a string the whole name must fit, so "Port 1" does not find a "Port 10". For a regular
 * expression Playwright ignores exact, and the pattern alone decides.
 */
const control = (page: Page, role: Parameters<Page['getByRole']>[0], name: string | RegExp) =>
  panel(page).getByRole(role, { name, exact: true });

async function keys(page: Page, ...buttons: (string | RegExp)[]): Promise<void> {
  for (const name of buttons) {
    // The locator is made inside the loop and looked up when it is used, so a button may appear as
    // late as the press before it.
    await tabTo(control(page, 'button', name));
    await page.keyboard.press('Enter');
  }
}

async function fill(page: Page, field: string, text: string): Promise<void> {
  await tabTo(control(page, 'textbox', field));
  // Everything is selected first, so that the typed text replaces the old value. Without it "Claw"
  // would be added to what a refused name has left in the field.
  await page.keyboard.press('ControlOrMeta+a');
  await page.keyboard.type(text);
  await page.keyboard.press('Enter');
}

/** A closed list takes the row that begins with what is typed. */
async function pick(page: Page, list: string, beginning: string): Promise<void> {
  await tabTo(control(page, 'combobox', list));
  await page.keyboard.type(beginning);
}

const openDevices = (page: Page) => page.getByRole('button', { name: 'Devices', exact: true }).press('Enter');

/**
 * The names in drivetrain are pressed in this order, and ports is what the file must hold
 * afterwards. Port 1, Port 6 and a sensor on Port 3 give 1, 6, 3, while the built-in sensor has no
 * port to choose and is saved as 0.
 */
const robots = [
  {
    line: 'kelda',
    drivetrain: [/^Drivetrain, 2/, 'Port 1', 'Port 6', 'Inertial sensor', 'Port 3'],
    ports: [1, 6, 3],
    buttons: 'Buttons L1 / L2',
  },
  {
    line: 'mibo',
    drivetrain: ['Drivetrain', 'Port 1', 'Port 6', 'Built-in sensor'],
    ports: [1, 6, 0],
    buttons: 'Buttons L up / L down',
  },
] as const;

for (const { line, drivetrain, ports, buttons } of robots) {
  test(`${line}: a claw robot is built by keyboard, saved, opened again, renamed and taken apart`, async ({
    page,
    visit,
  }) => {
    // Triples the time limit, as this one journey saves twice and loads the page again.
    test.slow();
    await visit({ line });
    await openDevices(page);
    await keys(page, 'Add a device', ...drivetrain);
    await fill(page, 'Track width', '254');
    await pick(page, 'Unit of Track width', 'i');
    await keys(page, 'Done', 'Add a device', 'Motor');
    // The drivetrain has taken Port 1, so a motor cannot have it. Done waits until a port is
    // chosen.
    await expect(control(page, 'button', 'Port 1')).toBeDisabled();
    await expect(control(page, 'button', 'Done')).toBeDisabled();
    await keys(page, 'Port 4');
    // Both names are refused for different reasons, a reserved word and a letter outside A to Z.
    // The complaint must change with the name, as the form stays open between the two.
    for (const [name, complaint] of [
      ['Brain', 'needs this word'],
      ['Größe', 'only A to Z'],
    ] as const) {
      await fill(page, 'Device name', name);
      await expect(panel(page).getByRole('alert')).toContainText(complaint);
    }
    await fill(page, 'Device name', 'Claw');
    await fill(page, 'Forward is called', 'open');
    await keys(page, 'Done', 'Add a device', 'Controller');
    // Each click on the sticks goes on to the next choice, however quick it is.
    await page
      .locator('.button_drive .part')
      .first()
      .dblclick({ delay: 30, position: { x: 5, y: 20 } });
    await expect(control(page, 'combobox', 'Joysticks')).toHaveValue('arcader');
    await pick(page, 'Joysticks', 'Tank');
    await pick(page, buttons, 'Claw');
    // The scan runs while the controller's form is open, and looks at the side panel alone.
    expect((await new AxeBuilder({ page }).include('#right_panel').analyze()).violations).toEqual([]);
    await keys(page, 'Done');

    const project = await saved(page);
    // Keys that are not listed may differ, but the list must have exactly these three devices in
    // the order of adding. The width was typed as 254 before the unit was changed to inches: 254 /
    // 25.4 = 10, so a change of unit converts the number.
    expect(project.rerozIonfig).toMatchObject([
      { port: ports, setting: { width: '10', unit: 'in' } },
      { name: 'Claw', port: [4], setting: { fwd: 'open' } },
      { deviceClass: 'controller', setting: { drive: 'tank', left: 'Claw' } },
    ]);

    // The next lesson, with a block for the claw.
    await page.reload();
    // The field keeps fwd whatever the motor calls it. The word on the block comes from the
    // device, which is why the same block reads "open" first and "release" after the change.
    const spin = `<block type="${line}_motion_spin"><field name="MOTOR">Claw</field><field name="DIRECTION">fwd</field></block>`;
    project.workspace = `<xml><block type="${line}_events_when_started" x="70" y="110"><next>${spin}</next></block></xml>`;
    await openFile(page, `Claw.${line}blocks`, JSON.stringify(project));
    await expect(programBlock(page, /Claw.*open/)).toBeVisible();
    await openDevices(page);
    await keys(page, 'Claw, Motor, Port 4');
    await fill(page, 'Device name', 'Grabber');
    await fill(page, 'Forward is called', 'release');
    await keys(page, 'Done');
    await expect(programBlock(page, /Grabber.*release/)).toBeVisible();
    // Who works by keyboard goes on from the row of the device just edited, under its new name.
    await expect(control(page, 'button', 'Grabber, Motor, Port 4')).toBeFocused();
    // Index 2 is the controller, which refers to the motor by name. Renaming has to reach this
    // reference too, or the buttons would point to a device that is gone.
    expect((await saved(page)).rerozIonfig[2].setting.left).toBe('Grabber');

    await control(page, 'button', /^Grabber/).press('Enter');
    await keys(page, 'Delete', 'Delete');
    await expect(control(page, 'button', /^Grabber/)).toHaveCount(0);
    // The block outlives its device: it stays in the program, marked as switched off.
    await expect(programBlock(page, /Grabber.*switched off/)).toBeVisible();
  });
}

test('mibo: the switch to the first generation says what will change, and is remembered', async ({
  page,
  visit,
}) => {
  await visit({ line: 'mibo' });
  await openDevices(page);
  const click = async (...names: string[]) => {
    for (const name of names) await control(page, 'button', name).click();
  };
  // The sensor gets the name Inertial2 from its kind and its port. It is there so that the switch
  // has something to delete.
  await click('Add a device', 'Inertial sensor', 'Port 2', 'Done', '1st Gen');
  await expect(dialog(page)).toContainText('Inertial2 will be deleted.');
  await dialog(page).getByRole('button', { name: 'Cancel' }).click();
  await expect(control(page, 'button', '2nd Gen')).toHaveAttribute('aria-pressed', 'true');
  await click('1st Gen');
  // Two dialogs follow each other, and each wants its own Continue. Waiting for the second one's
  // text keeps the next press from landing on the first.
  await dialog(page).getByRole('button', { name: 'Continue' }).click();
  await expect(dialog(page)).toContainText('Devices that this brain cannot use are deleted.');
  await dialog(page).getByRole('button', { name: 'Continue' }).click();
  await expect(control(page, 'button', /^Inertial2/)).toHaveCount(0);

  // Another day, in a browser that has kept the generation but no project.
  const nextDay = await page.context().browser()!.newPage();
  // A page made by the browser itself gets a context of its own with empty storage. Just the
  // generation is carried over, so the pressed button cannot come from a saved project.
  await visitWith(nextDay, {
    line: 'mibo',
    remembered: { MiboTargetGeneration: await page.evaluate(() => localStorage.MiboTargetGeneration) },
  });
  await openDevices(nextDay);
  await expect(control(nextDay, 'button', '1st Gen')).toHaveAttribute('aria-pressed', 'true');
  await nextDay.close();
});

test('Done takes what stands in the fields, and another panel leaves it there', async ({ page, visit }) => {
  await visit({ line: 'kelda' });
  await openDevices(page);
  await keys(page, 'Add a device', /^Drivetrain, 2/, 'Port 1', 'Port 6', 'Settings');
  // Unlike fill, this does not press Enter. The text is still merely standing in the field when
  // Done or another panel is clicked.
  const type = async (field: string, text: string) => {
    await control(page, 'textbox', field).click();
    await page.keyboard.press('ControlOrMeta+a');
    await page.keyboard.type(text);
  };
  await type('Track width', '350');
  await control(page, 'button', 'Done').click();
  await keys(page, 'Add a device', 'Motor', 'Port 4');
  await type('Forward is called', 'open');
  await type('Device name', 'my claw');
  // Done follows the letters while they are typed, before anything has confirmed them.
  await expect(control(page, 'button', 'Done')).toBeDisabled();
  await type('Device name', 'Claw');
  await page.getByRole('button', { name: 'Help', exact: true }).click();
  await page.getByRole('button', { name: 'Devices', exact: true }).click();
  await control(page, 'button', 'Done').click();
  expect((await saved(page)).rerozIonfig).toMatchObject([
    { setting: { width: '350' } },
    { name: 'Claw', setting: { fwd: 'open' } },
  ]);
});

test('in a small window all ports of a row can be seen', async ({ page, visit }) => {
  await page.setViewportSize({ width: 800, height: 600 });
  await visit({ line: 'kelda' });
  for (const name of ['Devices', 'Add a device', 'Motor'])
    await page.getByRole('button', { name, exact: true }).click();
  // A ratio of 1 asks for the whole button. By default a visible sliver would be enough.
  await expect(control(page, 'button', 'Port 7')).toBeInViewport({ ratio: 1 });
});

test('the hint leads to the blocks of the first device', async ({ page, visit }) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  await visit({ line: 'kelda' });
  await openDevices(page);
  await keys(page, 'Add a device', /^Drivetrain, 2/, 'Port 1', 'Port 6', 'Done');
  await expect(page.getByText('Press “Drivetrain” to see its blocks.')).toBeVisible();
});

test('a device that is half set up, here by double clicks, is not left out of the file unasked', async ({
  page,
  visit,
}) => {
  await visit({ line: 'kelda' });
  await openDevices(page);
  // The second click of each pair may meet whatever the first has brought up under the pointer.
  // Even so the form for the motor must be there afterwards, with its ports still to choose.
  for (const name of ['Add a device', 'Motor']) await control(page, 'button', name).dblclick({ delay: 30 });
  const answer = async (name: string) => {
    await page.keyboard.press('ControlOrMeta+Shift+s');
    await expect(dialog(page)).toContainText('still setting up a device');
    await dialog(page).getByRole('button', { name }).click();
  };
  // Cancel leads back to the unfinished form, so the same question can be asked again. Remove
  // gives up the device, and the panel returns to where one is added.
  await answer('Cancel');
  await expect(control(page, 'button', 'Port 1')).toBeVisible();
  await answer('Remove');
  await expect(page.locator('.rc_add')).toBeVisible();
});

test('a wide palette covers none of the side buttons, and can be put away', async ({ page, visit }) => {
  await page.setViewportSize({ width: 1024, height: 768 });
  // Arabic is written from right to left, so the layout is tried the other way round.
  await visit({ line: 'mibo', remembered: { uiLanguage: 'ar' } });
  const palette = page.locator('.blocklyToolboxFlyout');
  await expect(palette).toBeVisible();
  // A trial click does all checks of a real one, also that nothing else would catch the pointer at
  // that spot, but does not press. A palette lying over a button makes it fail.
  for (const each of await page.locator('.side_panel_buttons button').all())
    await each.click({ trial: true });
  await page.locator('.toolboxcollapse').click();
  await expect(palette).toBeHidden();
  await page.locator('.toolboxcollapse').click();
  await expect(palette).toBeVisible();
});

/*
 * Drives the wizard's flow without drawing anything: the tests call what the buttons would call,
 * then compare the manager's devices, names and constructors. Each test gets a new flow, but the
 * manager and RCSettings are shared, so the hooks empty the robot before a test and reset settings
 * after it. Edits stay in the flow's buffer until sendCurrBufferToManager stores them, and several
 * tests depend on that gap. A few call helpers for names, lengths or the marker directly.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { addDevice, emptyRobot, lineTypes } from '../../../tests/robots/configured';
import type { Settings } from '../Manager/DeviceTypes';
import { canAdd } from '../Manager/ports';
import { RerozIonfigManager as manager } from '../Manager/RerozIonfigManager';
import { RCSettings } from '../settings';
import { convertLength, markerPlace } from './cards/measures';
import { onSelectedGenerationChange, shownGeneration } from './generationSwitch';
import { deviceInWords } from './PortInfo';
import type { PortStep } from './steps';
import { checkText, TextErrorType, TextValidationType } from './textRules';
import { WizardFlow } from './WizardFlow';

let flow: WizardFlow;
let hide: () => void;

beforeEach(async () => {
  await emptyRobot('Kelda');
  flow = new WizardFlow();
  hide = flow.follow();
});

afterEach(() => {
  // The "closing the panel" case has called this twice by now, so calling it again must do no
  // harm.
  hide();
  // RCSettings outlives a test; a host object or mode left in it would reach the next one.
  Object.assign(RCSettings, {
    configData: null,
    i18n: null,
    MiboCompatibilityManager: null,
    TARGET_MODE: 'Blocks',
  });
});

const typeOf = (label: string) => lineTypes().find((type) => type.label === label)!;
const names = () => manager.currentConfiguration.map(({ name }) => name);

/**
 * The step is read again for each port, because a pick may move the flow on to another step.
 */
function pick(...ports: number[]) {
  for (const port of ports) flow.pickPort(flow.step as PortStep, port);
}

/**
 * Leaves the flow open with the device still in the buffer; a test that wants it stored has to
 * send it.
 */
function begin(label: string, ...ports: number[]) {
  flow.startConfig();
  flow.onDeviceSelect(typeOf(label));
  flow.toNextConfig();
  pick(...ports);
}

test.each([
  ['Cancel', () => flow.onEndConfig()],
  ['closing the panel', () => hide()],
])('%s leaves everything as it was', (_, leave) => {
  const motor = addDevice('Motor', [1]);
  // Taken as text, since the edits might change the very objects being compared, and these would
  // then equal themselves.
  const before = JSON.stringify(manager.getStoredDevices());
  flow.startConfig(motor);
  flow.onNameChange('Claw');
  pick(2);
  flow.onSettingsChange({ reversed: true });
  leave();
  begin('Distance', 5);
  leave();
  expect(JSON.stringify(manager.getStoredDevices())).toBe(before);
  expect(flow.getCurrConfig()).toBe('');
});

test('a motor keeps all its buttons under its new name, on both controllers', () => {
  const motor = addDevice('Motor', [1]);
  // One controller names the motor under two keys and the other under a third, so a rename that
  // stops at the first match fails.
  const buttons = (name: string): Settings[] => [{ left: name, xB: name }, { right: name }];
  const controllers = buttons('Motor1').map((setting) => addDevice('Controller', [], { setting }));
  flow.startConfig(motor);
  flow.onNameChange('Claw');
  flow.sendCurrBufferToManager();
  expect(controllers.map(({ setting }) => setting)).toMatchObject(buttons('Claw'));
});

test('another project ends the flow', () => {
  begin('Motor', 1);
  // Replaces the devices while the flow is open; the Done that follows must not put the motor into
  // the new project.
  manager.loadDevices([]);
  flow.sendCurrBufferToManager();
  expect(names()).toEqual([]);
});

test('Done waits for every port, and occupied ones cannot be picked', () => {
  addDevice('Motor', [1]);
  // Port 1 belongs to the motor and the second 3 to the drivetrain itself, so both picks are
  // refused and 2, 3, 4 and 5 remain for the motors.
  begin('Drivetrain4', 1, 2, 3, 3, 4, 5);
  flow.onGyroSelect('inertial');
  pick(4);
  // The gyro has no port yet, as 4 was refused too. Done stores nothing and leaves the flow open,
  // so the pick of 6 can still complete it.
  flow.sendCurrBufferToManager();
  expect(names()).toEqual(['Motor1']);
  pick(6);
  flow.sendCurrBufferToManager();
  expect(manager.currentConfiguration[1]?.port).toEqual([2, 3, 4, 5, 6]);
});

test('devices that are kept aside keep their ports', () => {
  // The line does not know this type, yet its ports stay occupied. The 3-wire port is counted
  // under its source and so is absent from the list of smart ports.
  manager.loadDevices([
    { deviceType: 'Future', name: 'Smart', port: [7] },
    { deviceType: 'Future', name: 'Wired', port: [2], triportSourcePort: 22 },
  ]);
  expect([manager.getOccupiedPorts(), manager.getOccupiedPortsADIPorts(22)]).toEqual([['7'], ['2']]);
});

test('a device with two plugs takes a free pair, and loses it with its source', () => {
  addDevice('Expander', [4]);
  addDevice('Bumper', [1]);
  // The bumper on port 1 blocks the pair 1 and 2, so the pick of 2 is refused; 4 then brings its
  // partner 3 along.
  begin('Encoder', 2, 4);
  expect(flow.getCurrConfigBuffer().port).toEqual([3, 4]);
  flow.onThreeWireSourceSelection(0, 'Expander4');
  expect(flow.getCurrConfigBuffer().port).toEqual([0, 0]);
  pick(2);
  // Choosing the source that is already set must not clear the ports again: the pair 1 and 2
  // stays, and its first port gives the "A" in the name.
  flow.onThreeWireSourceSelection(0, 'Expander4');
  flow.sendCurrBufferToManager();
  expect(names().at(-1)).toBe('Encoder4A');
});

test('a move to another source and port is one rename, which passes no other device on its way', () => {
  addDevice('Expander', [4]);
  addDevice('Bumper', [1], { source: 4 });
  flow.startConfig(addDevice('Bumper', [1]));
  const updateDeviceNames = vi.fn();
  RCSettings.configData = { updateDeviceNames };
  // At this moment the device would be called Bumper4A, the name of the other bumper. Reporting
  // only the final name keeps the two from being mixed up.
  flow.onThreeWireSourceSelection(0, 'Expander4');
  pick(2);
  flow.sendCurrBufferToManager();
  expect(updateDeviceNames.mock.calls).toEqual([['BumperA', 'Bumper4B', 'bumper']]);
});

test('an expander takes its devices along, to another port and away; a drivetrain only loses its gyro', () => {
  const expander = addDevice('Expander', [4]);
  addDevice('Bumper', [1], { source: 4 });
  // The last 2 is the gyro's 3-wire port on the expander, shown as B below, so it does not clash
  // with the motor on smart port 2.
  const drivetrain = addDevice('Drivetrain2', [1, 2, 2], { source: 4, setting: { gyroType: 'threewire' } });
  flow.startConfig(expander);
  pick(9);
  flow.sendCurrBufferToManager();
  expect(names()).toEqual(['Expander9', 'Bumper9A', 'Drivetrain']);
  expect(drivetrain.cppConstructor).toContain('gyro(Expander9.B)');
  // Deleting the expander removes the bumper, which cannot exist without its source, while the
  // drivetrain stays and gives up only its gyro.
  flow.startConfig(expander);
  flow.onDelete();
  expect(names()).toEqual(['Drivetrain']);
  expect(drivetrain.cppConstructor).not.toContain('gyro');
});

test('settings are the known keys, as texts; the older word for a gyro goes, the gyro stays', () => {
  const drivetrain = addDevice('Drivetrain2', [1, 2, 3], { setting: { hasGyro: 'true', width: '300' } });
  flow.startConfig(drivetrain);
  // The number and the boolean are stored as texts, the empty ratio falls back to the default 1:1,
  // and the unknown key is dropped.
  flow.onSettingsChange({ wheelbase: 12, reversed: true, gearRatio: '', unknown: 'x' });
  flow.sendCurrBufferToManager();
  expect(drivetrain.setting).toMatchObject({
    gyroType: 'threewire',
    width: '300',
    wheelbase: '12',
    reversed: 'true',
    gearRatio: '1:1',
  });
  // Comparing all keys shows what toMatchObject lets pass: neither "hasGyro" nor "unknown" may be
  // left over.
  expect(Object.keys(drivetrain.setting)).toEqual(Object.keys(drivetrain.deviceType.defaultSettings ?? {}));
});

// Each row gives the line, the drivetrain, a gyro that needs no port, and the step that Back has
// to reach from the settings.
test.each([
  ['Kelda', 'Drivetrain2', 'none', 'port_select3_a'],
  ['Mibo', 'Drivetrain', 'integrated', 'port_select3_a'],
  ['Torra', 'Drivetrain2', 'none', 'port_select3_b'],
] as const)(
  '%s: a gyro without a port leads on to the settings, and Back from there',
  async (line, type, gyro, back) => {
    await emptyRobot(line);
    begin(type, 1, 2);
    flow.onGyroSelect(gyro);
    expect([flow.getCurrConfig(), flow.obstacle]).toEqual(['settings', null]);
    flow.goBack();
    expect(flow.getCurrConfig()).toBe(back);
  },
);

test('a gyro that is switched off gives its port back; switched on again, it waits for one', async () => {
  await emptyRobot('Mibo', { generation: 'First' });
  const drivetrain = addDevice('Drivetrain', [1, 2, 3], { setting: { hasGyro: 'true' } });
  flow.startConfig(drivetrain);
  flow.toNamedConfig('port_select3_b');
  // Read before the switch is used, because switching off moves the flow to the settings, which is
  // no port step.
  const { switchKey } = flow.step as PortStep;
  flow.onDeviceToggle(switchKey, false);
  expect([flow.getCurrConfig(), flow.obstacle]).toEqual(['settings', null]);
  expect(flow.getPending()?.cppConstructor).not.toContain('gyro');
  flow.goBack();
  // The former port 3 does not come back with the gyro; a port has to be picked again before Done
  // works.
  flow.onDeviceToggle(switchKey, true);
  expect([flow.getCurrConfig(), flow.obstacle]).toEqual(['port_select3_b', 'Ports missing']);
  pick(4);
  flow.sendCurrBufferToManager();
  expect(drivetrain.cppConstructor).toContain('gyro(PORT4)');
});

test("Torra's one controller has no number", async () => {
  await emptyRobot('Torra');
  begin('Controller');
  flow.sendCurrBufferToManager();
  expect(names()).toEqual(['Controller']);
});

test('a step is found by its key, or by a part of it', () => {
  begin('Drivetrain2');
  // No step has exactly this key, so the flow stays where it is; with the second argument a part
  // of the key is enough.
  flow.toNamedConfig('port_select3');
  expect(flow.getCurrConfig()).toBe('port_select1');
  flow.toNamedConfig('port_select3', true);
  expect(flow.getCurrConfig()).toBe('port_select3_a');
  flow.toNextConfig(2);
  expect(flow.getCurrConfig()).toBe('port_select3_a');
});

test('no two devices share a name, in any letter case or language', () => {
  // This motor sits on port 1 but bears the name that a motor on port 2 would get, which is what
  // makes the last check here fail with "Name Taken".
  addDevice('Motor', [1], { name: 'motor2' });
  addDevice('Motor', [3]);
  const check = (name: string) => checkText(name, { validateFor: TextValidationType.name });
  expect(['MOTOR2', 'motor_3', 'DrivetrainLeft', 'Claw'].map(check)).toEqual([
    TextErrorType.duplicateName,
    TextErrorType.duplicateName,
    TextErrorType.reservedWord,
    TextErrorType.none,
  ]);
  begin('Motor', 2);
  expect(flow.obstacle).toBe('Name Taken');
});

test('two controllers and one drivetrain at most; a new controller takes the free number', () => {
  const addController = () => {
    begin('Controller');
    flow.sendCurrBufferToManager();
  };
  addController();
  addController();
  addDevice('Drivetrain2', [1, 2, 0]);
  expect(['Controller', 'Drivetrain4', 'Motor'].map((type) => canAdd(typeOf(type)))).toEqual([
    false,
    false,
    true,
  ]);
  // Removes the first controller, so number 1 is free again. The new one takes it although it
  // stands last in the list, hence the order expected below.
  manager.deleteSpecificDevices(manager.currentConfiguration.slice(0, 1));
  addController();
  expect(manager.getConstructorList('python').filter((text) => text.startsWith('controller'))).toEqual([
    'controller_2 = Controller(PARTNER)\n',
    'controller_1 = Controller(PRIMARY)\n',
  ]);
});

test('a preset comes with its ports and stands alone', async () => {
  await emptyRobot('Pello');
  begin('Zipster');
  flow.sendCurrBufferToManager();
  expect([manager.currentConfiguration[0]?.port, flow.getState().canCreateMoreDevice]).toEqual([
    [4, 1],
    false,
  ]);
  // A single part shuts out the presets and a second part of its own type, but other parts can
  // still join it.
  manager.loadDevices([]);
  addDevice('Eye', []);
  expect(['Trundle', 'Eye', 'Drivetrain'].map((type) => canAdd(typeOf(type)))).toEqual([false, false, true]);
});

test('the first generation is refused for an AI vision sensor and for Python', async () => {
  await emptyRobot('Mibo');
  const alert = vi.fn();
  RCSettings.userPrompts = { alert };
  addDevice('AIVision', [1]);
  await onSelectedGenerationChange('First');
  expect(alert).toHaveBeenCalledWith('MiboGen1AIVisionSupport');
  // Starts afresh without the vision sensor, so that Python alone can be the reason for the
  // refusal.
  await emptyRobot('Mibo', { lang: 'python' });
  RCSettings.TARGET_MODE = 'Text';
  await onSelectedGenerationChange('First');
  expect(RCSettings.TARGET_GENERATION).toBe('Second');
  RCSettings.TARGET_LANGUAGE = 'cpp';
  await onSelectedGenerationChange('First');
  expect(shownGeneration()).toBe('First');
});

test.each([
  ['10', 'mm', '254'],
  ['254', 'in', '10'],
  ['12.5', 'mm', '318'],
  ['318', 'in', '12.52'],
  ['0.01', 'mm', '0'],
])('a length of %s becomes, in %s, %s', (length, unit, converted) => {
  expect(convertLength(length, unit)).toBe(converted);
});

test('the GPS marker stays on the picture, and goes up for a positive y', () => {
  // An x of 260 lands where 130 does, so the marker is held at an edge. The y of 65 is the x of 65
  // with its sign turned, as the picture counts downwards.
  expect(markerPlace(260, 65, 90)).toEqual({
    ...markerPlace(130, 0, 0),
    y: -markerPlace(65, 0, 0).x,
    angle: 90,
    showsGuides: false,
  });
});

test('Done waits while a field is wrong, and no longer', () => {
  begin('Distance', 5);
  flow.noteField('name', 'No Spaces');
  flow.noteField('width', 'No Zeros');
  // Clears only this field's message; the other field's still blocks, so messages are kept per
  // field.
  flow.noteField('name', null);
  expect(flow.obstacle).toBe('No Zeros');
  flow.noteField('width', null);
  expect(flow.obstacle).toBeNull();
});

test('paper says what a device is, and its own name where it has one', () => {
  const words: Record<string, string> = { 'device.Drivetrain2': 'Fahrwerk', 'device.Motor': 'Antrieb' };
  // Gives back an unknown key unchanged and ignores the values to fill in, which is why {{port}}
  // stays in the expected texts.
  const t = (key: string) => words[key] ?? key;
  RCSettings.i18n = { t, on: () => {}, off: () => {} };
  addDevice('Drivetrain', [1, 6]);
  addDevice('Motor', [3], { name: 'claw' });
  // The drivetrain's title and type are the same word and appear once; the motor has a name of its
  // own, so both are told.
  expect(manager.currentConfiguration.map(deviceInWords)).toEqual([
    'Fahrwerk, Port {{port}}, Port {{port}}',
    'claw, Antrieb, Port {{port}}',
  ]);
});

/*
 * Follows camera settings from the editing session down to the sensor. `setUp` plugs a simulated
 * camera into the serial device and wraps it in the port class; the session then works on that
 * port, and the checks read what the camera holds. Where only the session's decisions matter, a
 * plain object serves as the port.
 */
import { expect, test, vi } from 'vitest';
import { AIVisionSession } from '../../packages/robot-config/AIVisionUtility/AIVisionSession';
import { validateInput } from '../../packages/robot-config/AIVisionUtility/editing';
import { RCSettings } from '../../packages/robot-config/settings';
import { outcome, pass } from '../../tests/clock';
import { plugCameraIn } from '../../tests/controllers/camera';
import { OrvaneSerialDeviceAIVision } from '../HardwareInterface/DownloadPlatform/OrvaneSerialDevices/OrvaneSerialDeviceAIVision';
import { plugInto } from '../HardwareInterface/DownloadPlatform/OrvaneSerialDevices/testDevice';
import { AIVisionSerialOrvane } from './AIVisionSerialOrvane';

function setUp() {
  const desk = plugInto(OrvaneSerialDeviceAIVision, { releases: [] });
  return { ...plugCameraIn(desk), port: new AIVisionSerialOrvane(desk.device) };
}

test("another line's sensor is reported and closed before anything is sent to it", async () => {
  const { port, device } = setUp();
  const wrong = vi.fn();
  // Set before the port opens, because the sensor is judged by its answer to the version request.
  device.productFlags = 0x83;
  port.on('connectedToWrongAIVision', wrong);
  await outcome(port.openConnection());
  // One report, a closed port, and a log with nothing but the version request: no setting reached
  // the wrong sensor.
  expect([wrong.mock.calls.length, port.isConnected, device.log]).toEqual([1, false, ['SYSTEM_VERSION']]);
});

test('the camera gets the settings on connecting, follows edits, and goes back after Cancel', async () => {
  const { port, camera } = setUp();
  const color = (id: number) => ({
    id,
    name: `C${id}`,
    red: id,
    green: 9,
    blue: 200,
    hueRange: 10.5,
    saturationRange: 0.25,
  });
  // The code is made of colours 2 and 1. The -1 between them is an empty place, which the camera
  // does not get: it holds [2, 1].
  const record = {
    colors: [1, 2, 3].map(color),
    codes: [{ id: 1, name: 'K', color1: 2, color2: -1, color3: 1 }],
    AIObjectModel: ['kept'],
  };
  const session = new AIVisionSession(port, record, () => '');
  const video = {
    setColors: vi.fn(),
    setCodes: vi.fn(),
    setPauseCameraFrameUpdates: vi.fn(),
    updateModelMetadata: vi.fn(),
    grabColorInformation: () => null,
  };
  session.start(video);
  await outcome(port.openConnection());
  await pass(1000);
  expect([camera.colors.get(1), camera.codes.get(1)]).toEqual([
    [1, 9, 200, 10.5, 0.25],
    [2, 1],
  ]);

  // Colour 1 is part of code K and stays, whereas 3 is in no code and goes. The name C1 is taken,
  // so colour 2 remains C2.
  session.onDeleteColor(1);
  session.onDeleteColor(3);
  session.updateColorConfig(2, { name: 'C1' });
  await pass(1000);
  expect([...camera.colors.keys()]).toEqual([1, 2]);
  // The model names from the record come through the edits untouched.
  expect(session.grabCurrentConfig()).toMatchObject({
    colors: [{ name: 'C1' }, { name: 'C2' }],
    AIObjectModel: ['kept'],
    aiModelDropDownValue: 1,
  });

  // Cancel goes back to the record the session began with, and the camera follows: colour 3 is on
  // it again.
  session.cancel();
  await pass(1000);
  expect([...camera.colors.keys()]).toEqual([1, 2, 3]);
});

test('a colour may be called like a constant of the robot', () => {
  RCSettings.ReservedWords = () => ['red', 'RED'];
  const problems = ['red', 'RED', 'my red'].map((name) => validateInput(name, []));
  // The words are shared by whoever uses the settings. They are taken back before the check, so
  // that a failing one does not leave them behind.
  RCSettings.ReservedWords = null;
  // The third name shows that the other rules still hold: it is refused for its space.
  expect(problems).toEqual(['Valid', 'Valid', 'No Spaces']);
});

test('a camera whose model was cleared names none', async () => {
  const { port } = setUp();
  await outcome(port.openConnection());
  expect(await outcome(port.getModel())).toMatchObject({ name: 'model 1' });
  await outcome(port.clearModel());
  // No model at all and a model without a name both become an empty text here.
  expect(await outcome(port.getModel().then((model) => model?.name ?? ''))).toBe('');
});

test('the model that a camera runs is not written again, and another one is a change', async () => {
  const port = {
    isConnected: true,
    on() {},
    off() {},
    ...Object.fromEntries(
      ['clearCodes', 'clearColors', 'setTagDetection', 'setAIObjectDetection'].map((name) => [
        name,
        async () => {},
      ]),
    ),
    // The camera runs model 1. Choosing '1' must therefore write nothing, and choosing '2' writes
    // once and counts as a change.
    getModel: async () => ({ id: 1, name: 'Classroom' }),
    updateAIModel: vi.fn(async () => true),
  };
  const session = new AIVisionSession(port as never, {}, () => 'https://models.example/');
  // Not awaited, so the choice that follows meets a session that does not know the camera's model
  // yet.
  session.start({ setColors() {}, setCodes() {}, updateModelMetadata() {} } as never);
  // Chosen while the camera is still being asked.
  await session.handleDropdownChange('1');
  expect([port.updateAIModel.mock.calls.length, session.hasChanges]).toEqual([0, false]);
  await session.handleDropdownChange('2');
  expect([port.updateAIModel.mock.calls.length, session.hasChanges]).toEqual([1, true]);
});

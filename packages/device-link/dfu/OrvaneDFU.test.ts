import { DFUNoDeviceError, DFUNonOrvaneDeviceError } from '@pelmora/device-vocabulary';
import { expect, test } from 'vitest';
import { outcome, pass } from '../../../tests/clock';
import { setUpDesk } from '../../../tests/controllers/connected';
import { firmwareImage } from '../../../tests/controllers/contentServer';
import { DfuLoader, type DfuOptions } from '../../../tests/controllers/dfu';
import { DFUState, DFUTargetDevice, OrvaneDFU, OrvaneDFUDevice, USB_PRODUCT } from '..';

const image = firmwareImage([2, 0, 0, 0], 5000);

async function open(dfu: DfuOptions = {}) {
  const desk = setUpDesk({ type: 'Torra', handheld: { isStuck: true, dfu } });
  const client = new OrvaneDFU(DFUTargetDevice.TorraController);
  await client.openConnection();
  return { ...desk, client, handheld: desk.handheld! };
}

test.each([
  [{ tolerant: true, transferSize: 512 }, 512],
  [{ tolerant: false, transferSize: 0 }, 1024],
])('a device with %j gets its image in blocks of %i, and starts it', async (options, size) => {
  const { client, handheld } = await open(options);
  expect([client.transferSize, client.device?.settings.name]).toEqual([size, 'Flash']);
  await outcome(client.updateDevice(image));
  await pass(500);
  expect(handheld.atmelFlash).toEqual(image);
});

test.each([DFUState.dfuERROR, DFUState.dfuDNLOAD_IDLE])(
  'a device left in state %i is brought back first',
  async (state) => {
    const { client, handheld } = await open();
    handheld.loader!.state = state;
    await outcome(client.updateDevice(image));
    expect(handheld.atmelFlash).toEqual(image);
  },
);

test('a device that answers "busy" for ever ends the update', async () => {
  const { client, handheld } = await open();
  handheld.loader!.isStuck = true;
  await expect(outcome(client.updateDevice(image))).rejects.toThrow('DFU download failed: state 4');
});

test('what is read back ends at its bound, with the device idle, or at a short block', async () => {
  const { client, handheld } = await open({ transferSize: 1024 });
  handheld.loader!.flash = [...image];
  const read = async (bound?: number) =>
    new Uint8Array(await (await client.device!.do_upload(1024, bound)).arrayBuffer());
  expect(await read(3000)).toEqual(image.subarray(0, 3000));
  expect(handheld.loader!.state).toBe(DFUState.dfuIDLE);
  expect(await read()).toEqual(image);
});

test("another maker's device is passed over, and another line's controller is not taken", async () => {
  const { browser } = await open();
  const owner = { erased: () => {}, start: () => {} };
  const foreign = new DfuLoader(USB_PRODUCT.TorraControllerDFU, owner, { manufacturerName: 'Somebody' });
  browser.loaders.unshift(foreign);
  const [own, another] = await OrvaneDFUDevice.findAllDfuInterfaces();
  expect(another).toBeUndefined();
  expect(() => new OrvaneDFUDevice(foreign as unknown as USBDevice, own!.settings)).toThrow(
    DFUNonOrvaneDeviceError,
  );
  const mibo = new OrvaneDFU(DFUTargetDevice.Mibo2Controller);
  expect(await mibo.connectToGrantedDevice()).toBe(false);
  await expect(mibo.updateDevice(image)).rejects.toThrow(DFUNoDeviceError);
});

test('a descriptor of length 0 ends the walk; a functional one counts only in a DFU interface', () => {
  const functional = [9, 0x21, 0x0b, 0, 0, 0, 8, 0x10, 1];
  const bytes = Uint8Array.of(...functional, 9, 4, 0, 0, 0, 0xfe, 1, 2, 0, ...functional, 0, 4, 1, 1);
  expect(OrvaneDFUDevice.parseSubDescriptors(bytes)).toMatchObject([
    { data: Uint8Array.from(functional) },
    { descriptors: [{ wTransferSize: 2048 }] },
    { bcdDFUVersion: 0x110 },
  ]);
});

import { zipSync } from 'fflate';
import { expect, test, vi } from 'vitest';
import { ContentServer, contentServerAddress } from '../../../tests/controllers/contentServer';
import { FirmwareSource, firmwareProducts, readCatalogVersion } from '..';

function serve(catalog?: string) {
  const server = new ContentServer();
  if (catalog) server.files.set('/nimbrel/public/TORRA/catalog.txt', catalog);
  vi.stubGlobal(
    'fetch',
    server.serve(() => expect.unreachable()),
  );
  return { server, source: new FirmwareSource(contentServerAddress, firmwareProducts.Torra) };
}

test.each([
  ['1.2.3.0', '1_2_3_5', true],
  ['1.2.3.4', '1_2_3_5', false],
  ['1.2.3.5', '1_2_3_0', false],
  ['1.2.3.6', '1_2_3_5', true],
  ['2.0.0.0', '1_9_9_9', true],
  ['1.1.9.0', '1_2_0_0', false],
  ['1.0.0', '9_0_0_0', true],
  ['1.1.0.0', '1_2_0_0\r\nNIMBREL_TORRA_1_1_0_0\r\n', true],
])('a device on %s against the catalog %j is current: %s', async (device, catalog, isCurrent) => {
  const { source } = serve(`NIMBREL_TORRA_${catalog}`);
  await source.getNimbrelVersions();
  expect(source.checkVersion(device.split('.').map(Number))).toBe(isCurrent);
});

test.each([[undefined], ['<html>Log in to School 12_3, room 4_5</html>']])(
  '%j is no version',
  async (page) => {
    serve(page);
    expect(await readCatalogVersion(contentServerAddress, 'nimbrel/public/TORRA/catalog.txt')).toBeNull();
  },
);

test('a package takes the place of the one before, by bare names and without empty files', async () => {
  const { source } = serve();
  const zip = (byte: number) =>
    new Blob([zipSync({ folder: { 'a.bin': Uint8Array.of(byte) }, empty: new Uint8Array() })]);
  await source.openNimbrelFile(zip(1));
  expect(await source.openNimbrelFile(zip(2))).toBe(1);
  expect(source.getFile('a.bin')?.data).toEqual(Uint8Array.of(2));
  expect(source.isLoaded()).toBe(true);
  await expect(source.openNimbrelFile(new Blob(['no zip']))).rejects.toBe(0);
  expect(source.isLoaded()).toBe(false);
});

test("the arm's downgrade asks no catalog", async () => {
  const { source, server } = serve();
  await expect(source.downgradeArmFirmware()).rejects.toBe(0);
  server.publish({ product: 'WENDAL', firmware: [1, 0, 0, 32] });
  expect(await source.downgradeArmFirmware()).toBe(6);
  expect(source.getLatest()).toMatchObject({ beta: 32 });
  expect(server.requests.join()).not.toContain('catalog');
});

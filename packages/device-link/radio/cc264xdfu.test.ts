/*
 * Runs the radio updater against a simulated bootloader, each handed the bytes the other writes,
 * and checks framing, repeats, refusals and the final checksum without hardware.
 */
import { expect, test, vi } from 'vitest';
import { outcome } from '../../../tests/clock';
import { firmwareImage } from '../../../tests/controllers/contentServer';
import { RadioBootloader, radioImageSize } from '../../../tests/controllers/radio';
import { cc264xdfu, cc2640_cmds, cc2640_errors } from '..';

const image = firmwareImage([1, 0, 0, 0], radioImageSize('CC2640'));

function setUp() {
  vi.useFakeTimers();
  const sent: number[][] = [];
  // The reply waits for a microtask, so it arrives after the write that caused it has returned,
  // and `updater` is assigned by then.
  const chip = new RadioBootloader('CC2640', (bytes) =>
    queueMicrotask(() => updater.receiveData(Uint8Array.from(bytes))),
  );
  const updater: cc264xdfu = new cc264xdfu((bytes) => {
    sent.push([...bytes]);
    chip.hear(bytes);
  });
  return { chip, updater, sent };
}

test('commands are framed as the chip wants them', async () => {
  const { updater, sent } = setUp();
  await updater.radioBootloaderSendhello();
  await updater.radioSendBootloaderEraseBlock(4096);
  // Size 7 counts itself, the checksum, the command and four address bytes, high byte first. The
  // checksum is 0x26 + 0x10 = 0x36.
  expect(sent).toEqual([
    [0x55, 0x55],
    [7, 0x36, 0x26, 0, 0, 0x10, 0],
  ]);
});

test('a damaged response is refused, and the repeated one is used', async () => {
  const { chip, updater, sent } = setUp();
  await updater.radioBootloaderSendhello();
  chip.damagedResponses = 1;
  expect(await updater.radioBootloaderGetChipId()).toBe(2);
  expect(sent.slice(-2)).toEqual([
    [0, 0x33],
    [0, 0xcc],
  ]);
});

test('neither a short image nor the sector behind the program area leads to an erase', async () => {
  const { chip, updater } = setUp();
  await expect(outcome(updater.radioUpdate(image.subarray(1)))).rejects.toBe(
    cc2640_errors.FLASH_CHECKSUM_ERROR,
  );
  // The first address past the program area: 31 sectors of 4096 bytes end at 126976.
  updater.currentAddress = image.length;
  await expect(updater.radioBootloaderEraseBlock()).rejects.toBe(cc2640_errors.FLASH_ADDRESS_ERROR);
  expect(chip.commands).not.toContain(cc2640_cmds.kBootCmdSectorErase);
});

test('flash that did not take a byte is found by the checksum', async () => {
  const { chip, updater } = setUp();
  // Passed as the progress callback, this clears byte 100 after each sector is written, so the
  // damage still stands when the checksum is asked for.
  const spoil = () => chip.flash.fill(0, 100, 101);
  await expect(outcome(updater.radioUpdate(image, spoil))).rejects.toBe(cc2640_errors.FLASH_CHECKSUM_ERROR);
});

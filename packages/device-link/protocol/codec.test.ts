import { expect, test, vi } from 'vitest';
import { replyTo, textBytes } from '../../../tests/controllers/wire';
import * as link from '..';

const { ECMDS, TYPES, convertBufferToHexString: hex } = link;
const cdc = new link.OrvaneCDC();
const extended = ({ cmd }: link.Command, data: number[]) =>
  Uint8Array.from(
    replyTo({ form: 'extended', type: TYPES.USER_CDC.cmd, command: cmd, data: new Uint8Array() }, data),
  );

test('the checksums are the standard ones', () => {
  expect([link.crc16(link.utf8('123456789')), link.crc32(link.utf8('123456789'))]).toEqual([
    0x31c3, 0xcbf43926,
  ]);
});

test.each([
  [0, '00 ', 9],
  [127, '7F ', 136],
  [128, '80 80 ', 138],
  [300, '81 2C ', 310],
])('%i bytes of data have the length field %s', (size, field, total) => {
  const frame = cdc.cdc2CommandWithData(1, 2, new Uint8Array(size));
  expect([hex(frame.subarray(6, -2 - size)), frame.length]).toEqual([field, total]);
});

test.each([
  [
    'a long name keeps its last zero',
    cdc.Kelda_Cdc2FileErase(1, 0x80, 'A'.repeat(30)),
    `01 80 ${'41 '.repeat(23)}00 `,
  ],
  ['a key of 31 bytes goes whole', cdc.Kelda_Cdc2SysKVRead('A'.repeat(31)), `${'41 '.repeat(31)}00 `],
  ['a key of 32 is cut to 30', cdc.Kelda_Cdc2SysKVRead('A'.repeat(32)), `${'41 '.repeat(30)}00 `],
  ['no input', cdc.Kelda_Cdc2UserRead(), '01 00 '],
  ['layer 0 is a layer', cdc.Kelda_Cdc2ScreenCaptureLayer(0), '00 '],
  ['four bits of competition control', cdc.Kelda_Cdc2ControllerCompControl(0x1f, 0x0102), '0F 02 01 00 00 '],
])('%s', (_, { data }, expected) => expect(hex(data.subarray(7, -2))).toBe(expected));

test('a read expects one byte more from 121 bytes on', () => {
  expect([120, 121].map((size) => cdc.Kelda_Cdc2FileDataRead(0, size).replyLength)).toEqual([131, 133]);
});

test('replies are read behind a long length field; damaged, refused and foreign ones give the defaults', () => {
  const name = extended(ECMDS.SYS_KV_LOAD, [0x76, ...textBytes('abc', 200)]);
  expect(link.decodeSysKVRead(name)).toBe('abc');
  expect(link.decodeSysKVRead(name.with(9, 1))).toBeUndefined();
  expect(link.decodeFileGetUserStatusReply(name)).toEqual({ ack: 0xff, slot: -1, requestedSlot: -1 });
  expect(link.decodeFileGetUserStatusReply(extended(ECMDS.FILE_USER_STAT, [0x76, 2]))).toEqual({
    ack: 0x76,
    slot: 2,
    requestedSlot: -1,
  });
  expect(link.decodeFileReadReply(extended(ECMDS.FILE_READ, [0xb2, 0, 0, 0]))).toEqual({
    ack: 0xb2,
    length: 0,
    addr: 0,
  });
  expect(
    link.decodeRadioStatusReply(extended(ECMDS.RADIO_STATUS, [0x76, 2, 99, 0, 0xd8, 0xff, 3, 1])),
  ).toMatchObject({ quality: 99, strength: -40 });
  expect(
    link.decodeLogReadReply(extended(ECMDS.LOG_READ, [0x76, 8, 5, 0, 0, 0, 9, 0, 1, 2, 3, 4, 0, 1, 0, 0])),
  ).toMatchObject({
    offset: 5,
    entries: [{ code: 1, type: 2, desc: 3, spare: 4, time: 256 }],
  });
});

test.each([
  [210, '-03:30'],
  [-585, '+09:45'],
  [0, '+00:00'],
])('a description written %i minutes west of Greenwich says %s', (west, zone) => {
  const date = new Date('2024-03-05T14:07:09.123Z');
  vi.spyOn(date, 'getTimezoneOffset').mockReturnValue(west);
  const ini = new link.OrvaneINI();
  ini.programDateSet(date);
  ini.addAdiPortConfig(23, 0, 'nowhere');
  expect(ini.createIni()).toContain(
    `date=2024-03-05T14:07:09.123Z\ntimezone=${zone}\n\n[config]\nport_22=adi\n`,
  );
  expect(ini.createIni()).not.toContain('nowhere');
});

test('a Mibo header comes back as it was written, and its end must lie inside the flash', () => {
  const [written, read] = [new link.BinFileHeaderMibo(), new link.BinFileHeaderMibo()];
  const image = new Uint8Array(132);
  written.createDummy(4, link.MIBO1.USER_FLASH_START);
  written.writeHeader(image);
  read.readHeader(image);
  expect({ ...read }).toEqual({ ...written, ProgramName: 'ABC' });
  expect(read.debugString()).toContain('User program end address   0x00020400\n');
  expect(read.validate()).toBe(true);
  read.__TI_CINIT_Limit = link.MIBO1.USER_FLASH_END;
  expect(read.validate()).toBe(false);
});

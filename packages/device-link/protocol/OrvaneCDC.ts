import { type Bytes, hex8, join, textField, u16, u32, utf8 } from './bytes';
import { FrameCodec, OrvaneCDCMessage } from './frames';
import { crc32 } from './OrvaneCRC';
import {
  CDC2_ACK_TYPES,
  type Command,
  ECMDS,
  ECMDS_CTRL,
  FACTORY_ENABLE_GUARD,
  FACTORY_POWER_OFF,
  FACTORY_RESET_GUARD,
  NAME_FIELD_SIZE,
  PRODUCT,
  RAW_COMMAND_PREFIX,
  TYPES,
  USER_DATA_LIMIT,
} from './values';

const nameBlock = (vid: number, options: number, name: string) =>
  join([vid, options], textField(name, NAME_FIELD_SIZE));

/** A key of up to 31 bytes goes whole; a longer one is cut to 30. */
function keyField(key: string): Uint8Array {
  const bytes = utf8(key);
  return join(bytes.length > 31 ? bytes.subarray(0, 30) : bytes, [0]);
}

/** Builds every request of the admin port. It holds no connection and sends nothing. */
export class OrvaneCDC extends FrameCodec {
  static readonly TYPES = TYPES;
  static readonly ECMDS = ECMDS;
  static readonly ECMDS_CTRL = ECMDS_CTRL;
  static readonly CDC2_ACK_TYPES = CDC2_ACK_TYPES;
  static readonly PRODUCT = PRODUCT;

  readonly hex8 = hex8;

  simple({ cmd, replyLength }: Command, data: ArrayLike<number> = []): OrvaneCDCMessage {
    return new OrvaneCDCMessage(this.cdcCommandWithData(cmd, data), replyLength);
  }
  extended(
    { cmd, replyLength }: Command,
    data: ArrayLike<number> = [],
    type = TYPES.USER_CDC,
  ): OrvaneCDCMessage {
    return new OrvaneCDCMessage(this.cdc2CommandWithData(type.cmd, cmd, data), replyLength);
  }
  raw({ cmd, replyLength }: Command): OrvaneCDCMessage {
    return new OrvaneCDCMessage(join(RAW_COMMAND_PREFIX, [cmd]), replyLength);
  }

  query1() {
    return this.simple(TYPES.QUERY1);
  }
  systemVersion() {
    return this.simple(TYPES.SYSTEM_VERSION);
  }
  brinName() {
    return this.simple(TYPES.BRAIN_NAME);
  }
  playSlot(slot: number) {
    return this.simple(TYPES.PLAY_SLOT, [slot]);
  }
  stopProgram() {
    return this.simple(TYPES.STOP_PROGRAM);
  }
  flashErase(address: number, blocks: number) {
    return this.simple(TYPES.FLASH_ERASE, [...u32(address), ...u16(blocks)]);
  }
  flashWrite(address: number, data: Uint8Array) {
    return this.simple(TYPES.FLASH_WRITE, join(u32(address), data));
  }
  userProgramSlotsGet() {
    return this.simple(TYPES.USER_SLOT_GET);
  }
  userProgramSlotsSet(slot: number, address: number) {
    return this.simple(TYPES.USER_SLOT_SET, [slot, ...u32(address)]);
  }

  Kelda_Cdc2ControllerCompControl(ctrl: number, matchtime: number) {
    return this.extended(ECMDS_CTRL.CON_COMP_CTRL, [ctrl & 0x0f, ...u32(matchtime)], TYPES.CTRL_CDC);
  }
  Mibo2_Cdc2ControllerVersions() {
    return this.extended(ECMDS_CTRL.CNTR_GET_VERSIONS, [], TYPES.CTRL_CDC);
  }

  Kelda_Cdc2FileControl(action = 0, data = 0) {
    return this.extended(ECMDS.FILE_CTRL, [action, data]);
  }

  /**
   * Function, target, volume and options; load address, size, CRC-32, time and version; the type tag in four bytes; the
   * name. For a read, `data` is the number of bytes that are wanted.
   */
  Kelda_Cdc2FileInitialize(
    fileFunction: number,
    target: number,
    vid: number,
    options: number,
    data: Uint8Array | number,
    address: number,
    name: string,
    extType = 'bin',
    version = 1,
  ) {
    const [size, crc] = typeof data === 'number' ? [data, 0] : [data.length, crc32(data)];
    const numbers = [address, size, crc, Math.floor(Date.now() / 1000), version].flatMap(u32);
    return this.extended(
      ECMDS.FILE_INIT,
      join(
        [fileFunction, target, vid, options],
        numbers,
        textField(extType, 4),
        textField(name, NAME_FIELD_SIZE),
      ),
    );
  }
  Kelda_Cdc2FileDataWrite(address: number, data: Uint8Array) {
    return this.extended(ECMDS.FILE_WRITE, join(u32(address), data));
  }
  Kelda_Cdc2FileDataRead(address: number, bytes: number) {
    const replyLength = 11 + bytes + (bytes > 120 ? 1 : 0);
    TYPES.USER_CDC.replyLength = replyLength;
    return this.extended({ cmd: ECMDS.FILE_READ.cmd, replyLength }, [...u32(address), ...u16(bytes)]);
  }
  /** Other requests may be answered between the making of a read and its turn: only its own reply has its length. */
  decodeReplyTo({ data, replyLength }: OrvaneCDCMessage, reply: Bytes): string {
    const isRead = data[4] === TYPES.USER_CDC.cmd && data[5] === ECMDS.FILE_READ.cmd;
    TYPES.USER_CDC.replyLength = isRead ? replyLength : 0;
    return this.decode(reply);
  }
  Kelda_Cdc2FileExit(action: number) {
    return this.extended(ECMDS.FILE_EXIT, [action]);
  }
  Kelda_Cdc2FileLinkFile(vid: number, options: number, name: string) {
    return this.extended(ECMDS.FILE_LINK, nameBlock(vid, options, name));
  }
  Kelda_Cdc2FileLoadAndRun(vid: number, options: number, name: string) {
    return this.extended(ECMDS.FILE_LOAD, nameBlock(vid, options, name));
  }
  Kelda_Cdc2FileMetadataGet(vid: number, options: number, name: string) {
    return this.extended(ECMDS.FILE_GET_INFO, nameBlock(vid, options, name));
  }
  Kelda_Cdc2FileErase(vid: number, options: number, name: string) {
    return this.extended(ECMDS.FILE_ERASE, nameBlock(vid, options, name));
  }
  Kelda_Cdc2FileUserStatus(vid: number, options: number, name: string) {
    return this.extended(ECMDS.FILE_USER_STAT, nameBlock(vid, options, name));
  }
  Kelda_Cdc2FileDirectory(vid: number) {
    return this.extended(ECMDS.FILE_DIR, [vid]);
  }
  Kelda_Cdc2FileDirectoryEntry(index: number) {
    return this.extended(ECMDS.FILE_DIR_ENTRY, u16(index));
  }

  Kelda_Cdc2FlagsStatus() {
    return this.extended(ECMDS.SYS_FLAGS);
  }
  Kelda_Cdc2SystemStatus() {
    return this.extended(ECMDS.SYS_STATUS);
  }
  Kelda_Cdc2ScreenCaptureLayer(layer?: number) {
    return this.extended(ECMDS.SYS_SCREEN_CAP, layer === undefined ? [] : [layer]);
  }
  Kelda_Cdc2RadioStatus(extended = false) {
    return extended ? this.extended(ECMDS.RADIO_STATUSE, [1]) : this.extended(ECMDS.RADIO_STATUS);
  }
  Kelda_Cdc2UserRead(data: Uint8Array = new Uint8Array()) {
    const sent = data.subarray(0, USER_DATA_LIMIT);
    return this.extended(ECMDS.USER_READ, join([1, sent.length], sent));
  }
  Kelda_Cdc2SysKVRead(key: string) {
    return this.extended(ECMDS.SYS_KV_LOAD, keyField(key));
  }
  Kelda_Cdc2SysKVSave(key: string, value: string) {
    return this.extended(ECMDS.SYS_KV_SAVE, join(keyField(key), utf8(value), [0]));
  }
  Kelda_Cdc2DashSelect(screen: number, port = 0) {
    return this.extended(ECMDS.SYS_DASH_SEL, [screen, port]);
  }

  Kelda_Cdc2FactoryStatus() {
    return this.extended(ECMDS.FACTORY_STATUS);
  }
  Kelda_Cdc2FactoryPing(data?: Uint8Array) {
    return this.extended(ECMDS.FACTORY_PING, data);
  }
  Kelda_Cdc2FactoryEnable() {
    return this.extended(ECMDS.FACTORY_EBL, FACTORY_ENABLE_GUARD);
  }
  Kelda_Cdc2FactoryReset(powerOff = false) {
    return this.extended(ECMDS.FACTORY_RESET, join(FACTORY_RESET_GUARD, powerOff ? FACTORY_POWER_OFF : []));
  }
  Kelda_Cdc2FactorySpecial(scmd: number, data: ArrayLike<number> = []) {
    return this.extended(ECMDS.FACTORY_SPECIAL, join([scmd], data));
  }

  OPTRIX_Cdc2Settings(packet: Uint8Array) {
    return this.extended(ECMDS.OPTRIX_SETTINGS, packet);
  }
  OPTRIX_Cdc2DetectionSettings(packet: Uint8Array) {
    return this.extended(ECMDS.OPTRIX_DETECTION_SETTINGS, packet);
  }
  OPTRIX_Cdc2DetectionGetSettings(packet: Uint8Array) {
    return this.extended(ECMDS.OPTRIX_DETECTION_GET_SETTINGS, packet);
  }
  OPTRIX_Cdc2ClearModel() {
    return this.extended(ECMDS.OPTRIX_CLEAR_MODEL);
  }
  OPTRIX_Cdc2GetModel() {
    return this.extended(ECMDS.OPTRIX_GET_MODEL);
  }
  OPTRIX_Cdc2GetObjects() {
    return this.extended(ECMDS.OPTRIX_GET_OBJECTS);
  }
  cdc2_SARVIK_RemoteTouch(x: number, y: number) {
    return this.extended(ECMDS.SARVIK_REMOTE_TOUCH, [...u16(x), ...u16(y)]);
  }
}

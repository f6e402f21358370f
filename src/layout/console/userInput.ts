/** Typed lines for the program on the robot, on the lines whose robots have a console of their own. */
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getInterface } from '../../HardwareInterface/HWInterface';
import type { HWInterfaceBase } from '../../HardwareInterface/HWInterfaceBase';
import { DeviceConnectionState } from '../../HardwareInterface/types/HWEnums';
import { getLogger } from '../../logger';
import { PlatformIsDesktop } from '../../platformInfo';
import { createStore } from '../../store';
import { RobotTextReader } from './robotText';

const log = getLogger('PrintConsole');

/** Typographic signs that phone keyboards insert, and the plain ones that programs understand. */
const conversionMap: Record<string, string> = {
  '\u2018': "'",
  '\u201b': "'",
  '\u201c': '"',
  '\u201f': '"',
  '\u2019': "'",
  '\u201d': '"',
  '\u2032': "'",
  '\u2033': '"',
  '\u2035': "'",
  '\u2036': '"',
  '\u2014': '-',
  '\u2013': '-',
};

export const replaceIOSCharacters = (text: string): string =>
  Array.from(text, (character) => conversionMap[character] ?? character).join('');

export type UserPort = Pick<HWInterfaceBase, 'getConnectionStateUserPort' | 'sendDataUserPort'>;

const reader = new RobotTextReader();
/** In a browser, the robot can be connected before the port of its console was chosen. */
export const userPortStore = createStore({ isConnected: false, isMissing: false });

/** Answers whether the line is on its way. If not, the typed text stays where it is. */
export function sendUserData(
  text: string,
  port: UserPort | undefined,
  echo: Pick<RobotTextReader, 'setLastInputText'> = reader,
): boolean {
  if (port?.getConnectionStateUserPort() !== DeviceConnectionState.Connected) {
    log.debug('unable to send data as user port is not connected');
    return false;
  }
  const plain = replaceIOSCharacters(text);
  echo.setLastInputText(plain);
  port.sendDataUserPort(`${plain}\r`).catch((error: unknown) => log.warn('the line was not sent', error));
  return true;
}

const portEvents = [
  'HWInterface.ConnectionStateChange',
  'HWInterface.ConnectionStateChangeUserPort',
  'HWInterface.BrainInfoUpdated',
] as const;

async function look(): Promise<void> {
  const port = await getInterface();
  const isConnected = port?.getConnectionStateUserPort() === DeviceConnectionState.Connected;
  userPortStore.set({ isConnected, isMissing: !PlatformIsDesktop && !!port?.needsUserPort });
}
const onTerminalData = (text: string) => reader.receive(text);

/** Prints what the robot says from now on. Answers the end. */
export function followUserPort(): () => void {
  const ends = [
    GlobalEventSystem.subscribe('HWInterface.TerminalDataUpdate', onTerminalData),
    ...portEvents.map((event) => GlobalEventSystem.subscribe(event, () => void look())),
  ];
  void look();
  return () => {
    for (const end of ends) end();
  };
}

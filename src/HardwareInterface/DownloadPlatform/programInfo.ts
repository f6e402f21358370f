/** What a controller is told about a program beside the program itself. */
import { type DownloadInfo, describeProgram, PelmoraIcons } from '@pelmora/device-link';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../../AppInfo';
import type { DownloadLanguage } from '../types/Download';

/** Files are named after their slot, so a download replaces the slot's program and no other. */
export const slotFileName = (slot: number): string => `slot_${slot + 1}`;

/** The brain's menu shows which device the program expects at which port, and what the handheld controllers do. */
export function programInfo(slot: number, name: string, language: DownloadLanguage): DownloadInfo {
  const devices = RerozIonfigManager.currentConfiguration;
  const plugs = devices.flatMap(({ name: label, port, deviceType, triportSourcePort }) =>
    port.flatMap((each) =>
      each ? [{ label, port: each, group: deviceType.isADI ? triportSourcePort : null }] : [],
    ),
  );
  const [controller1, controller2] = devices
    .filter(({ deviceType }) => deviceType.class === 'controller')
    .map(({ setting }) =>
      Object.fromEntries(Object.entries(setting).map(([key, value]) => [key, String(value)])),
    );
  return {
    name,
    slot,
    language,
    ...(appState.getAppState().mode === 'Blocks' && { icon: PelmoraIcons.PelmoraBlocks }),
    ports: plugs.filter(({ group }) => !group).map(({ port, label }) => ({ port, label })),
    triports: plugs.flatMap(({ group, port, label }) =>
      group ? [{ port: group, subport: port - 1, label }] : [],
    ),
    controller1,
    controller2,
  };
}

/** For links that carry whole files: the description, then the image. The app brings the VM that a "py" file needs. */
export function programFiles(info: DownloadInfo, image: Uint8Array) {
  const name = slotFileName(info.slot);
  return [
    { name, ext: 'ini', data: new TextEncoder().encode(describeProgram(info, name)) },
    { name, ext: info.language === 'python' ? 'py' : 'bin', data: image },
  ];
}

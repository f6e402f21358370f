/** What a controller is told about a program beside the program itself. */
import { type DownloadInfo, describeProgram, PelmoraIcons } from '@pelmora/device-link';
import { RerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../../AppInfo';
import type { DownloadLanguage } from '../types/Download';

/** Files are named after their slot, so a download replaces the slot's program and no other. */
export const slotFileName = (slot: number): string => `slot_${slot + 1}`;

/** The brain's menu shows which device the program expects at which port, and what the handheld controllers do. */
export function programInfo(slot: number, name: string, language: DownloadLanguage): DownloadInfo {
  const plugs = RerozIonfigManager.getPlugs();
  const handhelds = RerozIonfigManager.currentConfiguration
    .filter(({ deviceType }) => deviceType.class === 'controller')
    .map(({ setting }) =>
      Object.fromEntries(Object.entries(setting).map(([key, value]) => [key, String(value)])),
    );
  // A partner's may be the only one that is configured.
  const controller2 = handhelds.find(({ id }) => id === 'partner');
  return {
    name,
    slot,
    language,
    ...(appState.getAppState().mode === 'Blocks' && { icon: PelmoraIcons.PelmoraBlocks }),
    ports: plugs.filter(({ source }) => !source).map(({ name: label, port }) => ({ port, label })),
    triports: plugs.flatMap(({ name: label, port, source }) =>
      source ? [{ port: source, subport: port - 1, label }] : [],
    ),
    controller1: handhelds.find((each) => each !== controller2),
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

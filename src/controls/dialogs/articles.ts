import { isForArm } from '../../AppInfo';
import { openLink } from '../../helpers';
import { i18n } from '../../i18n';
import { PlatformIsDesktop } from '../../platformInfo';
import { settings } from '../../settings';
import { currentTargetName, targetIsKelda } from '../../targetPlatform';
import type { TextKey } from '../../textKeys';
import type { DialogLink } from './bodies';

export type Article =
  | 'field-controller'
  | 'arm-firmware-desktop'
  | 'arm-firmware-web'
  | 'kelda-firmware'
  | 'mibo-firmware'
  | 'pello-bootloader'
  | 'serial-driver'
  | `${string}-${'connecting' | 'console'}`;

/** On connecting this line's devices to a browser. */
export const connectingArticle: Article = `${currentTargetName.toLowerCase()}-connecting`;

export const consoleArticle: Article = `${currentTargetName.toLowerCase()}-console`;

export const articleAddress = (article: Article): string | undefined =>
  settings.knowledgeBase ? `${settings.knowledgeBase}/${article}` : undefined;

/** A link below a dialog's message, or none when there is nowhere to go. */
export const linkTo = (
  label: TextKey,
  address: string | undefined,
): { view: 'link'; link: DialogLink } | undefined =>
  address ? { view: 'link', link: { label: i18n.t(label), open: () => void openLink(address) } } : undefined;

export function firmwareArticle(): Article {
  if (isForArm()) {
    return PlatformIsDesktop ? 'arm-firmware-desktop' : 'arm-firmware-web';
  }
  return targetIsKelda ? 'kelda-firmware' : 'mibo-firmware';
}

/*
 * Names the help articles and turns a name into an address or into the link below a dialog's
 * message. Names that depend on the product line are built once, when the module loads. The
 * firmware article is chosen at each call, because isForArm is asked again.
 */
import { isForArm } from '../../AppInfo';
import { i18n } from '../../i18n';
import { PlatformIsDesktop } from '../../platformInfo';
import { settings } from '../../settings';
import { currentTargetName, targetIsKelda } from '../../targetPlatform';
import type { TextKey } from '../../textKeys';
import type { BodyOf } from './bodies';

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

/**
 * A target named "Mibo" gives "mibo-console".
 */
export const consoleArticle: Article = `${currentTargetName.toLowerCase()}-console`;

/** Leads nowhere while the knowledge base has no address. */
export const articleAddress = (article: Article): string => `${settings.knowledgeBase}/${article}`;

/** A link below a dialog's message. */
export const linkTo = (label: TextKey, address: string): BodyOf<'link'> => ({
  view: 'link',
  label: i18n.t(label),
  address,
});

/**
 * The label has to follow the spread, or the plain one from linkTo would replace it.
 */
export const learnMore = (address: string): BodyOf<'link'> => ({
  ...linkTo('Learn More', address),
  label: `${i18n.t('Learn More')} >`,
});

export function firmwareArticle(): Article {
  // The arm is asked about first, so its article wins whatever the target is.
  if (isForArm()) {
    return PlatformIsDesktop ? 'arm-firmware-desktop' : 'arm-firmware-web';
  }
  return targetIsKelda ? 'kelda-firmware' : 'mibo-firmware';
}

import { currentLine } from '../lines';
import { currentPlatform, Platform, PlatformIsDesktop } from '../platformInfo';

export type TutorialPlatform = 'Desktop' | 'Web' | 'iOS' | 'Android';

export interface TutorialStep {
  title: string;
  text: string;
}

/** A tutorial; all its texts are keys of the text catalogue. */
export interface TutorialRecord {
  /** What the list shows. */
  description: string;
  summary: string;
  /** The address of its picture. */
  image: string;
  steps: TutorialStep[];
  /** The hosts that it is for; every host when it is missing. */
  platform?: TutorialPlatform[];
}

const hosts: Partial<Record<Platform, TutorialPlatform>> = {
  [Platform.iOS]: 'iOS',
  [Platform.Android]: 'Android',
};
const currentHost: TutorialPlatform = PlatformIsDesktop ? 'Desktop' : (hosts[currentPlatform] ?? 'Web');

export const forHost = (tutorials: TutorialRecord[], host: TutorialPlatform): TutorialRecord[] =>
  tutorials.filter(({ platform }) => platform?.includes(host) ?? true);

/** The tutorials for this host, or null on a line that has none. */
export const getTutorials = async (): Promise<TutorialRecord[] | null> =>
  currentLine.tutorials ? forHost(await currentLine.tutorials(), currentHost) : null;

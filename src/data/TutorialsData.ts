import { currentLine } from '../lines';
import { currentPlatform, Platform, PlatformIsDesktop } from '../platformInfo';
import type { TextKey } from '../textKeys';

export type TutorialPlatform = 'Desktop' | 'Web' | 'iOS' | 'Android';

export interface TutorialStep {
  title: TextKey;
  text: TextKey;
  /** Where in the window the step happens, as a selector. It is marked; a step without it has the tutorial's picture. */
  place?: string;
}

/** The places that tutorials speak of. */
export const places = {
  /** Those of the chosen category, or else the categories. */
  blocks: '.blocklyToolbox, .blocklyToolboxFlyout',
  robot: '#robot_panel',
  download: '#toolbar_download_button',
  start: '#toolbar_play_button',
  stop: '.tool_stop',
  file: '#file_menu',
  drive: '.program_tabs > :last-child',
  playground: '#toolbar_select_playground_button',
  sensing: '#sensing',
  /** A button of the side panel, by the word on it. */
  side: (word: 'code' | 'devices' | 'teach' | 'control' | 'monitor') => `.side_${word}`,
};

/** A tutorial; all its texts are keys of the text catalogue. */
export interface TutorialRecord {
  /** What the list shows. */
  description: TextKey;
  summary: TextKey;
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

/** The tutorials for this host. */
export const getTutorials = async (): Promise<TutorialRecord[]> =>
  forHost((await currentLine.tutorials?.()) ?? [], currentHost);

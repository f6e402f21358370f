/** The playgrounds: which there are, their robots, and where their engine builds lie. */
import { type EngineAddresses, engineAddresses } from '@pelmora/playground-engine';
import { tallyrunPlaygrounds } from '../controls/simulator';

export interface SceneRow extends EngineAddresses {
  /** The robot model. */
  robot: string;
  /** Announced in the list, but not yet playable. */
  comingSoon: boolean;
  /** A placeholder that the list leaves out. */
  isDummy: boolean;
}

export type SceneSummary = { name: string } & Pick<SceneRow, 'robot' | 'comingSoon'>;

export const defaultScene = 'OpenGrid';

const robots: Record<string, string> = {
  [defaultScene]: 'lumora',
  DrawfieldPlus: 'lumoraAdv',
  BrickwindPlus: 'lumoraEnhMaze',
  KeepsmashPlus: 'lumoraEnh',
  Dustrun: 'dustrun',
  Stationfield: 'rir24',
  VirtualDibbit: 'lumoraDibbit',
  PelloMars: 'lumoraPello',
  PelloVillage: 'lumoraPello',
  ...Object.fromEntries(tallyrunPlaygrounds.map((name) => [name, name.toLowerCase()])),
};

export const worldScenesInfo: ReadonlyMap<string, SceneRow> = new Map(
  Object.entries(robots).map(([name, robot]) => [
    name,
    { robot, comingSoon: false, isDummy: false, ...engineAddresses(name) },
  ]),
);

/** Those of one robot model, or all. */
export const getScenes = (robot?: string): string[] =>
  [...worldScenesInfo].filter(([, row]) => !robot || row.robot === robot).map(([name]) => name);

export const getSceneList = (): SceneSummary[] =>
  [...worldScenesInfo]
    .filter(([, { isDummy }]) => !isDummy)
    .map(([name, { robot, comingSoon }]) => ({ name, robot, comingSoon }));

/** An unknown scene has no engine build. */
export function getSceneData(name: string): EngineAddresses {
  const { loaderUrl = '', dataUrl = '', codeUrl = '', frameworkUrl = '' } = worldScenesInfo.get(name) ?? {};
  return { loaderUrl, dataUrl, codeUrl, frameworkUrl };
}

/** An unknown scene has the plain robot. */
export const getSceneRobot = (name: string): string => worldScenesInfo.get(name)?.robot ?? 'lumora';

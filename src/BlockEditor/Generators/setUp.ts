/** What every language's generator needs to know of the program around it. */
import { type ApiLanguage, type RobotApi, topLevelNames } from '@pelmora/robot-api';
import { RerozIonfigManager, VirtualRerozIonfigManager } from '@pelmora/robot-config';
import { isVirtualRobot } from '../../AppInfo';
import { commonTypeOf } from '../Blocks/aliases';
import { upTo } from './common';
import { nameMyBlocks } from './myBlocks';
import type { Generator } from './rows';

const namesIn = (code: string): string[] => [
  ...new Set(code.replace(/"[^"\n]*"|(?:#|\/\/).*|\.\w+/g, '').match(/[A-Za-z_]\w*/g)),
];

let known = { robot: '', names: [] as string[] };

/**
 * The names with which a program declares its devices and drives them by remote control. A variable called like a device,
 * or like one of its parts, would take the device's place.
 */
function deviceNames(language: ApiLanguage): string[] {
  if (isVirtualRobot()) {
    return namesIn(VirtualRerozIonfigManager.getVirtualConstructorList().join(''));
  }
  // The code view asks after each change of the blocks, and the devices seldom change.
  const devices = RerozIonfigManager.currentConfiguration;
  const robot = [
    language,
    ...devices.map((each) => [each.getCodeName(language), Object.values(each.setting)]),
  ].join();
  if (robot !== known.robot) {
    const remote = Object.values(RerozIonfigManager.getRemoteControllerCode(language) ?? {});
    known = {
      robot,
      names: namesIn([...RerozIonfigManager.getConstructorList(language), ...remote].join('\n')),
    };
  }
  return known.names;
}

/** `ownWords` are the names that the program's header and frame use. */
export function connectGenerator(generator: Generator, ownWords: string, apis: readonly RobotApi[]): void {
  generator.commonTypeOf = commonTypeOf;
  generator.nameFirst = (workspace) => nameMyBlocks(workspace, generator);
  generator.addReservedWords(ownWords.trim().split(/\s+/));
  const { name: language } = generator.language;
  if (language === 'js') return;
  for (const api of apis) generator.addReservedWords([...api.modules, ...topLevelNames(api, language)]);
  generator.takenNames = (workspace) => [
    ...deviceNames(language),
    // The threads of the start scripts.
    ...upTo(workspace.getTopBlocks(false).length).map((index) => `ws${index + 2}`),
  ];
}

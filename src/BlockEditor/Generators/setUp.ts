/** What every language's generator needs to know of the program around it. */
import { type ApiLanguage, type RobotApi, topLevelNames } from '@pelmora/robot-api';
import { RerozIonfigManager, VirtualRerozIonfigManager } from '@pelmora/robot-config';
import { appState } from '../../AppInfo';
import { targetIsPlaygrounds } from '../../targetPlatform';
import { commonTypeOf } from '../Blocks/aliases';
import { upTo } from './common';
import type { Generator } from './rows';

/** The text with which a program declares its devices and drives them by remote control. */
function deviceText(language: ApiLanguage): string {
  if (targetIsPlaygrounds || appState.getAppState().targetMode === 'Virtual') {
    return VirtualRerozIonfigManager.getVirtualConstructorList().join('');
  }
  const remote = RerozIonfigManager.getRemoteControllerCode(language);
  return [...RerozIonfigManager.getConstructorList(language), ...Object.values(remote ?? {})].join('\n');
}

let known = { text: '', names: [] as string[] };

/** A variable called like a device, or like one of its parts, would take the device's place. */
function deviceNames(language: ApiLanguage): string[] {
  const text = deviceText(language);
  // The code view asks after each change of the blocks, and the devices seldom change.
  if (text !== known.text) {
    const words = text.replace(/"[^"\n]*"|(?:#|\/\/).*|\.\w+/g, '').match(/[A-Za-z_]\w*/g);
    known = { text, names: [...new Set(words)] };
  }
  return known.names;
}

/** `ownWords` are the names that the program's header and frame use. */
export function connectGenerator(generator: Generator, ownWords: string, apis: readonly RobotApi[]): void {
  generator.commonTypeOf = commonTypeOf;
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

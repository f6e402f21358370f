/**
 * The categories that the example list can be narrowed down to. Each is a text key and the style of its button; the first
 * of a list stands for all examples.
 */
import { type AppStateRecord, appState } from '../AppInfo';
import { currentLine, robotFor } from '../lines';
import type { RobotId } from '../lines/types';
import { OSisiOS } from '../platformInfo';
import type { TextKey } from '../textKeys';

type LanguageKey = 'blocks' | 'cpp' | 'python';
type Lists = Record<LanguageKey, readonly TextKey[]>;

/** What is a My Block among blocks is a function in a text. */
function inAnyLanguage(blocks: readonly TextKey[]): Lists {
  const text = blocks.map((category) => (category === 'myblocks' ? 'functions' : category));
  return { blocks, cpp: text, python: text };
}

const constructionRobot = inAnyLanguage([
  'all',
  'templates',
  'drivetrain',
  'motion',
  'looks',
  'events',
  'control',
  'sensing',
  'variables',
  'myblocks',
]);
const virtualRobot = inAnyLanguage([
  'all',
  'drivetrain',
  'magnet',
  'events',
  'control',
  'sensing',
  'myblocks',
]);
const sarvik = inAnyLanguage([
  'sarvik_all',
  'sarvik_motion',
  'sarvik_emoji',
  'sarvik_kicker',
  'sarvik_sound',
  'sarvik_led',
  'sarvik_macro',
  'sarvik_ai_vision',
  'sarvik_screen',
  'sarvik_controller',
  'sarvik_inertial',
  'sarvik_timer',
  'sarvik_console',
  'sarvik_logic',
  'sarvik_switch',
  'sarvik_message',
  'sarvik_robot',
]);

const lists: Record<RobotId, Lists> = {
  dibbit: inAnyLanguage(['all', 'drivetrain', 'looks', 'events', 'sensing', 'variables', 'myblocks']),
  pello: inAnyLanguage(['all', 'drivetrain', 'magnet', 'arm', 'looks', 'events', 'sensing', 'variables']),
  mibo: constructionRobot,
  torra: constructionRobot,
  wendal: inAnyLanguage(['all', 'arm', 'magnet', 'control', 'sensing', 'variables']),
  kelda: constructionRobot,
  lumora: inAnyLanguage([
    'all',
    'drivetrain',
    'magnet',
    'looks',
    'events',
    'control',
    'sensing',
    'myblocks',
    'Dustrun',
  ]),
  sarvik,
  flenn: inAnyLanguage(['all', 'flenn_motion', 'flenn_camera', 'flenn_vision', 'flenn_sensing']),
};

/** The language key of the open project: its blocks, or the language of its text. */
export const languageKey = ({ mode, lang }: AppStateRecord): LanguageKey =>
  mode === 'Blocks' ? 'blocks' : (lang ?? 'python');

export function getCategories(): TextKey[] {
  const state = appState.getAppState();
  const isVirtual = state.targetMode === 'Virtual' && !currentLine.virtualOnly;
  const list = isVirtual ? virtualRobot : lists[robotFor(state).id];
  // The iOS app cannot show blocks that hold Python text.
  return list[languageKey(state)].filter((category) => category !== 'sarvik_switch' || !OSisiOS);
}

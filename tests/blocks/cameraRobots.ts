/** What the tests of the camera robot's and the drone's programs share. */
import { readFileSync } from 'node:fs';
import type { RobotApi } from '@pelmora/robot-api';
import { openProgram } from '../judges/openProgram';
import { pythonErrors } from '../judges/python';
import { field } from '../roads/programs';
import { buildEveryBlock, paletteTypes, registeredTypes, unknownChoices } from './everyBlock';

export const number = (name: string, amount: number) =>
  `<value name="${name}"><shadow type="math_number">${field('NUM', `${amount}`)}</shadow></value>`;

/** Opens a program of one block under the start hat. */
export function openBlock(type: string, content = ''): void {
  const hat = `${type.split('_')[0]}_logic_when_started`;
  openProgram(
    `<xml><block type="${hat}"><next><block type="${type}">${content}</block></next></block></xml>`,
  );
}

/** What is wrong with the line's own blocks, each with every choice: unknown types, words that are keys, and bad Python. */
export async function faultsOfEveryBlock(
  line: string,
  toolbox: string,
  program: () => string,
  api: RobotApi,
) {
  const known = registeredTypes(line, 'mixed', 'mibo');
  const own = registeredTypes(line).filter(
    (type) => !/variable|array|broadcast|_control_|_operator_/.test(type),
  );
  const blocks = buildEveryBlock(openProgram(), own, {
    startHat: `${line}_logic_when_started`,
    print: `${line}_screen_print`,
  });
  return [
    ...paletteTypes(toolbox).filter((type) => !known.includes(type)),
    ...blocks.map(String).filter((words) => /com_|sarvik_|flenn_/.test(words)),
    ...(await pythonErrors(program(), api)),
  ];
}

export async function faultsOfExamples(platform: string, program: () => string, api: RobotApi) {
  const path = `webapp/public/static/sample_files/sampleFilesData${platform}.json`;
  const lists: Record<string, { name: string; file: { workspace?: string; textContent?: string } }[]> =
    JSON.parse(readFileSync(path, 'utf8'));
  const faults: string[] = [];
  for (const { name, file } of Object.values(lists).flat()) {
    const unknown = file.workspace ? unknownChoices(openProgram(file.workspace)) : [];
    const errors = await pythonErrors(file.textContent ?? program(), api);
    faults.push(...[...unknown, ...errors].map((error) => `${name}: ${error}`));
  }
  return faults;
}

export { field };

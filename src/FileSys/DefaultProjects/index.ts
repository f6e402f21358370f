/** The project that a new project of each mode and language starts from. Each file is fetched when it is first needed. */
import { virtualModels } from '@pelmora/robot-config';
import type { AppMode } from '../../AppInfo';
import { currentLine } from '../../lines';
import { getLogger } from '../../logger';
import type { ProjectRecord } from '../ProjectData/ProjectRecord';

const log = getLogger('DefaultProjects');

interface DefaultProject {
  getData(): Promise<ProjectRecord>;
}

/**
 * Maps each path, such as "./lumora/blocks.json", to a function that loads it. Only files exactly
 * one folder deep are found.
 */
const files = import.meta.glob<{ default: ProjectRecord }>('./*/*.json');

/**
 * A missing file is noticed when getData runs, not when the table is built.
 */
const fromFile = (name: string): DefaultProject => ({
  async getData() {
    const file = await files[`./${name}.json`]?.();
    if (!file) throw new Error(`There is no default project ${name}.`);
    // A loaded module is shared by all who import it, so each caller gets a copy to change.
    return structuredClone(file.default);
  },
});

/** The playground robots that have no text projects. */
export const blocksOnly = ['lumoraDibbit', 'lumoraPello'];

/**
 * Models share one file for each kind; fittedTo then adds the model's name and its own beginning.
 */
const forModel = (robotModel: string, kind: string): DefaultProject => ({
  async getData() {
    const [common, { fittedTo }] = await Promise.all([
      fromFile(`lumora/${kind}`).getData(),
      import('./lumora/robots'),
    ]);
    return fittedTo(robotModel, common);
  },
});

const modelEntries = (models: string[], kind: string) =>
  models.map((model) => [`${model}_${kind}`, forModel(model, kind)] as const);

/**
 * Keys start with the model where a line is virtual only, otherwise with the hardware target,
 * while the file is found by the robot's id. A target "brain" with the kind "blocks" and a
 * template "x" gives brain_blocks, brain_cpp_x and brain_python_x.
 */
export const defaultProjects: Readonly<Record<string, DefaultProject>> = Object.fromEntries(
  currentLine.virtualOnly
    ? [
        ...modelEntries(virtualModels, 'blocks'),
        ...modelEntries(
          virtualModels.filter((model) => !blocksOnly.includes(model)),
          'python',
        ),
      ]
    : Object.entries(currentLine.robots).flatMap(([target, { id, kinds, templates = [] }]) =>
        [...kinds, ...templates.flatMap((name) => [`cpp_${name}`, `python_${name}`])].map(
          (kind) => [`${target}_${kind}`, fromFile(`${id}/${kind}`)] as const,
        ),
      ),
);

/**
 * Must build keys in the same form as the table above. Text with "python" gives "brain_python" by
 * default; blocks ignore the language, and a virtual-only line ignores the hardware target.
 */
export function getProjectKey(
  mode: AppMode,
  lang: string | null,
  hardwareTarget = 'brain',
  model: string | null = null,
): string {
  return `${currentLine.virtualOnly ? model : hardwareTarget}_${mode === 'Blocks' ? 'blocks' : lang}`;
}

export async function getDefaultProjectData(
  mode: AppMode,
  lang: string | null,
  hardwareTarget = 'brain',
  model: string | null = null,
): Promise<ProjectRecord | undefined> {
  const key = getProjectKey(mode, lang, hardwareTarget, model);
  // Only the table's own entries count, not what it inherits from Object.
  const project = Object.hasOwn(defaultProjects, key) ? defaultProjects[key] : undefined;
  // An unknown key is logged and answered with undefined, but an entry whose file is missing
  // rejects.
  if (!project) log.warn('unable to find default project for', mode, lang, model, key);
  return project?.getData();
}

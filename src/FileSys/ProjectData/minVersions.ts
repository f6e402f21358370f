/** The lowest program version that can open a project; it is written into the file. */
import { currentLine } from '../../lines';
import { versionCompare } from './versions';

type Language = 'blocks' | 'cpp' | 'python';
type Target = 'Physical' | 'Virtual';

/** The first program that reads the present file layout. */
const layout = '4.60.0';
/** The first program that has the playgrounds of the 2026 season. */
const season26 = '4.67.0';

const everywhere: Record<Target, string> = { Physical: layout, Virtual: layout };

/** The table of this product line. A kind of project that needs a newer program gets its own version here. */
const base: Record<Language, Record<Target, string>> = {
  blocks: everywhere,
  cpp: everywhere,
  python: everywhere,
};

/** Projects for the workcell arm. */
const armVersions: Record<Language, string> = { blocks: layout, cpp: layout, python: layout };

/** What a simulator project needs beyond the layout; a model or playground that is not named needs nothing more. */
const baseLumora: { models: Record<string, string>; playgrounds: Record<string, string> } = {
  models: { minster26: season26, rendal26: season26 },
  playgrounds: { MINSTER26: season26, RENDAL26: season26 },
};

const higher = (a: string, b = layout) => (versionCompare(a, b) > 0 ? a : b);

export function findMinVersion(
  language: Language,
  target: Target,
  playground?: string,
  robotModel?: string | null,
): string {
  if (!currentLine.virtualOnly || !playground || !robotModel) return base[language][target];
  return higher(higher(layout, baseLumora.models[robotModel]), baseLumora.playgrounds[playground]);
}

export interface VersionedProject {
  mode?: string;
  textLanguage?: 'cpp' | 'python';
  hardwareTarget: string;
  target?: Target;
  playground?: string;
  robotModel?: string | null;
}

export function getMinVersion(project: VersionedProject): string {
  const language = project.mode === 'Text' ? (project.textLanguage ?? 'python') : 'blocks';
  if (project.hardwareTarget === 'arm') return armVersions[language];
  return findMinVersion(language, project.target ?? 'Physical', project.playground, project.robotModel);
}

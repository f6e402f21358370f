/** The lowest program version that can open a project; it is written into the file. */
import { isNewerVersion } from '../../appVersionInfo';
import { currentLine } from '../../lines';

/** The first program that reads the present file layout. */
const layout = '4.60.0';
/** The first program that has the playgrounds of the 2026 season. */
const season26 = '4.67.0';

/** What needs more than the layout: robot models and playgrounds of the simulator, and the programs that brought them. */
const newer: Record<string, string> = {
  minster26: season26,
  rendal26: season26,
  MINSTER26: season26,
  RENDAL26: season26,
};

export interface VersionedProject {
  hardwareTarget: string;
  playground?: string;
  robotModel?: string | null;
}

export function getMinVersion({ hardwareTarget, playground, robotModel }: VersionedProject): string {
  if (!currentLine.virtualOnly || hardwareTarget === 'arm' || !playground || !robotModel) return layout;
  const needed = [layout, newer[robotModel] ?? layout, newer[playground] ?? layout];
  return needed.reduce((highest, each) => (isNewerVersion(each, highest) ? each : highest));
}

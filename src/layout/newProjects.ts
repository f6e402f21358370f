/** The projects that can be begun, and the questions that lead to one of them. */
import type { AppMode, AppStateRecord } from '../AppInfo';
import { safariRunsPython, wasmSupported } from '../browserCheck';
import { MODALCONTROL } from '../controls/dialogs';
import type { ProjectChoice } from '../controls/dialogs/bodies';
import { currentLine, robotFor } from '../lines';
import { isSafari, OSisAndroid, OSisiOS, safariVersion } from '../platformInfo';
import type { TextKey } from '../textKeys';

const hardwareLabels = { brain: 'Brain', arm: 'arm' } as const;

function projectChoices(mode: AppMode): ProjectChoice[] {
  const { robots, generations } = currentLine;
  return (['brain', 'arm'] as const).flatMap((hardwareTarget) => {
    const { kinds = [], templates = [] } = robots[hardwareTarget] ?? {};
    const wanted = (mode === 'Blocks' ? (['blocks'] as const) : (['python', 'cpp'] as const)).filter((kind) =>
      kinds.includes(kind),
    );
    return [undefined, ...(mode === 'Text' ? templates : [])].flatMap((template) =>
      wanted.map((kind) => ({
        kind,
        hardwareTarget,
        template,
        generations: generations ? [...(kind === 'python' ? [] : ['1st Gen']), '2nd Gen'] : undefined,
        hardware: robots.arm ? [hardwareLabels[hardwareTarget]] : undefined,
      })),
    );
  });
}

/** Asks only where there is something to choose. */
export function chooseNewProject(mode: AppMode, begin: (choice: ProjectChoice) => void): void {
  const [first, ...others] = projectChoices(mode);
  if (first && others.length > 0) MODALCONTROL.showNewProjectChoices([first, ...others], begin);
  else if (first) begin(first);
}

/** The key of the reason why Python cannot run on this page, if so. Programs that are downloaded to the robot always can. */
export function pythonObstacle(state: AppStateRecord): TextKey | undefined {
  if (robotFor(state).runner?.(state).downloads) return undefined;
  if (isSafari && !safariRunsPython(String(safariVersion))) return 'Safari Old Version Error';
  // Locked-down tablets have WebAssembly switched off.
  if (wasmSupported() || !(OSisiOS || OSisAndroid)) return undefined;
  return currentLine.virtualOnly
    ? 'Not support Lumora Text Project on tablets'
    : 'Not support Text Project on tablets';
}

/** The projects that can be begun, and the questions that lead to one of them. */
import type { AppMode } from '../AppInfo';
import { MODALCONTROL } from '../controls/dialogs';
import type { ProjectChoice } from '../controls/dialogs/bodies';
import { currentLine } from '../lines';
import { targetIsMibo } from '../targetPlatform';

const hardwareLabels = { brain: 'Brain', arm: 'arm' } as const;

export function projectChoices(mode: AppMode): ProjectChoice[] {
  const { robots } = currentLine;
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
        generations: targetIsMibo ? [...(kind === 'python' ? [] : ['1st Gen']), '2nd Gen'] : undefined,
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

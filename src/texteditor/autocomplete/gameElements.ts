import { aiModelElements, RerozIonfigManager, readAIVisionSettings } from '@pelmora/robot-config';
import type { Scope } from './argumentValues';

const chosenModels = () =>
  RerozIonfigManager.currentConfiguration
    .filter(({ deviceType }) => deviceType.class === 'aivision')
    .map(({ setting }) => readAIVisionSettings(setting.config).aiModelDropDownValue);

/**
 * What the program's cameras can recognise. Every model counts its elements from 0, so a name from another model would
 * match the wrong thing. Only where no model is chosen, all of the library's are answered.
 */
export function gameElements({ db, context }: Scope): string[] {
  const settings = [...context.instances.values()].flatMap((instance) => instance.settings);
  if (!settings.some((setting) => setting.endsWith('ALL_AIOBJS'))) return [];
  const known = Object.entries(aiModelElements).filter(([, { pythonClass }]) =>
    db.api.classes.some(({ name }) => name.python === pythonClass),
  );
  const chosen = chosenModels();
  const used = known.filter(([id]) => chosen.includes(Number(id)));
  return (used.length > 0 ? used : known).flatMap(([, { pythonClass, elements }]) =>
    elements.map(([, python, cpp]) => (db.language === 'python' ? `${pythonClass}.${python}` : cpp)),
  );
}

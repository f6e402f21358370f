/** Loads what reads the errors of the Python programs that run inside the page. */
import { isForArm } from '../AppInfo';
import { currentLine } from '../lines';
import { targetIsKeldaOrTorra, targetIsPello } from '../targetPlatform';
import type { PythonErrorProcessor } from './PythonErrorProcessor';

type ProcessorClass = new () => PythonErrorProcessor;

const processors = {
  LumoraPythonErrorProcessor: async () =>
    (await import('./LumoraPythonErrorProcessor')).LumoraPythonErrorProcessor,
  WendalPythonErrorProcessor: async () =>
    (await import('./WendalPythonErrorProcessor')).WendalPythonErrorProcessor,
  PelloPythonErrorProcessor: async () =>
    (await import('./PelloPythonErrorProcessor')).PelloPythonErrorProcessor,
} satisfies Record<string, () => Promise<ProcessorClass>>;
type ProcessorName = keyof typeof processors;

/** Null for a name that no processor has. */
export const importProcessor = (className: string): Promise<ProcessorClass> | null =>
  Object.hasOwn(processors, className) ? processors[className as ProcessorName]() : null;

async function loadProcessor(className: ProcessorName): Promise<PythonErrorProcessor | undefined> {
  const Processor = await importProcessor(className);
  return Processor ? new Processor() : undefined;
}

/** Nothing where programs run on the robot itself. */
export async function getErrorProcessor(): Promise<PythonErrorProcessor | undefined> {
  if (currentLine.virtualOnly) return loadProcessor('LumoraPythonErrorProcessor');
  if (targetIsKeldaOrTorra && isForArm()) return loadProcessor('WendalPythonErrorProcessor');
  return targetIsPello ? loadProcessor('PelloPythonErrorProcessor') : undefined;
}

/** Loads what reads the errors of the Python programs that run inside the page. */
import { appState } from '../AppInfo';
import { robotFor } from '../lines';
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
export type ProcessorName = keyof typeof processors;

/** Null for a name that no processor has. */
export const importProcessor = (className: string): Promise<ProcessorClass> | null =>
  Object.hasOwn(processors, className) ? processors[className as ProcessorName]() : null;

/** Nothing where programs run on the robot itself. */
export async function getErrorProcessor(): Promise<PythonErrorProcessor | undefined> {
  const { errors } = robotFor(appState.getAppState());
  const Processor = errors && (await importProcessor(errors));
  return Processor ? new Processor() : undefined;
}

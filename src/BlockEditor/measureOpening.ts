import { blockEditorPort } from '../controls/blockEditor';
import './mainWorkspace';

/** How long the main workspace takes to open a program, in milliseconds, until its blocks are drawn. */
export async function measureOpening(xmlText: string): Promise<number> {
  const services = await blockEditorPort.ready();
  const start = performance.now();
  await services.loadProgram(xmlText);
  return performance.now() - start;
}

/** Makes a text project's source into a program for the playground's robot. */
import type { PythonError } from '@pelmora/python-runtime';
import { GEN_CODE_REGION_NAME } from '../FileSys/ProjectData/generatedRegion';

const region = new RegExp(`^#region ${GEN_CODE_REGION_NAME}[^]*?^#endregion ${GEN_CODE_REGION_NAME}.*`, 'm');

/**
 * The source's own declarations may be missing, or those of a real robot: they give way to the header. `ownLines` counts an
 * error's lines as the editor does.
 */
export function textProgram(header: string, source: string) {
  const added = header.split('\n').length - 1;
  const own = (line: number) => Math.max(1, line - added);
  const ownBehind = (_: string, before: string, line: string) => before + own(Number(line));
  return {
    code: header + source.replace(region, (declarations) => declarations.replace(/.+/g, '')),
    ownLines: (error: PythonError): PythonError => ({
      ...error,
      line: error.line && own(error.line),
      message: error.message.replace(/(\b(?:on|at) line )(\d+)/g, ownBehind),
      traceback: error.traceback.replace(/((?:"main\.py",|\bon|\bat) line )(\d+)/g, ownBehind),
    }),
  };
}

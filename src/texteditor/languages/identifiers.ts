/** The identifiers of the editor's languages. Files, the editor and completion each have a rule of their own. */
import type { AppStateRecord } from '../../AppInfo';
import type { LineId, TextLanguage } from '../../lines/types';

export enum FileType {
  C = 'C',
  Cpp = 'Cpp',
  Header = 'Header',
  JavaScript = 'JavaScript',
  Log = 'Log',
  Python = 'Python',
}

type TargetMode = AppStateRecord['targetMode'];
type HardwareTarget = AppStateRecord['hardwareTarget'];

const builtLine = import.meta.env.VITE_PRODUCT_LINE as LineId;

const suffix = (isDue: boolean, word: string): string => (isDue ? `_${word}` : '');

/**
 * The first match decides, and no model gives no suffix. "minster" may stand anywhere in the name,
 * whereas "dustrun" has to be the whole of it.
 */
function modelSuffix(robotModel: string | null): string {
  const key = robotModel ?? '';
  if (/halvard|rendal/.test(key)) return '_halvard';
  return suffix(key.includes('minster'), 'minster') || suffix(key === 'dustrun', 'dustrun');
}

/**
 * The two parts exclude each other, since no line is in both conditions. At most one suffix comes
 * out.
 */
const robotSuffix = (hardwareTarget: HardwareTarget, line: LineId): string =>
  suffix(['kelda', 'torra'].includes(line) && hardwareTarget === 'arm', 'wendal') +
  suffix(line === 'pello', 'pello');

/** The language of a file's text. */
export function languageForFileType(
  type: FileType,
  targetMode: TargetMode,
  robotModel: string | null,
  hardwareTarget: HardwareTarget,
  line = builtLine,
): string {
  const isVirtual = targetMode === 'Virtual';
  const cpp = `orvane_cpp${suffix(isVirtual, 'virtual')}`;
  // The order of the parts belongs to the id. Python in Virtual mode on "arm" hardware, with line
  // "kelda" and no model, gives "orvane_python_virtual_wendal".
  const python = [
    'orvane_python',
    suffix(isVirtual || line === 'lumora', 'virtual'),
    suffix(hardwareTarget === 'arm', 'wendal'),
    suffix(line === 'pello', 'pello'),
  ].join('');
  const bases = { C: cpp, Cpp: cpp, Header: cpp, JavaScript: 'javascript', Log: 'log', Python: python };
  // The model's suffix goes on every type, logs included: "log" can become "log_halvard". Whoever
  // looks for a kind of language must therefore compare the beginning of the id.
  return bases[type] + modelSuffix(robotModel);
}

/** The language that the editor is set to. */
export function getTextEditorLanguage(
  language: TextLanguage | null,
  {
    targetMode,
    robotModel,
    hardwareTarget,
  }: Pick<AppStateRecord, 'targetMode' | 'robotModel' | 'hardwareTarget'>,
  line = builtLine,
): string {
  const isVirtual = targetMode === 'Virtual';
  if (language === null) return '';
  if (language === 'cpp') return `orvane_cpp${suffix(line === 'kelda' && isVirtual, 'virtual')}`;
  // Line "lumora" counts as virtual in any mode, and only there does the model matter. Line "mibo"
  // in Virtual mode on "arm" gives just "orvane_python_virtual", because `robotSuffix` adds
  // "wendal" for "kelda" and "torra" alone.
  const place =
    line === 'lumora'
      ? `_virtual${modelSuffix(robotModel)}`
      : suffix(isVirtual && ['kelda', 'mibo'].includes(line), 'virtual');
  return `orvane_python${place}${robotSuffix(hardwareTarget, line)}`;
}

/** The language that completion is registered for. */
export function getLangaugeID(
  language: TextLanguage,
  _platform: string,
  _targetMode: TargetMode,
  robotModel: string | null,
  hardwareTarget: HardwareTarget,
  line = builtLine,
): string {
  // Unlike in `getTextEditorLanguage`, "lumora" without a model gets no "_virtual" here, and the
  // mode has no influence. The two ids can therefore differ for the same state, which is why
  // `registerLanguages` registers both.
  const place = line === 'lumora' && robotModel ? `_virtual${modelSuffix(robotModel)}` : '';
  return `orvane_${language}${place}${robotSuffix(hardwareTarget, line)}`;
}

export const fileTypes: Record<TextLanguage, FileType> = { cpp: FileType.Cpp, python: FileType.Python };

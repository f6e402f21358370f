import { getLog } from '../log';
import { dec2 } from './bytes';

const log = getLog('orvaneini');

/** The icon that a brain's menu shows, by the kind of editor. */
export enum PelmoraIcons {
  PelmoraBlocks = 'USER922x.bmp',
  PelmoraCPP = 'USER926x.bmp',
  PelmoraPython = 'USER925x.bmp',
  PelmoraPro = 'USER921x.bmp',
}

type Group = Record<string, string>;

/** The brain's own 3-wire ports count as this smart port, the last one. */
const builtInAdiPort = 22;
const portKey = (port: number) => `port_${dec2(port)}`;

/** One line for each value: a line break in a project's name would begin a key of its own. */
const oneLine = (text: string) => text.replace(/[\p{Cc}\u2028\u2029]+/gu, ' ');

/** The description that a brain keeps beside each program: its name, slot, icon and devices. */
export class OrvaneINI {
  readonly _project = { version: '1', ide: 'Unknown', file: 'none' };
  readonly _program = {
    version: '1',
    name: 'program',
    slot: '1',
    icon: 'default.bmp',
    iconalt: '',
    description: '',
    date: '',
    timezone: '0',
  };
  readonly _config: Group = { [portKey(builtInAdiPort)]: 'adi' };
  _ctrl1?: Group;
  _ctrl2?: Group;

  projectSet(values: Partial<OrvaneINI['_project']>): void {
    Object.assign(this._project, values);
  }
  programSet(values: Partial<OrvaneINI['_program']>): void {
    Object.assign(this._program, values);
  }
  /** What each button and stick of a handheld controller does. */
  controllerSet(controller: 1 | 2, labels: Group): void {
    this[`_ctrl${controller}`] = { ...labels };
  }

  addPortConfig(port: number, text: string): void {
    if (this.isPort(port)) this._config[portKey(port)] = text;
  }

  addAdiPortConfig(port: number, subport: number, text: string): void {
    if (!this.isPort(port)) return;
    this._config[portKey(port) + String.fromCharCode(0x41 + subport)] = text;
    if (port === builtInAdiPort) delete this._config[portKey(port)];
  }

  programDateSet(date = new Date()): void {
    const west = date.getTimezoneOffset();
    const minutes = Math.abs(west);
    this._program.date = date.toISOString();
    this._program.timezone = `${west > 0 ? '-' : '+'}${dec2(Math.floor(minutes / 60))}:${dec2(minutes % 60)}`;
  }

  createIni(): string {
    const groups = {
      project: this._project,
      program: this._program,
      config: this._config,
      controller_1: this._ctrl1,
      controller_2: this._ctrl2,
    };
    const line = ([key, value]: [string, string]) => `${key.replace(/\W/g, '_')}=${oneLine(value)}\n`;
    return Object.entries(groups)
      .flatMap(([name, group]) => (group ? `[${name}]\n${Object.entries(group).map(line).join('')}` : []))
      .join('\n');
  }

  private isPort(port: number): boolean {
    const exists = port >= 1 && port <= builtInAdiPort;
    if (!exists) log.debug('no such port:', port);
    return exists;
  }
}

/** What a download tells of its program. */
export interface DownloadInfo {
  name: string;
  /** Counted from 0, as for `play`. */
  slot: number;
  /** A Python program is its text, which the brain's VM runs. */
  language: 'cpp' | 'python';
  icon?: string;
  ide?: string;
  description?: string;
  ports?: { port: number; label: string }[];
  /** `subport` 0 is A; `port` 22 is the brain's own group. */
  triports?: { port: number; subport: number; label: string }[];
  controller1?: Group | null;
  controller2?: Group | null;
  /** The project itself, to be kept on the brain beside the program. */
  projectFile?: Uint8Array;
  /** Ends the download before its first program file is written. A file that was begun is always finished. */
  signal?: AbortSignal;
}

export function describeProgram(info: DownloadInfo, baseName: string): string {
  const ini = new OrvaneINI();
  ini.projectSet({ ide: info.ide ?? 'Pelmora', ...(info.projectFile && { file: `${baseName}.prj` }) });
  ini.programSet({
    name: info.name,
    slot: String(info.slot),
    icon: info.icon ?? (info.language === 'python' ? PelmoraIcons.PelmoraPython : PelmoraIcons.PelmoraCPP),
    description: info.description ?? '',
  });
  ini.programDateSet();
  for (const { port, label } of info.ports ?? []) ini.addPortConfig(port, label);
  for (const { port, subport, label } of info.triports ?? []) ini.addAdiPortConfig(port, subport, label);
  if (info.controller1) ini.controllerSet(1, info.controller1);
  if (info.controller2) ini.controllerSet(2, info.controller2);
  return ini.createIni();
}

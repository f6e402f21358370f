/** A stand-in for the desktop shell: its files, its dialogs, its updater and its logs, across a process boundary. */
import { type DemoRobotOptions, installDemoRobot } from '../robots/bluetooth';

export interface DesktopOptions {
  files?: Record<string, string>;
  /** What the person picks in the file dialogs, one after the other; nothing more is a closed dialog. */
  picks?: (string | null)[];
  /** Folders in which nothing may be written. */
  lockedFolders?: string[];
  /** The version that the shell finds, if any. */
  update?: string;
  /** How each download ends, one after the other: 1 well, 2 cancelled, 3 failed. Without more the shell says nothing. */
  downloads?: number[];
  robot?: DemoRobotOptions;
}

/** Errors cross as text alone. */
const failure = (call: string, kind: string) => new Error(`Error invoking remote method '${call}': ${kind}`);

export class DesktopShell {
  readonly files: Map<string, string | ArrayBuffer>;
  readonly log: string[] = [];
  picks: (string | null)[];
  downloads: number[];
  update?: string;
  private readonly robot?: DemoRobotOptions;
  private readonly lockedFolders: string[];
  /** What the shell tells the page of a download, for tests that take it step by step. */
  progressed: (message: { fraction: number }) => void = () => {};
  ended: (result: number) => void = () => {};

  constructor(
    private readonly page: object,
    { files = {}, picks = [], lockedFolders = [], update, downloads = [], robot }: DesktopOptions = {},
  ) {
    this.files = new Map(Object.entries(files));
    this.picks = picks;
    this.lockedFolders = lockedFolders;
    this.update = update;
    this.downloads = downloads;
    this.robot = robot;
  }

  private isLocked = (path: string) => this.lockedFolders.some((folder) => path.startsWith(folder));

  private read(call: string, path: string): string | ArrayBuffer {
    const content = this.files.get(path);
    if (content === undefined) throw failure(call, `ENOENT: no such file, open '${path}'`);
    return content;
  }

  private readonly fileSystem = {
    selectFileToOpen: (folder: string, filter: { extensions: string[] }) => {
      this.log.push(`open in "${folder}": ${filter.extensions}`);
      return this.picks.shift() ?? null;
    },
    selectFileToSave: (folder: string, name: string, filter: { extensions: string[] }) => {
      this.log.push(`save "${name}" in "${folder}": ${filter.extensions}`);
      return this.picks.shift()?.replace('*', name) ?? null;
    },
    fileHasWriteAccess: (path: string) => !this.isLocked(path),
    writeFile: (path: string, content: string | ArrayBuffer) => {
      if (this.isLocked(path)) throw failure('writeFile', 'ErrorDesktopFSAccessDenied');
      this.files.set(path, content);
    },
    readFile: (path: string) => this.read('readFile', path),
    readFileAsBuffer: (path: string) => {
      const content = this.read('readFileAsBuffer', path);
      return typeof content === 'string' ? new TextEncoder().encode(content) : new Uint8Array(content);
    },
    checkFileExists: (path: string) => this.files.has(path),
    markPelmoraReady: () => void this.log.push('ready'),
  };

  private readonly updater = {
    checkForUpdate: () => {
      this.log.push('check');
      const updateInfo = this.update && { version: this.update, requiresAdmin: false };
      return updateInfo ? { needsUpdate: true, updateInfo } : { needsUpdate: false };
    },
    startUpdateDownload: () => {
      this.log.push('download');
      const result = this.downloads.shift();
      if (result !== undefined) setTimeout(() => this.ended(result), 100);
    },
    cancelUpdateDownload: () => {},
    startUpdate: (what: boolean | string) => void this.log.push(`install ${what}`),
    getCPUArchitecture: () => 'x64',
  };

  /** Every call crosses to the shell's process and back. */
  private across<Group extends object>(group: Group): Group {
    return Object.fromEntries(
      Object.entries(group).map(([name, work]) => [
        name,
        async (...args: unknown[]) => {
          const given = structuredClone(args);
          await new Promise((resolve) => setTimeout(resolve, 5));
          return structuredClone(await work(...given));
        },
      ]),
    ) as Group;
  }

  /** The page's request for a device waits until the page has told the shell which one. */
  private installBluetooth(page: { navigator: object }, options: DemoRobotOptions) {
    const { bluetooth, name } = installDemoRobot(page, options);
    let report: (list: object[]) => void = () => {};
    let choose: (id: string) => void = () => {};
    const requestDevice = bluetooth.requestDevice.bind(bluetooth);
    bluetooth.requestDevice = async (request) => {
      const device = requestDevice(request);
      const chosen = new Promise<string>((resolve) => {
        choose = resolve;
      });
      setTimeout(() => report([{ deviceId: 'robot-1', deviceName: name }]), 50);
      if ((await chosen) === '') throw new DOMException('User cancelled the chooser.', 'NotFoundError');
      return device;
    };
    return {
      onDeviceListUpdate: (callback: typeof report) => {
        report = callback;
      },
      selectDevice: async (id: string) => choose(id),
    };
  }

  install(): this {
    const desktopAPI = {
      fileSystem: this.across(this.fileSystem),
      updater: {
        ...this.across(this.updater),
        onDownloadProgressUpdate: (callback: DesktopShell['progressed']) => {
          this.progressed = callback;
        },
        onDownloadComplete: (callback: (result: number) => void) => {
          this.ended = callback;
        },
      },
      ...(this.robot && { bluetooth: this.installBluetooth(this.page as Window, this.robot) }),
      logger: this.across({ getLines: (name: string) => [`${name} is calm`] }),
    };
    Object.assign(this.page, { desktopAPI });
    return this;
  }
}

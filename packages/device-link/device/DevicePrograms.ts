import { DownloadState } from '@pelmora/device-vocabulary';
import { deviceLoggerName, getLog } from '../log';
import { type Bytes, hex2, utf8 } from '../protocol/bytes';
import { type DownloadInfo, describeProgram } from '../protocol/OrvaneINI';
import { FILE_TARGETS, OPTIONS, PYTHON_FILE_TYPE, USER_FLASH_USR_CODE_START, VID } from '../protocol/values';
import type { DeviceFiles, DeviceLink } from './DeviceFiles';
import type { DeviceIdentity } from './DeviceIdentity';

const log = getLog(deviceLoggerName);

/** `progress` runs from 0 to 1; -1 tells of a failure. */
export type DownloadProgressCallback = (record: { progress: number; state: DownloadState }) => void;

const twoDigits = (slot: number) => `00${slot}`.slice(-2);

/** What `DevicePrograms` needs of its brain, beside requests. */
export type ProgramLink = DeviceLink &
  Pick<DeviceIdentity, 'withoutPolling' | 'brainGetSystemFlags' | 'currentProgram'>;

/** Programs on a brain: downloading, starting and stopping. Slots count from 0. */
export class DevicePrograms {
  /** Counts the Stops: a start that was still waiting for its turn must not go out after one. */
  private stops = 0;

  constructor(
    private readonly link: ProgramLink,
    private readonly files: DeviceFiles,
    /** Makes sure that the brain can run Python; fails when it cannot. */
    private readonly preparePython: (progress: DownloadProgressCallback) => Promise<void>,
  ) {}

  play(slot: number): Promise<true> {
    // Until the brain says otherwise: its answer can be lost, and the program runs all the same.
    this.link.currentProgram = slot + 1;
    return this.runProgram(`___s_${twoDigits(slot)}`, VID.USER);
  }

  runSystemProgram(slot: number): Promise<true> {
    return this.runProgram(`___v_${twoDigits(slot)}`, VID.SYS);
  }

  async runProgram(name: string, vid: number): Promise<true> {
    this.link.checkRequiredConnection();
    const { stops } = this;
    await this.link.withoutPolling(async () => {
      if (stops === this.stops)
        await this.link.request(this.link.cdc.Kelda_Cdc2FileLoadAndRun(vid, 0, `${name}.bin`));
    });
    return true;
  }

  async stop(): Promise<true> {
    this.link.checkRequiredConnection();
    this.stops++;
    await this.link.request(this.link.cdc.Kelda_Cdc2FileLoadAndRun(VID.USER, OPTIONS.LOAD_STOP, 'null'), {
      always: true,
    });
    return true;
  }

  /** When the brain does not answer, what it said last stands. */
  async isProjectRunning(): Promise<boolean> {
    await this.link.brainGetSystemFlags();
    log.debug('current program:', hex2(this.link.currentProgram));
    return this.link.currentProgram !== 0;
  }

  /** Answers whether the program is in its slot. It is not started. */
  async downloadProgram(
    image: Bytes | null | undefined,
    info: DownloadInfo,
    progressCallback?: DownloadProgressCallback,
  ): Promise<boolean> {
    if (!image) return false;
    this.link.checkRequiredConnection();
    /** Set once a VM is being installed, which then fills the first half of the scale. */
    let vmProgress: number | undefined;
    let state = DownloadState.None;
    const report = (value: number) =>
      progressCallback?.({
        progress: value < 0 || vmProgress === undefined ? value : (value + vmProgress) / 2,
        state,
      });

    return this.link.withoutPolling(async () => {
      const isPython = info.language === 'python';
      const relay: DownloadProgressCallback = (record) => {
        state = record.state;
        if (state !== DownloadState.DownloadingVM) return;
        vmProgress = record.progress;
        report(0);
      };
      let isWritten = false;
      try {
        const name = `slot_${info.slot + 1}`;
        if (isPython) {
          await this.preparePython(relay).catch(async (error: unknown) => {
            if (!this.link.isFull) throw error;
            // The program that is to be replaced makes room for what Python needs.
            await this.files.clearProgram(name);
            await this.preparePython(relay);
          });
        }
        if (info.signal?.aborted) return false;
        state = DownloadState.DownloadingProgram;
        const files = { ini: utf8(describeProgram(info, name)), bin: image, prj: info.projectFile };
        const placement = {
          target: FILE_TARGETS.FILE_TARGET_QSPI,
          address: USER_FLASH_USR_CODE_START,
          extType: isPython ? PYTHON_FILE_TYPE : undefined,
          signal: info.signal,
        };
        // A download that breaks off must not leave the old program under the new one's name.
        await this.files.clearProgram(name);
        isWritten = await this.files.writeProgramFiles(name, files, placement, report);
        return isWritten;
      } finally {
        if (isWritten) state = DownloadState.DownloadCompleted;
        report(isWritten ? 1 : -1);
      }
    });
  }
}

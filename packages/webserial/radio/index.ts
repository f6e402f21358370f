import { cc264xdfu as RadioUpdater, type RawWrite } from '@pelmora/device-link';

export { cc2640_access, cc2640_cmds, cc2640_errors, cc2640_status } from '@pelmora/device-link';

/** Fills an image that is shorter than the program area with erased bytes. */
export class cc264xdfu extends RadioUpdater {
  constructor(writeData: RawWrite, image?: Uint8Array, chipId?: number) {
    super(writeData, image, chipId, { padsImage: true });
  }
}

/*
 * Creates the one log that the package's modules share.
 */
import { createPackageLog } from '@pelmora/basics';

export const { log, setLog: setVMLog } = createPackageLog();

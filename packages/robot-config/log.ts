/*
 * Creates the log that platformInfo.ts writes its messages to.
 */
import { createPackageLog } from '@pelmora/basics';

export const { log, setLog } = createPackageLog();

/*
 * The logger that the arm's link code shares, at WARN.
 */
import { getLogger, LoggerLevels } from '../../logger';

export const log = getLogger('wendal');
log.setHistoryLogger('WENDAL').setLevel(LoggerLevels.WARN);

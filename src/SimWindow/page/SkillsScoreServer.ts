/** The client of the Tallyrun score service. Without the service's address nothing is sent. */
import type { ScoreMessage } from '@pelmora/playground-engine';
import { settings } from '../../settings';
import { getSimLogger } from './bus';

/**
 * Asks the score service whether a game is on, then posts the score together with that answer.
 * Both requests go through `postJson`, and their failures end in false flags instead of a
 * rejection, except in `fetchActiveGame`, which throws for `isGameActive` to catch.
 * `settings.scoreService` is read at each call, so a later change takes effect.
 */
const log = getSimLogger('SkillsScoreServer');

/** In milliseconds. */
const patience = 15_000;

/**
 * Rejects when the network fails or the time runs out, but not on a status such as 403; callers
 * have to look at `ok`.
 */
export const postJson = (address: string, body: unknown): Promise<Response> =>
  fetch(address, {
    method: 'POST',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify(body),
    signal: AbortSignal.timeout(patience),
  });

/** The service knows the competitions by their older names. */
const serviceName = (program: string): string =>
  program.replace('MINSTREL', 'MINSTER').replace('RENDAL', 'HALVARD');

interface ActiveGame {
  activeGame?: unknown;
  activeGameEnd?: string | number;
}

export async function fetchActiveGame(program: string, gameYear: unknown): Promise<ActiveGame> {
  log.info('fetching active game info', program, gameYear);
  if (!settings.scoreService) throw new Error('No score service is set.');
  const response = await postJson(`${settings.scoreService}/active`, { program: serviceName(program) });
  const answer: ActiveGame = await response.json();
  log.debug(answer);
  return answer;
}

export async function isGameActive(program: string, gameYear: unknown): Promise<boolean> {
  log.info('getting game active info', program, gameYear);
  try {
    const { activeGame, activeGameEnd } = await fetchActiveGame(program, gameYear);
    // The year is compared strictly, so '2026' does not match 2026. A missing end becomes NaN, and
    // a comparison with NaN is false.
    return activeGame === gameYear && Date.now() < new Date(activeGameEnd ?? Number.NaN).getTime();
  } catch (error) {
    log.error('failed to request active game');
    log.error(error);
    return false;
  }
}

/** The service takes a score by answering `{ "accepted": true }`. `isActiveGame` says whether its season is still on. */
export async function submitSkillsScore(
  message: ScoreMessage,
  team?: string,
): Promise<{ reachedServer: boolean; submitted: boolean }> {
  if (!settings.scoreService) return { reachedServer: false, submitted: false };
  const { program = '', gameYear } = message;
  // A failed check gives false here, and the score is still sent.
  const isActiveGame = await isGameActive(program, gameYear);
  try {
    const body = { ...message, program: serviceName(program), team, isActiveGame };
    const response = await postJson(`${settings.scoreService}/submit`, body);
    // A body that is no JSON counts as reached but not accepted.
    const answer = await response.json().catch(() => null);
    return { reachedServer: true, submitted: response.ok && answer?.accepted === true };
  } catch (error) {
    log.warn('the score could not be sent', error);
    return { reachedServer: false, submitted: false };
  }
}

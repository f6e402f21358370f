/** The index of the help site, which says in which languages its pages exist. */
import type { HelpIndex } from '../../../controls/help';
import { get_API_URL } from '../../../helpers';

/**
 * In milliseconds. After that the request is aborted and `getAPIFile` rejects.
 */
const answerWithin = 10_000;

/**
 * Kept between calls. Once it lists its languages it is not fetched again; until then each call
 * asks the site anew.
 */
let index: { supported_languages?: unknown } | undefined;

const hasValidAPIFile = (): boolean => Array.isArray(index?.supported_languages);

async function getAPIFile(): ReturnType<HelpIndex['getAPIFile']> {
  const site = get_API_URL(true);
  if (site && !hasValidAPIFile()) {
    const response = await fetch(`${site}/api.json`, { signal: AbortSignal.timeout(answerWithin) });
    if (!response.ok) throw new Error(`The help site answered ${response.status}.`);
    index = await response.json();
  }
  // Without a site the answer is an empty object.
  return index ?? {};
}

export const helpIndex: HelpIndex = { getAPIFile, hasValidAPIFile };

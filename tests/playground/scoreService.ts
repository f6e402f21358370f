/*
 * Answers a page's requests to the score service from within the test, so nothing leaves the
 * browser. The settings name a test address, and the two routes under it tell of the active game
 * and take in submitted scores.
 */
import type { Peer } from '../visit';

const address = 'https://scores.test';

/** A score service whose season is on. What it has taken is put into `received`. */
export const scoreService =
  (received: unknown[]): Peer =>
  async (page) => {
    const headers = { 'access-control-allow-origin': '*', 'access-control-allow-headers': '*' };
    await page.route('**/settings.json', (route) => route.fulfill({ json: { scoreService: address } }));
    await page.route(`${address}/active`, (route) => {
      // Another program name, or a request without a body, gets an empty object.
      const isKnown = route.request().postDataJSON()?.program === 'HALVARD';
      return route.fulfill({
        headers,
        json: isKnown ? { activeGame: 2026, activeGameEnd: Date.now() + 60_000 } : {},
      });
    });
    await page.route(`${address}/submit`, (route) => {
      received.push(route.request().postDataJSON());
      return route.fulfill({ headers, json: { accepted: true } });
    });
  };

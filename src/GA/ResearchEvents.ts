/** Records for research about how the program is used. They are only logged while no research address is set. */
import { getLogger, LoggerLevels } from '../logger';
import { settings } from '../settings';

const log = getLogger('ResearchEvents');
const eventLog = getLogger('research data');
eventLog.setHistoryLogger('ResearchEvents').setLevel(LoggerLevels.INFO);

export interface ResearchEvent {
  eventType: string;
  /** The playground that is shown, where there is one. */
  scene?: string;
  menu?: string;
  item?: string;
  details?: unknown[];
  playgroundData?: unknown;
}

export function sendResearchEventData(eventData: ResearchEvent): void {
  log.debug('sendResearchEventData', eventData.eventType);
  if (!settings.researchAddress) {
    eventLog.info('research event data:', JSON.stringify(eventData));
    return;
  }
  fetch(settings.researchAddress, {
    method: 'POST',
    mode: 'cors',
    headers: { 'Content-Type': 'application/json' },
    body: JSON.stringify({ eventData }),
  })
    .then(({ ok, status }) => {
      if (!ok) throw new Error(`status ${status}`);
      log.debug('data submitted');
    })
    .catch((error: unknown) => log.warn('research data could not be sent', error));
}

let readScene: (() => string) | undefined;

/** Lines with playgrounds say where the name of the shown one is found. */
export function setSceneSource(read: () => string): void {
  readScene = read;
}

export const getControllerScene = (): string | undefined => readScene?.() || undefined;

export function sendResearchEvent(eventType: string, ...details: unknown[]): void {
  const [first, second, third, fourth, playgroundData] = details;
  const given = [first, second, third, fourth].filter((detail) => detail !== undefined);
  sendResearchEventData({
    eventType,
    scene: getControllerScene(),
    ...(given.length > 0 && { details: given }),
    ...(playgroundData !== undefined && { playgroundData }),
  });
}

export const sendResearchMenuEvent = (eventType: string, menu: string, item?: string): void =>
  sendResearchEventData({ eventType, menu, ...(item !== undefined && { item }) });

/** @public */
export const sendResearchEventPlaygroundData = (playgroundData: unknown): void =>
  sendResearchEvent('playgroundData', undefined, undefined, undefined, undefined, playgroundData);

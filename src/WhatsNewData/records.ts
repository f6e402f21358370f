/** What's-new records: their form, and the one that each product line is built with. */
import type { LineId } from '../lines/types';

export interface Blurb {
  /** Path of a picture, relative to the page. */
  img: string;
  /** Lines of text; a line may begin with a label and a colon. */
  content: string;
  /** Page with more about it; may be empty. */
  url: string;
}

export interface WhatsNewRecord {
  /** The program version that the record belongs to. */
  forVersion: string;
  /** The larger, the newer. */
  timestamp: number;
  /** UI language, then the key of the blurb. */
  data: Record<string, Record<string, Blurb>>;
}

interface LineNotices {
  database: string;
  /** Key of the version that was shown last. */
  versionKey: string;
  record: WhatsNewRecord;
}

const stability = 'Application performance and stability improvements.';

const notices = (
  line: string,
  versionKey: string,
  forVersion = '4.67.0.0',
  /** Seconds since 1970. */
  timestamp = 1780325953,
  content = stability,
): LineNotices => {
  const blurb1 = { img: `appicons/${line.toLowerCase()}-app.png`, content, url: '' };
  return {
    database: `Pelmora${line}WhatsNewData`,
    versionKey,
    record: { forVersion, timestamp, data: { en: { blurb1 } } },
  };
};

export const lineNotices: Record<LineId, LineNotices> = {
  dibbit: notices('Dibbit', 'dibbitversion'),
  pello: notices('Pello', 'pelloversion'),
  mibo: notices('Mibo', 'miboversion'),
  torra: notices('Torra', 'torraversion'),
  kelda: notices('Kelda', 'keldaversion'),
  lumora: notices('Lumora', 'pgversion'),
  sarvik: notices('Sarvik', 'sarvikversion'),
  flenn: notices('Flenn', 'flennversion', '4.0.0.0', 1760660580, 'Orvane Flenn now available!'),
};

const isRecord = (value: unknown): value is Record<string, unknown> =>
  typeof value === 'object' && value !== null && !Array.isArray(value);

const isBlurb = (value: unknown): value is Blurb =>
  isRecord(value) && [value.img, value.content, value.url].every((text) => typeof text === 'string');

/** Whether data from the content server or the cache is a record that can be shown. */
export const isWhatsNewRecord = (value: unknown): value is WhatsNewRecord =>
  isRecord(value) &&
  typeof value.forVersion === 'string' &&
  typeof value.timestamp === 'number' &&
  isRecord(value.data) &&
  Object.values(value.data).every((entry) => isRecord(entry) && Object.values(entry).every(isBlurb));

import { getLogger } from './logger';

const log = getLogger('settings');

/**
 * Addresses of the services that the program can use. All are unset by default: without an address no request is made,
 * and the feature says quietly that it is not available. A deployment sets them in `webapp/public/settings.json`.
 */
export interface ServiceSettings {
  /** Firmware catalogues and packages, what's-new data and change logs. Needs `https:`, but for this computer's own. */
  contentServer: string;
  /** Small status page that tells whether the internet is there when the content server is not. */
  statusService: string;
  helpSite: string;
  knowledgeBase: string;
  /** The computer-science section of the curriculum site, where Learn leads in the simulator edition. */
  curriculumSite: string;
  feedbackService: string;
  researchAddress: string;
  apiHost: string;
  /** Host-name endings of classroom servers, which serve the web service interface themselves. */
  classroomServerSuffixes: string[];
  /** Builds C++ programs; reached over a secure WebSocket. */
  compilerService: string;
  /** Checks Python programs. Without it they are sent unchecked. */
  linterService: string;
  scoreService: string;
  /** Makes certificates of finished runs in the playgrounds. */
  certificateHost: string;
  /** Sign-up form of the newsletter for teachers and parents. */
  mailingList: string;
  productPage: string;
  /** Short addresses that lead to the newest installers. */
  shortLinks: string;
  /** A page on which the older vision sensor is set up, for hosts without that utility's window. */
  visionWebUtility: string;
}

export const settings: ServiceSettings = {
  contentServer: '',
  statusService: '',
  helpSite: '',
  knowledgeBase: '',
  curriculumSite: '',
  feedbackService: '',
  researchAddress: '',
  apiHost: '',
  classroomServerSuffixes: [],
  compilerService: '',
  linterService: '',
  scoreService: '',
  certificateHost: '',
  mailingList: '',
  productPage: '',
  shortLinks: '',
  visionWebUtility: '',
};

const isAddress = (value: string) => value === '' || /^https?:\/\//.test(value) || value.startsWith('wss://');

/** Firmware must not be changed on its way to the robot. */
const isPrivate = (address: string) => !/^http:\/\/(?!(localhost|127\.0\.0\.1)([:/]|$))/.test(address);

/** Takes over what a deployment has set. Unknown names and values of another kind are left out. */
export function applySettings(given: unknown): void {
  if (typeof given !== 'object' || given === null) return;
  for (const [name, value] of Object.entries(given)) {
    if (name === 'classroomServerSuffixes') {
      if (Array.isArray(value))
        settings.classroomServerSuffixes = value.filter((each) => typeof each === 'string');
    } else if (name === 'contentServer' && !isPrivate(String(value))) {
      log.error(`The content server is not used, for its address has no "https:".`);
    } else if (Object.hasOwn(settings, name) && typeof value === 'string' && isAddress(value)) {
      settings[name as Exclude<keyof ServiceSettings, 'classroomServerSuffixes'>] = value.replace(/\/+$/, '');
    }
  }
}

/** The program does not wait longer for its settings, in milliseconds. */
const settingsLimit = 10_000;

export async function readSettings(): Promise<void> {
  try {
    const response = await fetch('./settings.json', { signal: AbortSignal.timeout(settingsLimit) });
    const isJson = response.headers.get('content-type')?.includes('json');
    if (response.ok && isJson) applySettings(await response.json());
  } catch {
    // Without settings the program works on its own: no service is asked for anything.
  }
}

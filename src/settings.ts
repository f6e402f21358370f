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
  /** Builds C++ programs; reached over a secure WebSocket, also where a deployment says `https:`. */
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

const isOnThisComputer = (address: string) =>
  /^http:\/\/(localhost|127\.0\.0\.1|\[::1\])([:/]|$)/.test(address);

/** Programs cross the network only encrypted. */
const socketAddress = (address: string) =>
  address.replace(/^https?:/, isOnThisComputer(address) ? 'ws:' : 'wss:');

/** What the page opens for the settings of a deployment. Unknown names and values of another kind are left out. */
export function servicesOf(given: unknown): Partial<ServiceSettings> {
  const services: Partial<ServiceSettings> = {};
  for (const [name, value] of Object.entries(Object(given))) {
    if (name === 'classroomServerSuffixes') {
      if (Array.isArray(value)) services[name] = value.filter((each) => typeof each === 'string');
    } else if (Object.hasOwn(settings, name) && typeof value === 'string' && isAddress(value)) {
      const address = value.replace(/\/+$/, '');
      const isSocket = name === 'compilerService' || name === 'linterService';
      services[name as Exclude<keyof ServiceSettings, 'classroomServerSuffixes'>] = isSocket
        ? socketAddress(address)
        : address;
    }
  }
  // Firmware must not be changed on its way to the robot.
  if (services.contentServer?.startsWith('http:') && !isOnThisComputer(services.contentServer)) {
    log.error('The content server is not used, for its address has no "https:".');
    delete services.contentServer;
  }
  return services;
}

export const applySettings = (given: unknown): void => void Object.assign(settings, servicesOf(given));

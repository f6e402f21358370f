/** What a feedback report carries. Facts about the machine and the robot go along only when the person agrees. */
import { appState } from '../../AppInfo';
import { appVersionString } from '../../appVersionInfo';
import { simulatorPort } from '../../controls/simulator';
import { getInterface } from '../../HardwareInterface/HWInterface';
import { allHistories, getLogger } from '../../logger';
import { readShellLogs } from '../../OrvaneLoggerProxy';
import { browserName, getOSString } from '../../platformInfo';
import { currentTargetName } from '../../targetPlatform';
import { getSystemInfo } from '../../utils/FeedbackHelper';
import { get } from './utils';

const log = getLogger('feedback');

export const feedbackTypes = ['Something does not work', 'I have an idea', 'I have a question'] as const;
export type FeedbackType = (typeof feedbackTypes)[number];
/** How much it gets in the way. */
export const feedbackLevels = ['A little', 'A lot', 'I cannot go on'] as const;
export type FeedbackLevel = (typeof feedbackLevels)[number];
export type Reaction = 'smile' | 'frown';

export interface FeedbackForm {
  reaction: Reaction | null;
  selectedType: FeedbackType;
  level: FeedbackLevel;
  message: string;
  email: string;
  image: string | null;
  withDiagnostics: boolean;
}

/** The reports' service takes messages of a few hundred kilobytes; the latest lines are the ones that matter. */
const mostLogCharacters = 60_000;

const mostLinkLines = 100;

interface RobotFacts {
  getRobotInfo?(): unknown;
  getHardwareInfo?(): unknown;
  readonly lowLevelLogLines?: readonly string[];
}

/** What helps to find a fault in the link. A robot's own name may be a child's, so it stays here. */
const robotFields = ['deviceType', 'connectionMethod', 'robotFirmwareVersion', 'battery', 'brainConnected'];

async function robotFacts(): Promise<unknown> {
  try {
    const robot = (await getInterface()) as RobotFacts | undefined;
    const info = await robot?.getRobotInfo?.();
    return {
      ...Object.fromEntries(robotFields.map((field) => [field, get(info, field, '')])),
      hardware: await robot?.getHardwareInfo?.(),
      link: robot?.lowLevelLogLines?.slice(-mostLinkLines),
    };
  } catch (error) {
    log.info('the report goes without facts about the robot:', error);
    return null;
  }
}

async function collectDiagnostics(): Promise<Record<string, unknown>> {
  const histories = allHistories().filter((history) => history.toString() !== '');
  const shellLogs = (await readShellLogs()).join('\n');
  // A talkative history must not crowd the others out.
  const latest = (text: string) => text.slice(-Math.floor(mostLogCharacters / (histories.length + 1)));
  return {
    system: await getSystemInfo(),
    robot: await robotFacts(),
    appState: appState.getAppState(),
    simulator: await simulatorPort.current?.getDiagnostics(),
    screen: { width: window.innerWidth, height: window.innerHeight, density: window.devicePixelRatio },
    log: [latest(shellLogs), ...histories.map((each) => `== ${each.name}\n${latest(each.toString())}`)].join(
      '\n',
    ),
  };
}

export async function makeReport(form: FeedbackForm): Promise<Record<string, unknown>> {
  const { reaction, selectedType: type, level, message, email, image, withDiagnostics } = form;
  return {
    reaction: reaction ?? 'none',
    type,
    level,
    message,
    product: currentTargetName,
    version: appVersionString(),
    host: `${getOSString()}, ${browserName}`,
    ...(email && { email }),
    ...(image && { image }),
    ...(withDiagnostics && { diagnostics: await collectDiagnostics() }),
  };
}

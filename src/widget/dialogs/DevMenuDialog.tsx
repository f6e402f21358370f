/*
 * Draws a menu of support actions from a table of entries, each with a label, an optional
 * condition and something to run. Entries whose condition is false are filtered out, and a press
 * passes through start, which waits for the action and logs its failure. The actions reach the
 * rest of the program through ports, controls and global events. Several of them change settings
 * that stay changed after the menu is closed.
 */
import { appState, isForFirstGeneration } from '../../AppInfo';
import {
  checkHardwareAcceleration,
  checkPythonSupport,
  getWebGLInfo,
  wasmSupported,
} from '../../browserCheck';
import { desktopUpdatePort } from '../../controls/desktopUpdate';
import { armUpdaterPort, MODALCONTROL } from '../../controls/dialogs';
import { helpIndexPort } from '../../controls/help';
import { RIGHT_PANEL_CONTROL } from '../../controls/panels';
import { projectManager } from '../../FileSys/ProjectManager';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { getInterface, NimbrelFirmwareChannelType } from '../../HardwareInterface/HWInterface';
import { getBlocksData } from '../../HelpSystem/helpSystemData';
import { waitms } from '../../helpers';
import { currentLine, drivesRobot } from '../../lines';
import { logger } from '../../logger';
import * as info from '../../platformInfo';
import { targetIsSarvik } from '../../targetPlatform';
import type { BodyProps } from './bodyProps';

const log = logger.getLogger('DevMenu');

/**
 * Worked out once, when this module loads; each showing of the alert prints these same values.
 */
const deviceFacts: [label: string, value: unknown][] = [
  ['OS - Android', info.OSisAndroid],
  ['OS - iOS', info.OSisiOS],
  ['OS - Mac', info.OSisMac],
  ['OS - Windows', info.OSisWindows],
  ['OS - ChromeOS', info.OSisChromeOS],
  ['Platform - Desktop', info.PlatformIsDesktop],
  ['Platform - iOS', info.PlatformIsIOS],
  ['Platform - Android', info.PlatformIsAndroid],
  ['OS String', info.getOSString()],
  ['Browser Name', info.browserName],
  ['isSwitchSupported', info.isSwitchSupportedOnDevice],
];

function showDeviceInformation(): void {
  // Each fact brings its own line break, so they are joined with nothing between them: a false 'OS
  // - Mac' becomes the line "OS - Mac: false".
  const facts = deviceFacts.map(([label, value]) => `\n        ${label}: ${value}`);
  window.alert(`\n    Device Info:${facts.join('')}`);
}

/** What this browser can do of what Python programs and the playgrounds need. */
const BrowserCompatibilityCheck = () => (
  <div className="dialog_lines" dir="ltr">
    <p>WebAssembly: {String(wasmSupported())}</p>
    <p>Python in the page: {String(checkPythonSupport())}</p>
    <p>Hardware acceleration: {checkHardwareAcceleration()}</p>
    <p>WebGL: {getWebGLInfo() ?? 'not available'}</p>
  </div>
);

/** From now on the help entry of a block's menu also logs the block's type. */
async function printHelpData(): Promise<void> {
  // Set before anything is fetched, so it holds even when loading the help data fails.
  Object.assign(globalThis, { enablePrintCommandID: true });
  console.log('Old Help Data (Markdown):', await getBlocksData());
  // With no help index at hand this is undefined, and the second print is skipped.
  const commands = await helpIndexPort.current?.getAPIFile();
  if (commands) console.log('New Help Data (API):', commands);
}

function logEverything(): void {
  logger.enableAll();
  GlobalEventSystem.fireEvent('DEV.logImageSlots');
}

interface RobotWithFiles {
  listSoundFiles(): Promise<unknown[]>;
  listImageFiles(): Promise<unknown[]>;
}
async function listRobotFiles(): Promise<void> {
  log.enableAll();
  // Partial makes both methods optional: where the robot's interface lacks one, or there is no
  // interface, undefined is logged instead of an error thrown.
  const robot = (await getInterface()) as Partial<RobotWithFiles> | undefined;
  log.info('Sounds on Sarvik:', await robot?.listSoundFiles?.());
  log.info('Images on Sarvik:', await robot?.listImageFiles?.());
}

async function downgradeArm(): Promise<void> {
  const arm = armUpdaterPort.current;
  if (!arm) return;
  // Must be set before loadFirmware, so that the load already runs in this mode.
  arm.downgradeMode = true;
  try {
    await arm.loadFirmware();
  } catch (error) {
    // A failed load takes the mode back. The error is thrown on, so the update below does not
    // start and the menu's start function logs it.
    arm.downgradeMode = false;
    throw error;
  }
  await MODALCONTROL.startFWUpdateWendal();
  await waitms(250);
  // Starts the program afresh, which also drops the arm object in memory and the mode set on it.
  location.reload();
}

/** For screenshots of blocks. Lasts until the workspaces are drawn again. */
export function makeBlockEditorBackgroundWhite(): void {
  log.warn('ACTIVATE WHITEOUT');
  // Styles only the elements that exist now, which is why a redrawn workspace loses the colour.
  for (const surface of document.querySelectorAll<SVGElement>('.blocklySvg'))
    surface.style.backgroundColor = 'white';
  // This is a shape inside the drawing, and SVG shapes take their colour from fill, not from a
  // background colour.
  for (const grid of document.querySelectorAll<SVGElement>('.blocklyMainBackground'))
    grid.style.fill = 'white';
}

/** The updates that are offered from now on come from that channel. */
const channelEntries = (['PUBLIC', 'BETA', 'PRIVATE', 'LOCAL'] as const).map((name) => ({
  label: `Firmware channel: ${name}`,
  isOffered: !currentLine.virtualOnly,
  // The interface is asked for at the press, not when the table is built, so the channel goes to
  // the one in use then. Without one, nothing happens.
  run: async () => (await getInterface())?.setFirmwareChannel(NimbrelFirmwareChannelType[name]),
}));

/** Only these projects' blocks can go to their robot in either language. */
export function showBlockEditorGenToggle(): boolean {
  // One language is assumed when the line keeps no programs or the project is for the first
  // generation. A line that keeps programs, with a later generation in Blocks mode, gives false
  // here and so shows the entry.
  const hasOneLanguage = !currentLine.keepsPrograms || isForFirstGeneration();
  return appState.getAppState().mode === 'Blocks' && !hasOneLanguage;
}

function toggleBlockLanguage(): void {
  const project = projectManager.currentProject;
  // Anything other than 'cpp' becomes 'cpp', so from 'python' two presses lead back to 'python'.
  // Without an open project nothing is set and the log shows undefined.
  project?.setDownloadLangauge(project.getDownloadLangauge() === 'cpp' ? 'python' : 'cpp');
  log.warn('blocks are downloaded as', project?.getDownloadLangauge());
}

interface Entry {
  /**
   * Also serves as the React key and as the name in the log when the action fails, so it must be
   * unique.
   */
  label: string;
  /**
   * Left out, it counts as true.
   */
  isOffered?: boolean;
  run: () => unknown;
}

/**
 * A function rather than a constant, so that the open project, the mode and the arm's port are
 * looked at on each drawing of the menu.
 */
const entries = (): Entry[] => [
  { label: 'Device information', run: showDeviceInformation },
  { label: 'Browser check', run: () => MODALCONTROL.alert(<BrowserCompatibilityCheck />) },
  { label: 'Print help data and block types', run: printHelpData },
  { label: 'Log everything', run: logEverything },
  { label: 'List files on the robot', isOffered: targetIsSarvik, run: listRobotFiles },
  {
    label: "Show the robot's battery as low",
    isOffered: drivesRobot,
    run: () => GlobalEventSystem.fireEvent('DEV.setFakeBattery', 10),
  },
  ...channelEntries,
  { label: 'Downgrade the arm', isOffered: !!armUpdaterPort.current, run: downgradeArm },
  {
    label: 'Show the open teach pendant as connected',
    isOffered: !!armUpdaterPort.current,
    run: () => GlobalEventSystem.fireEvent('DEV.fakeConnectionUpdate', true),
  },
  {
    label: 'Download the program update',
    isOffered: info.PlatformIsDesktop,
    run: () => desktopUpdatePort.current?.forceDownload(),
  },
  {
    label: 'Switch blocks between C++ and Python',
    isOffered: showBlockEditorGenToggle(),
    run: toggleBlockLanguage,
  },
  {
    label: 'Switch monitor streaming on or off',
    // Reads the state at the press, so the event carries the opposite of what holds at that
    // moment.
    run: () =>
      GlobalEventSystem.fireEvent('DEV.enableStreaming', !RIGHT_PANEL_CONTROL.getState().streamingEnabled),
  },
  { label: 'White workspace', run: makeBlockEditorBackgroundWhite },
];

/** Help for support staff. What an entry does shows in the browser's console. */
export default function DevMenuDialog(_props: BodyProps<'developerMenu'>) {
  const start = async ({ label, run }: Entry) => {
    try {
      // Awaited inside the try so that a rejected promise is caught just like a direct throw;
      // plain return values pass through unharmed.
      await run();
    } catch (error) {
      log.error(label, 'failed:', error);
    }
  };
  return (
    <ul className="developer_menu">
      {entries()
        .filter(({ isOffered = true }) => isOffered)
        .map((entry) => (
          <li key={entry.label}>
            <button type="button" onClick={() => void start(entry)}>
              {entry.label}
            </button>
          </li>
        ))}
    </ul>
  );
}

/*
 * Passes a project's maze, picture and configuration to the simulator and writes what comes back
 * into the project. Simulator events arrive through the subscriptions made by listen. World events
 * lead to sending, depending on the scene, and playground data goes through keep, which also marks
 * the project as changed. Mazes and the configurations of the scenes in playgroundsWithConfigs are
 * checked just before they are sent, and a damaged one is dropped with an alert. Two flags carry a
 * reset over to the next ready event, so the order of those events matters.
 */
import { DefaultMaze } from '@pelmora/playground-engine';
import { MODALCONTROL } from '../../controls/dialogs';
import { type SimulatorServices, simulatorPort, tallyrunPlaygrounds } from '../../controls/simulator';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { i18n } from '../../i18n';
import type { TextKey } from '../../textKeys';
import { isValidMaze, isValidPlaygroundConfig } from '../LumoraDataValidator';
import type { MazeData, PlaygroundConfig } from './ProjectRecord';

/** Scenes that take a starting configuration from the project. */
export const playgroundsWithConfigs = ['VirtualDibbit', 'PelloMars', 'PelloVillage', 'Stationfield'];

/**
 * The link writes straight into the object it is given, so the project sees new values at once.
 */
interface PlaygroundProject {
  readonly mode: 'Blocks' | 'Text';
  mazeData: MazeData | undefined;
  playgroundConfig: PlaygroundConfig | undefined;
  canvasImage: string | undefined;
  makeDirty(): void;
}

/** Hands the open project's playground data to the simulator window, and keeps what the playground sends back. */
export class PlaygroundLink {
  /**
   * Set by a reset and used up by the next WorldReady event, whether that reports true or false.
   */
  private resetTriggered = false;
  private isFirstReset = true;
  simWindowOpen = false;

  constructor(private readonly project: PlaygroundProject) {}

  private ends: (() => void)[] = [];

  listen(): void {
    const bus = GlobalEventSystem;
    // Listening twice would run each handler twice. After removeWorldListeners the list is empty
    // and listening can start again.
    if (this.ends.length > 0) return;
    this.ends = [
      bus.subscribe('Playground.Image', (image) => this.handleLumoraImageLoad(image)),
      bus.subscribe('LumoraWindow.WorldReady', (ready) => this.handleWorldReady(ready)),
      bus.subscribe('LumoraWindow.WorldLoaded', () => this.handleWorldLoaded()),
      bus.subscribe('LumoraWindow.RequestReset', () => this.handleWorldReset()),
      bus.subscribe('LumoraWindow.WorldImageClear', () => this.handleImageClear()),
      bus.subscribe('Playground.Maze', (data) => this.handleLumoraMazeLoad(data)),
      bus.subscribe('LumoraWindow.WorldSetProjectData', (data) => this.handleLumoraMazeLoad(data)),
      bus.subscribe('Playground.Config', (config) => this.handleLumoraConfigLoad(config)),
    ];
  }

  removeWorldListeners(): void {
    // Taking the entries out while ending them makes a second call harmless.
    for (const end of this.ends.splice(0)) end();
  }

  private get simulator(): SimulatorServices | undefined {
    // Asked anew each time, because the simulator may connect later or change. While there is
    // none, nothing is sent and the scene is an empty text.
    return simulatorPort.current;
  }
  private get scene(): string {
    return this.simulator?.getSceneName() ?? '';
  }

  private keep(data: Partial<PlaygroundProject>): void {
    Object.assign(this.project, data);
    this.project.makeDirty();
  }

  handleLumoraImageLoad(canvasImage: string): void {
    this.keep({ canvasImage });
  }

  handleImageClear(): void {
    // Without a picture there is nothing to clear, and the project must not be marked as changed.
    if (this.project.canvasImage !== undefined) this.keep({ canvasImage: undefined });
  }

  handleLumoraMazeLoad(mazeData: string): void {
    // Stored without a check; sendValidMaze tests it when it is next sent.
    this.keep({ mazeData: { mazeData } });
  }

  handleLumoraConfigLoad(playgroundConfig: PlaygroundConfig): void {
    this.keep({ playgroundConfig });
    const { playground_id, activity_id } = playgroundConfig;
    // A picture belongs to the custom activity only. The configuration "dibbit" with "custom"
    // keeps it; "dibbit" with another activity, or with none, removes it.
    if (playground_id === 'dibbit' && activity_id !== 'custom') this.handleImageClear();
  }

  handleWorldLoaded(): void {
    const { scene } = this;
    if (scene === 'BrickwindPlus') {
      // A damaged maze does not fall back to the default in this call. It is dropped, so the
      // default follows when the world loads next.
      if (this.project.mazeData) this.sendValidMaze();
      else this.simulator?.sendMazeData(DefaultMaze);
    } else if (playgroundsWithConfigs.includes(scene) || tallyrunPlaygrounds.includes(scene)) {
      this.sendPlaygroundConfigData();
    }
  }

  /** The skills playgrounds wait for one configuration message, also an empty one, before they are ready. */
  sendPlaygroundConfigData(): void {
    const { scene, project } = this;
    if (playgroundsWithConfigs.includes(scene)) {
      // These scenes get no message when the project has no configuration, unlike the ones below,
      // which then get null.
      if (project.playgroundConfig) this.sendValidPlaygroundConfig();
    } else if (tallyrunPlaygrounds.includes(scene)) {
      this.simulator?.sendPlaygroundConfig(project.playgroundConfig ?? null);
    }
  }

  sendValidMaze(): void {
    const maze = this.project.mazeData?.mazeData ?? '';
    if (isValidMaze(maze)) this.simulator?.sendMazeData(maze);
    else this.drop('mazeData', 'Lumora Maze File Corrupted');
  }

  sendValidPlaygroundConfig(): void {
    const config = this.project.playgroundConfig ?? {};
    if (isValidPlaygroundConfig(config)) this.simulator?.sendPlaygroundConfig(config);
    else this.drop('playgroundConfig', 'Lumora Playground Config File Corrupted');
  }

  private drop(damaged: 'mazeData' | 'playgroundConfig', message: TextKey): void {
    MODALCONTROL.alert(i18n.t(message));
    // Set directly and not through keep, so dropping damaged data does not by itself mark the
    // project as changed.
    this.project[damaged] = undefined;
  }

  handleWorldReady(ready: boolean): void {
    // The flag must be read before it is cleared below. After a reset by the user one ready event
    // sends nothing, and the one after that sends again.
    if (ready && !this.resetTriggered) this.sendOnReady();
    this.simWindowOpen = ready;
    this.resetTriggered = false;
  }

  private sendOnReady(): void {
    const { scene } = this;
    const { mode, canvasImage, mazeData, playgroundConfig } = this.project;
    const isCustomDibbit = scene === 'VirtualDibbit' && playgroundConfig?.activity_id === 'custom';
    // The custom Dibbit gets its picture in block projects only, while DrawfieldPlus gets it in
    // both modes.
    if (scene === 'DrawfieldPlus' || (mode === 'Blocks' && isCustomDibbit)) {
      if (canvasImage) this.simulator?.sendImageData(canvasImage);
    } else if (mode === 'Text' && scene === 'BrickwindPlus' && mazeData) {
      this.sendValidMaze();
    }
  }

  /** The first reset of the virtual Dibbit belongs to its start; a later one keeps its picture. */
  handleWorldReset(): void {
    // Only a reset in this scene uses up the first one. A reset in another scene sets the flag and
    // leaves isFirstReset as it is.
    if (this.isFirstReset && this.scene === 'VirtualDibbit') this.isFirstReset = false;
    else this.resetTriggered = true;
  }
}

/*
 * Keeps one scene going: commands come in through receive, changes by the user through control and
 * time through step, while everything said outwards goes through tell. The round does the actual
 * simulating. Configuration, maze, picture and readiness live here instead, so they outlast a
 * round. Whenever the layout has to change, a new round is built from them and the old one is
 * dropped, after a running program has been asked to stop.
 */
import { DefaultMaze, isMaze, mazeLayout } from '../maze';
import type { DeviceCommand, EngineCommand, EngineMessage, RobotDevice, StartingConfig } from '../protocol';
import type { Control, Frame, Layout, Pose, Scene, Setup } from '../scene';
import { numberIn } from './geometry';
import { Round } from './Round';

export interface WorldOptions {
  scene: Scene;
  devices: RobotDevice[];
  seed?: number;
  tell(message: EngineMessage): void;
  /** The scene has been laid out again. */
  onSetup?(setup: Setup): void;
}

/** The choice of that name if there is one, else the first. */
function choose<T>(choices: Record<string, T> = {}, wanted: unknown): [string, T] | [] {
  const entries = Object.entries(choices);
  // Without any choices both parts come out undefined, and the caller's defaults apply.
  return entries.find(([name]) => name === wanted) ?? entries[0] ?? [];
}

/** A scene that takes commands and goes on in fixed steps. It needs no page; the physics must have been loaded. */
export class World {
  /**
   * Empty means that nothing was chosen, which gives the first activity and the first place of the
   * scene.
   */
  private config: StartingConfig = {};
  private maze = DefaultMaze;
  private picture: Uint8ClampedArray | null = null;
  private isReady = false;
  private setup!: Setup;
  /**
   * Replaced by each layout. Whoever keeps a reference to an earlier one looks at a world that no
   * longer moves.
   */
  round!: Round;

  constructor(private readonly options: WorldOptions) {
    this.layOut();
    options.tell({ kind: 'loaded' });
    // A competition waits to hear how it is set up.
    if (!options.scene.competition) this.setReady(true);
  }

  private setReady(isReady: boolean): void {
    // Readiness is told when it changes, not each time it is set.
    if (isReady === this.isReady) return;
    this.isReady = isReady;
    this.options.tell({ kind: 'ready', isReady });
  }

  private layOut(): void {
    const { scene, devices, seed = 1, tell, onSetup } = this.options;
    const [activityName, activity] = choose(scene.activities, this.config.activity_id);
    const [placeName, place] = choose(scene.places, this.config.robot_starting_location);
    const maze = scene.rules === 'maze' ? mazeLayout(this.maze) : undefined;
    // Later spreads win: the chosen place overrides the zeros, and the start of a maze overrides
    // the place.
    const start: Pose = { x: 0, y: 0, heading: 0, ...place, ...maze?.start };
    const facing = this.config.robot_starting_orientation;
    // An orientation of 0 is a valid choice and must count, hence the test of the type instead of
    // truthiness.
    if (typeof facing === 'number' && Number.isFinite(facing)) start.heading = facing;
    const layouts: Partial<Layout>[] = [scene, activity ?? {}, maze ?? {}];
    // The configuration holds the names that were really used. If an unknown activity was asked
    // for, the name of the first one stands here.
    this.setup = {
      paints: layouts.flatMap(({ paints = [] }) => paints),
      things: layouts.flatMap(({ things = [] }) => things),
      zones: layouts.flatMap(({ zones = [] }) => zones),
      config: {
        playground_id: scene.playgroundId,
        activity_id: activityName,
        robot_starting_location: placeName,
        robot_starting_orientation: start.heading,
        playground_specific_data: {},
      },
      maze: this.maze,
      showsPicture: scene.picture === true || (scene.picture !== undefined && scene.picture === activityName),
    };
    // The very first layout has no round yet. Later ones release the old physics before new ones
    // are made.
    this.round?.physics.free();
    this.round = new Round(scene, this.setup, start, devices, seed, tell);
    // The new round has a floor of its own, so the picture must be handed over again.
    this.showPicture();
    onSetup?.(this.setup);
    this.round.report();
  }

  private showPicture(): void {
    this.round.floor.picture = this.setup.showsPicture ? this.picture : null;
  }

  /** A program cannot go on in a scene that is laid out again under it. */
  private startOver(): void {
    // Asked before the halt, as long as the round still knows that it was running.
    if (this.round.isRunning) this.options.tell({ kind: 'requestStop' });
    this.round.halt();
    this.round.report();
    this.layOut();
  }

  private reset(): void {
    // A competition that has not been configured stays unready through a reset, and then no ready
    // message is sent at all.
    const wasReady = this.isReady;
    this.setReady(false);
    this.startOver();
    this.setReady(wasReady);
  }

  receive(command: EngineCommand): void {
    if ('device' in command) {
      // Ends a moment and nothing more: it gets no answer and prompts no report.
      if (command.device === 'program' && command.command === 'momentOver') {
        const { param } = command;
        this.round.endMoment(numberIn(param, 'id'), numberIn(param, 'rest'));
        return;
      }
      if (command.device === 'program') this.onProgram(command);
      else this.round.obey(command);
    } else {
      const name = 'action' in command ? command.action : command.command;
      if (name === 'starting_config') this.setUp(command.data);
      if (name === 'maze') this.setMaze(command.data);
      // Answered whatever the name was, also when the data was refused.
      this.round.answer({ device: command.type, command: name, id: command.id });
    }
    this.round.reportPromptly();
  }

  private onProgram(command: DeviceCommand): void {
    if (command.command === 'start' && !this.round.isRunning) {
      const { rules, hasRun, outcome } = this.round;
      // A game is laid out anew after any run. Elsewhere this takes an outcome, so otherwise the
      // robot goes on from where it stands.
      if ((rules?.isGame && hasRun) || outcome) this.layOut();
      this.round.start();
    }
    if (command.command === 'stop') this.round.stop();
    if (command.command === 'hold') this.round.hold();
    if (command.command === 'goOn') this.round.isHeld = false;
    if (command.command === 'reset') this.reset();
    // The round is looked up again here, because start and reset may have replaced it.
    this.round.answer(command);
  }

  /** A configuration that was made for another scene counts as none. */
  private setUp(data: unknown): void {
    // Object turns null or undefined into an empty object, so reading the id cannot throw.
    const given: StartingConfig = Object(data);
    const config = given.playground_id === this.options.scene.playgroundId ? given : {};
    // Receiving the same configuration twice must not throw the robot back to its start. The
    // comparison is of text, so another order of keys counts as a change.
    if (JSON.stringify(config) !== JSON.stringify(this.config)) {
      this.config = config;
      this.startOver();
    }
    this.setReady(true);
  }

  private setMaze(maze: unknown): void {
    if (!isMaze(maze) || maze === this.maze) return;
    this.maze = maze;
    this.startOver();
  }

  /** What the user changes here is told, so that the project can keep it. */
  control(control: Control): void {
    const { tell } = this.options;
    switch (control.control) {
      case 'reset':
        tell({ kind: 'requestReset' });
        this.reset();
        break;
      case 'setUp':
        this.setUp(control.config);
        tell({ kind: 'startingConfig', config: this.setup.config });
        break;
      case 'editMaze':
        this.setMaze(control.maze);
        // Tells the maze in force, which is the old one if the edit was refused.
        tell({ kind: 'projectData', maze: this.maze });
        break;
      case 'picture':
        // Kept even while the scene shows no picture, so a later layout that does can use it. The
        // round goes on undisturbed.
        this.picture = control.dots;
        this.showPicture();
        this.round.report();
    }
  }

  get isAwaitingProgram(): boolean {
    return this.round.isAwaitingProgram;
  }

  /** Answers false when all is at rest. */
  step(): boolean {
    return this.round.step();
  }

  frame(): Frame {
    return this.round.frame();
  }
}

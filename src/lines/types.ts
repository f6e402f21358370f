/** What a product line can do, as the core asks it. A description holds literals and loaders, and imports only types and `shared/`. */
import type { ToolboxBuilder } from '@pelmora/blockeditor-component';
import type { RobotApi } from '@pelmora/robot-api';
import type { BuiltInCamera, LineDevices } from '@pelmora/robot-config';
import type { AIVisionSerialInterface } from '@pelmora/robot-config/AIVisionUtility';
import type { TextLanguage } from '@pelmora/statements';
import type { ComponentType } from 'react';
import type { AppStateRecord } from '../AppInfo';
import type { TutorialRecord } from '../data/TutorialsData';
import type { ProcessorName } from '../ErrorProcessor';
import type { InterfaceClass } from '../HardwareInterface/HWInterface';
import type { HelpEntry } from '../HelpSystem/helpTexts';
import type { BlockSpec, Palette } from '../HelpSystem/programs';
import type { JSInterpreterObject } from '../jsinterpreter/JSInterpreter';
import type { MonitorLine } from '../MonitorSystem/rows';
import type { TextKey } from '../textKeys';

export type LineId = 'dibbit' | 'kelda' | 'mibo' | 'torra' | 'pello' | 'sarvik' | 'flenn' | 'lumora';
/** The workcell's arm is a second robot of Torra's line. */
export type RobotId = LineId | 'wendal';
export type ProjectKind = 'blocks' | 'cpp' | 'python';
export type { TextLanguage };
export type ProgramLanguage = 'cpp' | 'python' | 'js';

/** Fetches a part of the program. It may fail, as networks do, and can then be called again. */
export type Load<T> = () => Promise<T>;
export type View = Load<ComponentType<{ isShowing: boolean }>>;

export interface ProductLine {
  languages: string[];
  /** Its own texts, beside those that all lines share: webapp/locales/<language>/lines/<name>.json. */
  texts: string[];
  /** Where Learn leads: a page of the knowledge base, or the curriculum site. Else the knowledge base's start page. */
  learn?: { article: string } | 'curriculum';
  /** By hardware target. */
  robots: { brain: Robot & { id: LineId }; arm?: Robot };
  /** The simulator edition: nothing can be connected, and the playground says which robot it is. */
  virtualOnly?: boolean;
  /** The robot keeps programs and runs them itself; it prints to the console, and reads there what people type. */
  keepsPrograms?: boolean;
  /** Its controller comes in two generations, and a project is for one of them. The first knows no Python. */
  generations?: boolean;
  /** In place of plugged-in devices, a project has colours, pictures and sounds of its own, which its programs name. */
  ownMedia?: {
    /** What the commands that move the whole robot are headed with: a text's key. */
    motion: TextKey;
    /** The built-in sounds that it can play, where not all. */
    sounds?: 'numbers';
  };
  /** Programs may name sound files of the project, which go to the robot with them. */
  takesSoundFiles?: boolean;
  /** What people plug the cable into, where it is not a brain. */
  cableGoesTo?: 'robot' | 'handheld';
  /** Beside the brain there is a handheld controller, whose firmware this program can bring back, or only explain. */
  handheld?: 'recovered' | 'explained';
  /** Its AI camera is of a make of its own, and takes no other's firmware. */
  ownCamera?: boolean;
  /** Its AI camera is a part of the robot. */
  builtInCamera?: BuiltInCamera;
  /** Its help has pages on the help site, where one is set. */
  hasHelpSite?: boolean;
  /** How it looks: its sign on paper, and whether its blocks have the quiet colours too. */
  logo: string;
  hasQuietTheme?: boolean;
  /** The playgrounds that its virtual robots are offered, by the beginning of their name. */
  playgrounds?: RegExp;
  /**
   * The robot flies. Its controller lands it whenever a program ends: after the last block, by Stop or by an error. What
   * people are told, and the stand-in, follow that. It moves only between these blocks, which begin and end a flight.
   */
  flies?: [takeoff: string, landing: string];
  /** How it reaches its robot: from a browser or the desktop shell, and from a phone or tablet app. */
  platform: { page?: Load<InterfaceClass>; app?: Load<InterfaceClass> };
  /** Connect the ports that projects need. The first project waits for them, so they are small. */
  joins?: Load<void>[];
  /** Begin to follow the robot, or to warm up a runtime. Nobody waits for them. */
  follows?: Load<void>[];
  /** The port of its AI camera; nothing on a host that cannot reach one. */
  camera?: Load<AIVisionSerialInterface | undefined>;
  /** What the window shows beside the program on this line only. */
  beside?: View;
  tutorials?: Load<TutorialRecord[]>;
  /** In place of the others while the robot is a virtual one: it has nothing to plug in, to connect or to download. */
  playgroundTutorials?: Load<TutorialRecord[]>;
}

export interface Robot {
  /** Begins the extensions of its files, and names the folder of its default projects. */
  id: RobotId;
  kinds: ProjectKind[];
  startHat: string;
  blocks?: Load<BlockSet>;
  devices?: Load<LineDevices>;
  generate?: Load<Generate>;
  /** With it come text projects, the code viewer and blocks that hold Python. The line then names the texts "text". */
  text?: Load<TextSupport>;
  /** What its Python calls the start of a thread and the end of a program, where not as most robots do. */
  python?: { startThread: string; stopProgram: string };
  /** Its Python has the module `random`; a controller has only `urandom`. */
  hasRandom?: boolean;
  /** Reads the errors of its Python, where that runs inside the page. */
  errors?: ProcessorName;
  /** Its colour sensor knows the colours between the plain ones too. */
  seesColorWheel?: boolean;
  /** Its commands are long, and so the list of them is wide. */
  hasLongCommands?: boolean;
  /** Further default text projects: <id>/<language>_<template>.json. */
  templates?: string[];
  /** What stands behind Start, Step and Stop for this kind of project. */
  runner?(state: AppStateRecord): RunnerChoice;
  /** Runs JavaScript against the robot step by step. No button starts it. */
  stepwiseRunner?: Load<JSInterpreterObject>;
  panels: Partial<Record<PanelName, View>>;
  /** Without it, no monitor is offered: all that is known of a running program is what it prints. */
  monitor?: Load<MonitorLine>;
  /** Where only some of its projects have values to watch. */
  hasLiveValues?(state: AppStateRecord): boolean;
  help: Load<HelpSource>;
  /** Its examples are static/sample_files/sampleFilesData<examples>.json. */
  examples: string;
}

/** Two places in the top bar, left of the run buttons, and the Drive tab beside the program; the others are displays of the side panel. */
export type PanelName = 'robot' | 'toolbar' | 'devices' | 'teachPendant' | 'control' | 'drive';

export interface BlockSet {
  /** Registers every block type. Done again, it replaces them. */
  create(): void;
  toolbox: ToolboxBuilder;
  /** Beside the devices. */
  things?(): NamedThings[];
}

/** What the user has made and blocks can name, such as the colours that a camera was taught. */
export interface NamedThings {
  /** The project, or the device that knows them. */
  owner: object;
  /** The field in which blocks name them. */
  field: string;
  /** Each with what stays the same when it gets another name. */
  names: (readonly [id: string, name: string])[];
  /** Only blocks that name this camera mean them. */
  camera?: string;
}

/** What a robot's help says about its blocks. */
export interface HelpSource {
  /** Missing parts come from `common`, the text that all lines share. Undefined for an unknown block. */
  entry(type: string, common?: HelpEntry): Promise<HelpEntry | undefined>;
  /** The scripts of a small program that uses the block. */
  example(type: string, palette: Palette): BlockSpec[][];
}

/** The whole program of the blocks in the editor, or nothing when there is none; then the reason has been shown. */
export type Generate = (language: ProgramLanguage, highlight?: boolean) => string | undefined;

/** What the code editor needs of a robot. Each answer is for the project that is open. */
export interface TextSupport {
  /** Colours, completion, the command toolbox and its help are made from it. */
  api(): RobotApi;
  /** What the generated region of a source holds: imports, devices, and all else that a program can count on. */
  header(language: TextLanguage): string;
  /** What the blocks make below that. Throws where they make no program. */
  blocks(language: TextLanguage): string;
  /** Registers the generators of the blocks. */
  setUp(): void;
}

export interface RunnerChoice {
  /** The same function for the same runner: it is called once, and the runner is kept. */
  load: Load<Runner>;
  /** Step is shown. */
  steps: boolean;
  /** Programs get onto the robot with Download. There they start at once, or wait for Start. */
  downloads?: 'starts' | 'waits';
}

/**
 * `paused`: a stepped run waits. `finished`: no block is left, but the robot may still move, so Stop stays. `stopped`: the
 * run is over. `running`: a program runs that nobody started here. `changed`: `isReady`, `canStep` or `canStop` may answer
 * otherwise now.
 */
export type RunReport = 'running' | 'paused' | 'finished' | 'stopped' | 'changed';
/** `messageKey` is there when people need to be told why. */
export type RunListener = (what: RunReport, messageKey?: TextKey) => void;

export interface Runner {
  /** Its robot is there and takes a program. */
  isReady(): boolean;
  /** Lets the person choose a robot, and says why if none comes. Called inside the click. */
  connect(signal?: AbortSignal): Promise<boolean>;
  /**
   * Loads the open program, or compiles and downloads it. Answers false when there is nothing to start and people know why.
   * The signal comes with Stop.
   */
  prepare(signal: AbortSignal): Promise<boolean>;
  /** Runs what was prepared, or lets a stepped run go on. */
  start(): void;
  step?(): void;
  /** Whether this program can run one block at a time; yes, if left out. */
  canStep?(): boolean;
  /** Stop is offered although no run is known, as for a controller that can be started by its own buttons. */
  canStop?(): boolean;
  /** At once: it waits for nothing. When another project comes (`isReplaced`), what waits for that one goes on. */
  stop(isReplaced?: boolean): void;
  onReport(hear: RunListener): () => void;
}

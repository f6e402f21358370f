// @vitest-environment jsdom
/** Whole programs as blocks, with the texts that they become: a change of a generator shows here as a diff. */
import { readFileSync } from 'node:fs';
import { type ConfigurableLine, defaultAIVisionSettings, GyroTypes } from '@pelmora/robot-config';
import { afterEach, expect, test } from 'vitest';
import { type AppStateRecord, appState } from '../../src/AppInfo';
import keldaLine from '../../src/lines/kelda';
import miboLine from '../../src/lines/mibo';
import torraLine from '../../src/lines/torra';
import type { ProductLine } from '../../src/lines/types';
import { openProgram } from '../judges/openProgram';
import { addDevice, emptyRobot } from '../robots/configured';

/**
 * The state of the app is shared by all tests here, so what a program sets is put back after each
 * of them.
 */
const usual = appState.getAppState();
afterEach(() => appState.setAppState(usual));

const lines: Partial<Record<ConfigurableLine, ProductLine>> = {
  Kelda: keldaLine,
  Torra: torraLine,
  Mibo: miboLine,
};

/**
 * The ports are handed on in the order given. Programs with an inertial or a smart gyro name a
 * third port, the others only two.
 */
const drivetrain = (gyroType: string, ...ports: number[]) =>
  addDevice('Drivetrain', ports, { setting: { gyroType } });

/**
 * The key of a program in the table below is also the name of its XML file and of its snapshots.
 */
interface Program {
  line: ConfigurableLine;
  state?: Partial<AppStateRecord>;
  /** Both, where none is named. */
  only?: 'cpp' | 'python';
  /**
   * Runs on a robot that has just been emptied, and before the blocks are made, so that these can
   * depend on the devices.
   */
  configure(): void;
}

const programs: Record<string, Program> = {
  'kelda-match': {
    line: 'Kelda',
    configure() {
      drivetrain(GyroTypes.inertial, 1, 10, 3);
      addDevice('Motor', [8], { name: 'Lift' });
      // `left` refers to the motor of the line before by its name.
      addDevice('Controller', [], { name: 'Controller1', setting: { drive: 'tank', left: 'Lift' } });
    },
  },
  'kelda-follow': {
    line: 'Kelda',
    configure() {
      drivetrain(GyroTypes.none, 1, 10);
      // The settings travel as a JSON text: the defaults, with tags switched on.
      addDevice('AIVision', [5], {
        setting: { config: JSON.stringify({ ...defaultAIVisionSettings(), tags: true }) },
      });
    },
  },
  'torra-maze': {
    line: 'Torra',
    configure() {
      drivetrain(GyroTypes.none, 1, 6);
      addDevice('Distance', [4]);
      addDevice('Bumper', [1]);
    },
  },
  'torra-workcell': {
    line: 'Torra',
    configure() {
      addDevice('Arm', [10]);
      addDevice('SignalTower', [6]);
      addDevice('Pneumatic', [3]);
    },
  },
  'wendal-pick': { line: 'Torra', state: { hardwareTarget: 'arm' }, only: 'python', configure() {} },
  'mibo-claw': {
    line: 'Mibo',
    configure() {
      drivetrain(GyroTypes.integrated, 1, 6);
      addDevice('TouchLED', [2]);
      addDevice('Color', [3]);
      addDevice('Motor', [4], { name: 'Claw' });
    },
  },
  'mibo-square': {
    line: 'Mibo',
    state: { targetGen: 'First' },
    only: 'cpp',
    configure: () => drivetrain(GyroTypes.smart, 1, 6, 4),
  },
};

// The order matters: state, empty robot, devices, blocks, and only then the program, whose XML can
// be opened only when its block types exist.
test.each(Object.entries(programs))('%s', async (name, { line, state = {}, only, configure }) => {
  await appState.setAppState(state);
  await emptyRobot(line, { generation: state.targetGen });
  configure();
  // Only `wendal-pick` names a hardware target, so the others take the robot called `brain`.
  const robot = lines[line]?.robots[state.hardwareTarget ?? 'brain'];
  (await robot?.blocks?.())?.create();
  const generate = await robot?.generate?.();
  openProgram(readFileSync(`${import.meta.dirname}/${name}.xml`, 'utf8'));
  // Without `only`, `kelda-match` is compared with `kelda-match.cpp` and `kelda-match.py`;
  // `wendal-pick` has the Python file alone.
  for (const language of only ? [only] : (['cpp', 'python'] as const))
    await expect(generate?.(language)).toMatchFileSnapshot(`${name}.${language === 'cpp' ? 'cpp' : 'py'}`);
});

/*
 * Checks what PlaygroundLink sends to the simulator for different scenes and projects. A fake
 * simulator records the calls and reports whatever scene the tests put into a shared variable, so
 * each test sets the scene before it calls a handler or fires an event. The projects are plain
 * objects with just the fields the link needs. One test runs a real World to obtain
 * configurations, and the last goes through the event system instead of calling handlers directly.
 */
import { DefaultMaze } from '@pelmora/playground-engine';
import { beforeEach, expect, test, vi } from 'vitest';
import { scenes } from '../../../packages/playground-engine/scenes';
import { loadPhysics } from '../../../packages/playground-engine/world/physics';
import { World } from '../../../packages/playground-engine/world/World';
import { MODALCONTROL } from '../../controls/dialogs';
import { simulatorPort } from '../../controls/simulator';
import { GlobalEventSystem } from '../../GlobalEventSystem';
import { PlaygroundLink } from './PlaygroundLink';

/**
 * Read through a function at each call, so a test can change the scene after the simulator is
 * connected.
 */
let scene = '';
const simulator = {
  getSceneName: () => scene,
  sendMazeData: vi.fn(),
  sendImageData: vi.fn(),
  sendPlaygroundConfig: vi.fn(),
  promptPlaygroundSelection: vi.fn(),
  forgetPlaygroundSelection: vi.fn(),
  getDiagnostics: vi.fn(),
};
// Once is enough for all tests, since the link asks the port for its simulator at each use.
simulatorPort.connect(simulator);

/**
 * The given data is spread last and replaces the empty defaults.
 */
const newProject = (data: object = {}) => ({
  mode: 'Blocks' as const,
  mazeData: undefined as { mazeData: string } | undefined,
  playgroundConfig: undefined,
  canvasImage: undefined,
  makeDirty: vi.fn(),
  ...data,
});

// The fake simulator is shared, so calls left from one test would spoil the exact call lists of
// the next.
beforeEach(() => vi.clearAllMocks());

test("the maze playground gets the project's maze, the default without one, and a word for a damaged one", () => {
  scene = 'BrickwindPlus';
  const maze = '1'.repeat(289);
  new PlaygroundLink(newProject({ mazeData: { mazeData: maze } })).handleWorldLoaded();
  new PlaygroundLink(newProject()).handleWorldLoaded();
  const alert = vi.spyOn(MODALCONTROL, 'alert').mockImplementation(() => {});
  const damaged = newProject({ mazeData: { mazeData: '8' } });
  new PlaygroundLink(damaged).handleWorldLoaded();
  // Three projects but two calls: the damaged maze is not sent, nor is the default in its place.
  // It costs one alert and is removed from the project.
  expect(simulator.sendMazeData.mock.calls).toEqual([[maze], [DefaultMaze]]);
  expect(alert).toHaveBeenCalledTimes(1);
  expect(damaged.mazeData).toBeUndefined();
});

test('a skills playground always gets one configuration, an empty one too', () => {
  scene = 'MINSTER25';
  new PlaygroundLink(newProject()).handleWorldLoaded();
  expect(simulator.sendPlaygroundConfig.mock.calls).toEqual([[null]]);
});

/**
 * Scenes without a playgroundId have no configuration to set up and are left out.
 */
const settable = Object.values(scenes).filter(({ playgroundId }) => playgroundId);
test.each(settable)('$name is as people have set it up when their project opens again', async (settings) => {
  scene = settings.name;
  await loadPhysics();
  const kept = vi.fn();
  const world = new World({
    scene: settings,
    devices: [],
    // The world tells other things too; only starting configurations are recorded.
    tell: (message) => message.kind === 'startingConfig' && kept(message.config),
  });
  world.control({ control: 'setUp', config: { playground_id: settings.playgroundId } });
  const [playgroundConfig] = kept.mock.calls[0]!;
  new PlaygroundLink(newProject({ playgroundConfig })).handleWorldLoaded();
  // Fails if the link's validator refuses what the world itself produced, or if the scene is in
  // neither list of playgrounds that take a configuration.
  expect(simulator.sendPlaygroundConfig.mock.calls).toEqual([[playgroundConfig]]);
});

test('the virtual Dibbit shows the picture again after its first reset, but not after one by the user', () => {
  scene = 'VirtualDibbit';
  const project = newProject({ canvasImage: 'data:', playgroundConfig: { activity_id: 'custom' } });
  const link = new PlaygroundLink(project);
  link.listen();
  const fire = (
    name: 'RequestReset' | 'WorldReady' | 'WorldLoaded' | 'WorldImageClear',
    ...args: [] | [boolean]
  ) => GlobalEventSystem.fireEvent(`LumoraWindow.${name}`, ...args);
  // Round one: the first reset is ignored and the picture is sent. Round two: the reset holds back
  // the next ready event, so the count stays 1. Round three has no reset, and the picture goes out
  // a second time.
  for (const sent of [1, 1, 2]) {
    if (sent === 1) fire('RequestReset');
    fire('WorldReady', true);
    expect(simulator.sendImageData).toHaveBeenCalledTimes(sent);
  }
  link.removeWorldListeners();
  // With the listeners gone, the event must not clear the picture; while listening it would have
  // become undefined.
  fire('WorldImageClear');
  expect(project.canvasImage).toBe('data:');
});

/*
 * Runs small block programs on a VirtualMachine under fake timers and checks what becomes of the
 * sprites, then how an extension is described and how costumes, canvases and sounds are loaded.
 * The sprite tests go through `onStage`, which builds, installs and starts the scripts; `pass`
 * then lets time go by before the state is read. The asset tests need no machine: plain objects
 * play the storage and the renderer, and the id of an asset decides whether its picture can be
 * read.
 */
import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest';
import { pass } from '../../../tests/clock';
import { BUBBLE_STATE, type Bubble } from '../blocks/looks';
import { BlockType, type ExtensionInfo } from '../extension-support/types';
import { type BlockNode, block, buildProgram } from '../program-builder';
import { VirtualMachine } from '../virtual-machine';
import type { Asset, AssetStorage, Costume, SkinMaker } from './assets';
import { canvasPool, deserializeSound, loadCostumeFromAsset } from './load-assets';
import { Sprite } from './sprite';

/**
 * Heads each script, so that one call of `startHats` sets them all going.
 */
const HAT = 'event_whenbroadcastreceived';

// The fake clock has to be in place before a machine is made, or its waits would run in real time.
beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

/**
 * Stands in for the extension that `installTargets` is given to load. It has an id and no blocks.
 */
class NoBlocks {
  getInfo = () => ({ id: 'none' });
}

/** A stage, and on it a sprite with three costumes whose scripts have just begun. */
async function onStage(...scripts: BlockNode[][]) {
  const vm = new VirtualMachine();
  const { runtime } = vm;
  // The first clone of a sprite is its original, so stage and fox are both originals here.
  const stage = new Sprite(runtime, 'Stage').createClone({ isStage: true });
  const { blocks } = buildProgram(runtime, ...scripts.map((script) => [block(HAT), ...script]));
  const fox = new Sprite(runtime, 'Fox', blocks).createClone();
  // The third costume is named "1" so that a name can be told from a number.
  for (const name of ['sits', 'runs', '1']) fox.addCostume({ name });
  await vm.installTargets([fox, stage], { id: 'none', load: async () => NoBlocks }, true);
  // Targets made by `createClone` are not yet in the runtime. Hats are started after the
  // installation, when their scripts can be found.
  runtime.startHats(HAT);
  return { runtime, stage, fox, said: () => fox.getCustomState<Bubble>(BUBBLE_STATE)?.text };
}

// Each row gives a script and the properties it must leave behind. 270 degrees become 270 - 360 =
// -90. A left turn of 90 from the initial 90 points up, so 7 steps change only y. From y = 5 the
// mouse lies straight below, at 180. Costume "1" is the one of that name, at index 2, not the
// first. Number 5 of three costumes is index 4, which wraps to 1.
test.each<[string, BlockNode[], object]>([
  ['turns round', [block('motion_pointindirection', { DIRECTION: 270 })], { direction: -90 }],
  [
    'walks where it points',
    [block('motion_turnleft', { DEGREES: 90 }), block('motion_movesteps', { STEPS: 7 })],
    { x: 0, y: 7 },
  ],
  [
    'points at the mouse',
    [block('motion_sety', { Y: 5 }), block('motion_pointtowards', { TOWARDS: '_mouse_' })],
    { direction: 180 },
  ],
  ['takes a name before a number', [block('looks_switchcostumeto', { COSTUME: '1' })], { currentCostume: 2 }],
  ['counts costumes round', [block('looks_switchcostumeto', { COSTUME: 5 })], { currentCostume: 1 }],
  [
    'fades no further than away',
    [block('looks_changeeffectby', { EFFECT: 'GHOST', CHANGE: 150 })],
    { effects: { ghost: 100 } },
  ],
  [
    'pans no further than left',
    [block('sound_changeeffectby', { EFFECT: 'pan', VALUE: -150 })],
    { soundEffects: { pan: -100 } },
  ],
])('a sprite %s', async (_, script, expected) => {
  const { fox } = await onStage(script);
  await pass(20);
  expect(fox).toMatchObject(expected);
});

test('a glide is half done after half its time', async () => {
  const { fox } = await onStage([block('motion_glidesecstoxy', { SECS: 1, X: 100, Y: 0 })]);
  // Slightly over half of the second, so x is near 50 but not exactly there. A precision of -1
  // accepts less than 5 to either side.
  await pass(505);
  expect(fox.x).toBeCloseTo(50, -1);
  await pass(600);
  expect(fox.x).toBe(100);
});

// The first bubble lasts until 1 s and the second until 2 s, but "later" is said at 1.5 s. The end
// of the second must not wipe it out.
test('a bubble goes after its time, unless something else was said since', async () => {
  const later = [block('control_wait', { DURATION: 1.5 }), block('looks_say', { MESSAGE: 'later' })];
  const sayFor = block('looks_sayforsecs', { MESSAGE: 1 / 3, SECS: 1 });
  const { said, runtime } = await onStage([sayFor, sayFor], later);
  await pass(900);
  // A bubble shows 1/3 with two decimals.
  expect(said()).toBe('0.33');
  await pass(2000);
  expect(said()).toBe('later');
  runtime.stopAll();
  expect(said()).toBe('');
});

test('questions are asked one after the other', async () => {
  const ask = (QUESTION: string) => block('sensing_askandwait', { QUESTION });
  const { said, runtime, fox } = await onStage(
    [ask('x?'), block('motion_setx', { X: block('sensing_answer') })],
    [ask('y?')],
  );
  await pass(20);
  expect(said()).toBe('x?');
  // Answers the first question only. The waiting script goes on with 12 as its x, and only then
  // does the second question appear.
  runtime.emit('ANSWER', '12');
  await pass(20);
  expect([fox.x, said()]).toEqual([12, 'y?']);
});

// Of 310 attempts 300 succeed: with the stage and the original that makes 302 targets.
test('clones stand behind their original, have their own variables, are limited, and go with Stop', async () => {
  const clone = block('control_create_clone_of', { CLONE_OPTION: '_myself_' });
  const { runtime, fox, stage } = await onStage([
    block('data_addtolist', { ITEM: 1 }, { LIST: { id: 'bag' } }),
    ...Array(310).fill(clone),
  ]);
  await pass(500);
  const { executableTargets: order } = runtime;
  expect([order.length, order[0] === stage, order.at(-1) === fox]).toEqual([302, true, true]);
  // The clone was made after the item was added, so it has an equal list, but it must be another
  // array: a shared one would let a clone change its original.
  expect(order[1]?.variables.get('bag')?.value).toEqual([1]);
  expect(order[1]?.variables.get('bag')?.value).not.toBe(fox.variables.get('bag')?.value);
  runtime.stopAll();
  // There is room for clones again, so `undefined` comes from the stage's refusal to be cloned and
  // not from the limit.
  expect([runtime.targets.length, runtime.clonesAvailable(), stage.makeClone()]).toEqual([
    2,
    true,
    undefined,
  ]);
});

test('a duplicate runs its own blocks on its own variables, which hide none of the stage', async () => {
  const { runtime, fox, stage } = await onStage([
    block('data_changevariableby', { VALUE: 1 }, { VARIABLE: { id: 'n' } }),
  ]);
  await pass(20);
  const copy = await fox.duplicate();
  // The clash of names has to exist before `fixUpVariableReferences` runs. It has another id but
  // the same name "n", so the copy's variable becomes "Fox2: n".
  stage.createVariable('other', 'n', '');
  runtime.addTarget(copy);
  copy.fixUpVariableReferences();
  // Starts the copy's scripts alone. The copy took over the value 1 and counts to 2, while the fox
  // stays at 1.
  runtime.startHats(HAT, {}, copy);
  await pass(20);
  const values = [fox, copy, stage].flatMap(({ variables }) =>
    [...variables.values()].map(({ name, value }) => [name, value]),
  );
  expect(values).toEqual([
    ['n', 1],
    ['Fox2: n', 2],
    ['n', 0],
  ]);
});

test('a sprite keeps its costume while the others are moved or deleted', async () => {
  const { fox } = await onStage();
  const worn = () => fox.toJSON().costume?.name;
  fox.setCostume(1);
  // A target far past the end puts "sits" last. The order is now runs, 1, sits, and the worn
  // costume has moved to index 0.
  fox.reorderCostume(0, 99);
  expect(worn()).toBe('runs');
  // -1 wraps to the last costume, "sits". Once that is deleted, the new last one, "1", is worn.
  fox.setCostume(-1);
  fox.deleteCostume(2);
  expect(worn()).toBe('1');
  fox.deleteCostume(0);
  // The only costume left cannot be deleted: the call answers `undefined` and "1" stays on.
  expect([fox.deleteCostume(0), worn()]).toEqual([undefined, '1']);
});

test('an extension becomes a category with its buttons, menus, pictures and fields', () => {
  const { runtime, extensionManager } = new VirtualMachine();
  // Reassigned below, so that the same menu can be opened once with an item and once without.
  let places = ['home'];
  class Paint {
    places = () => places;
    getInfo = (): ExtensionInfo => ({
      id: 'paint',
      blocks: [
        { opcode: 'new', blockType: BlockType.BUTTON, text: 'A "list"', func: 'MAKE_A_LIST' },
        {
          opcode: 'dot',
          blockType: BlockType.COMMAND,
          text: '[PEN] dot',
          arguments: { PEN: { type: 'image', dataURI: 'pen' } },
        },
      ],
      menus: { inks: ['red', { text: 'Sky', value: 'blue' }], places: 'places' },
      customFieldTypes: { dial: { output: 'Number', outputShape: 2, implementation: 'a dial' } },
    });
  }
  // Listens before the loading starts, because the event is sent while the extension loads.
  const fields = vi.fn();
  runtime.on('EXTENSION_FIELD_ADDED', fields);
  return extensionManager.loadExtension({ id: 'paint', load: async () => Paint }).then(() => {
    const [category] = runtime.categories;
    // A fixed menu has its options as an array, a menu named after a method has a function that
    // asks anew at each call.
    const [inks, dynamic] = category!.menus.map(
      ({ json }) => (json.args0 as { options: () => unknown }[])[0]!.options,
    );
    expect(category?.blocks).toMatchObject([
      { xml: '<button text="A &quot;list&quot;" callbackKey="MAKE_A_LIST"></button>' },
      { json: { type: 'paint_dot', message0: '%1 dot', args0: [{ type: 'field_image', src: 'pen' }] } },
    ]);
    // Options are pairs of label and value. A plain string serves as both.
    expect([inks, dynamic?.()]).toEqual([
      [
        ['red', 'red'],
        ['Sky', 'blue'],
      ],
      [['home', 'home']],
    ]);
    places = [];
    expect(dynamic).toThrow('Extension menu returned no items: places');
    expect(fields).toHaveBeenCalledWith({ name: 'field_paint_dial', implementation: 'a dial' });
  });
});

describe('assets', () => {
  const svg = { runtimeFormat: 'svg' };
  // The text of an asset is its own id, which lets the fake renderer below decide by id what is
  // readable.
  const asset = (assetId: string, dataFormat = 'svg') =>
    ({ assetId, dataFormat, assetType: svg, decodeText: () => assetId }) as Asset;
  const storage: AssetStorage = {
    AssetType: { ImageVector: svg, ImageBitmap: { runtimeFormat: 'png' }, Sound: { runtimeFormat: 'wav' } },
    defaultAssetId: { ImageVector: 'plain', ImageBitmap: 'grey' },
    get: asset,
    // Bytes [7] give the id "of7", which shows that an asset was made from the file.
    createAsset: (_type, format, bytes) => asset(`of${bytes}`, format),
  };

  test('a picture that cannot be read gives way to the default one, and is remembered', async () => {
    const renderer = {
      // "plain" gives skin 1; "torn" is no JSON, so parsing it throws as a damaged picture would.
      createSVGSkin: (text: string) => (text === 'plain' ? 1 : JSON.parse(text)),
      getSkinSize: () => [4, 6],
      getSkinRotationCenter: () => [2, 3],
    } as unknown as SkinMaker;
    const costume: Costume = {
      name: 'torn',
      asset: asset('torn'),
      dataFormat: 'svg',
      rotationCenterX: 9,
      rotationCenterY: 9,
    };
    // Without a renderer nothing reads the picture, so the damage goes unnoticed. A copy is loaded
    // to leave `costume` as it is for the next call.
    expect(await loadCostumeFromAsset({ ...costume }, { storage })).toEqual({ ...costume, assetId: 'torn' });
    // The default picture brings its own centre, 2, while `broken` keeps the 9 of the costume that
    // failed.
    expect(await loadCostumeFromAsset(costume, { storage, renderer })).toMatchObject({
      ...{ md5: 'plain.svg', skinId: 1, rotationCenterX: 2, bitmapResolution: 1 },
      broken: { md5: 'torn.svg', rotationCenterX: 9 },
    });
  });

  // A readable bitmap keeps the costume's centre of 9; the default one takes 2 from the renderer.
  test.each([
    ['photo', { skinId: 7, rotationCenterX: 9, assetId: 'photo' }],
    ['torn', { skinId: 1, rotationCenterX: 2, assetId: 'grey', broken: { md5: 'torn.png' } }],
  ])('the bitmap "%s" is worn, or the default bitmap in its place', async (id, expected) => {
    const skins: Record<string, number> = { photo: 7, grey: 1 };
    const renderer = {
      createBitmapSkin: async ({ assetId }: Asset) => skins[assetId] ?? Promise.reject(new Error('torn')),
      getSkinSize: () => [4, 6],
      getSkinRotationCenter: () => [2, 3],
    } as unknown as SkinMaker;
    const bitmap = { ...asset(id, 'png'), assetType: storage.AssetType.ImageBitmap };
    const costume = { name: id, asset: bitmap, dataFormat: 'png', rotationCenterX: 9, rotationCenterY: 9 };
    expect(await loadCostumeFromAsset(costume, { storage, renderer })).toMatchObject(expected);
  });

  test('canvases are used again, the newest first, until a second after the first came back', async () => {
    // Each canvas is a new object, so `toBe` can tell one from another.
    vi.stubGlobal('document', { createElement: () => ({}) });
    const [first, second] = [canvasPool.create(), canvasPool.create()];
    canvasPool.release(first);
    await pass(600);
    canvasPool.release(second);
    // The second release starts no timer of its own: the pool is emptied 1000 ms after the first,
    // here 600 + 400.
    expect(vi.getTimerCount()).toBe(1);
    expect(canvasPool.create()).toBe(second);
    await pass(400);
    expect(canvasPool.create()).not.toBe(first);
    vi.unstubAllGlobals();
  });

  // A file is found at the top or in "sounds", not deeper, and the dot in its name matches only a
  // dot. A found file gives new bytes and a lower-case format; otherwise the sound keeps its
  // `md5`.
  test.each([
    ['a.b.MP3', 'of7.mp3'],
    ['sounds/a.b.MP3', 'of7.mp3'],
    ['far/down/a.b.MP3', 'a.b.MP3'],
    ['sounds/axb.MP3', 'a.b.MP3'],
  ])('a sound at %s ends as %s', async (path, md5) => {
    const sound = { name: 'bark', md5: 'a.b.MP3', dataFormat: 'MP3' };
    await deserializeSound(sound, { storage }, { [path]: Uint8Array.of(7) });
    expect(sound.md5).toBe(md5);
  });
});

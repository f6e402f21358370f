import type { Extension, ExtensionInfo } from './extension-support/types';
import { block, buildProgram } from './program-builder';
import { VirtualMachine } from './virtual-machine';

class NoBlocks implements Extension {
  getInfo(): ExtensionInfo {
    return { id: 'noBlocks' };
  }
}

/** Blocks of a large school project. */
const blockCount = 2000;
/** Enough that the engine has long compiled the code, also on a busy machine. */
const runs = 1000;

/** Microseconds that the machine needs for one block of a straight program of common blocks. */
export async function benchBlockVM(): Promise<number> {
  const vm = new VirtualMachine();
  const x = { VARIABLE: { id: 'x' } };
  const value = () => block('data_variable', {}, x);
  const isBig = () => block('operator_comparison', { NUM1: value(), NUM2: 10 }, { COMPARISON: '>' });
  const group = () => [
    block('data_setvariableto', { VALUE: 1 }, x),
    block('data_changevariableby', { VALUE: 2 }, x),
    block(
      'data_setvariableto',
      { VALUE: block('operator_math', { NUM1: value(), NUM2: 3 }, { MATH: '*' }) },
      x,
    ),
    block('control_if', { CONDITION: isBig(), SUBSTACK: [block('data_changevariableby', { VALUE: -1 }, x)] }),
    block('data_replaceitemoflist', { INDEX: 1, ITEM: value() }, { LIST: { id: 'list' } }),
  ];
  const begin = { BROADCAST_OPTION: { id: 'begin' } };
  const groups = Math.ceil(blockCount / group().length);
  const target = buildProgram(vm.runtime, [
    block('event_whenbroadcastreceived', {}, begin),
    ...Array.from({ length: groups }, group).flat(),
  ]);
  await vm.installTargets([target], { id: 'noBlocks', load: async () => NoBlocks }, true);

  /** Time spent in the steps themselves, without the pauses that belong to the page. */
  const run = () => {
    const [thread] = vm.runtime.startHats('event_whenbroadcastreceived');
    const start = performance.now();
    while (thread && thread.stack.length > 0) vm.runtime.sequencer.stepThreads();
    return performance.now() - start;
  };
  const times = Array.from({ length: runs }, run).sort((a, b) => a - b);
  vm.clear();
  // Whatever else the machine does only adds time: the quick runs tell what the blocks cost.
  return ((times[runs / 10] ?? 0) * 1000) / (groups * group().length);
}

import { PYTHON_VM_FILE, VID } from '../../packages/device-link/protocol/values';
import { Brain, type BrainOptions } from './brain';
import { fitCamera } from './camera';
import { Mibo1Brain } from './mibo1';
import { SarvikBrain } from './sarvik';

/** The stand-in of that type, as it comes from the factory. */
export function createBrain(options: BrainOptions & { type?: Brain['type'] }): Brain {
  if (options.type === 'Mibo') return new Mibo1Brain(options);
  if (options.type === 'Sarvik') return new SarvikBrain(options);
  const brain = new Brain(options.type, options);
  if (options.type === 'FlennController') {
    fitCamera(brain, true);
    brain.volumes.put({ vid: VID.FLENN_VM, name: PYTHON_VM_FILE, bytes: new Uint8Array(1) });
  }
  return brain;
}

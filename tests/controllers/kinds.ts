import { Brain, type BrainOptions } from './brain';
import { DroneController } from './drone';
import { Mibo1Brain } from './mibo1';
import { SarvikBrain } from './sarvik';

/** The stand-in of that type, as it comes from the factory. */
export function createBrain(options: BrainOptions & { type?: Brain['type'] }): Brain {
  if (options.type === 'Mibo') return new Mibo1Brain(options);
  if (options.type === 'Sarvik') return new SarvikBrain(options);
  if (options.type === 'FlennController') return new DroneController(options);
  return new Brain(options.type, options);
}

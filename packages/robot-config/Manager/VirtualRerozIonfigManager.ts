import { ChangeDispatcher } from '../events';
import { type VirtualDevice, virtualDeclaration, virtualDevices, virtualModule } from './virtualRobots';

/** Handlers get the new robot's devices. The user's project has not changed by it. */
export class ModelChangeDispatcher extends ChangeDispatcher<[devices: VirtualDevice[], makeDirty: boolean]> {}

const dispatcher = new ModelChangeDispatcher();
let currentModel = 'lumora';

/** The playground robot of the moment and its fixed devices. */
export const VirtualRCManager = {
  getCurrentModel: (): string => currentModel,
  setCurrentModel(model: string): void {
    currentModel = model;
    dispatcher.onChange(virtualDevices(model), false);
  },
  getDevices: (): VirtualDevice[] => virtualDevices(currentModel),
  getDevicesOfType: (type: string): VirtualDevice[] =>
    virtualDevices(currentModel).filter((device) => device.type === type),
};

export const VirtualRerozIonfigManager = {
  addModelChangeListener: dispatcher.register.bind(dispatcher),
  removeModelChangeListner: dispatcher.removeHandler.bind(dispatcher),
  getGivenConfig: virtualDevices,
  /** Each declaration ends its own line. */
  getVirtualConstructorList: (): string[] => virtualDevices(currentModel).map(virtualDeclaration),
  getVirtualRobotImport: (): string => virtualModule(currentModel),
};

/** What the lines share whose programs are sent to a controller. Loaders only, as in the descriptions that use them. */
import type { InterfaceClass } from '../../HardwareInterface/HWInterface';
import type { Load, Robot, RunnerChoice } from '../types';

export const runsFromSlots: RunnerChoice = {
  load: async () => (await import('../../layout/controller/controllerRunner')).createControllerRunner(),
  steps: false,
  downloads: 'starts',
};

/** For robots that must not set off while somebody still holds their cable. */
export const waitsInSlot: RunnerChoice = { ...runsFromSlots, downloads: 'waits' };

export const controllerPanels = {
  robot: async () => (await import('../../layout/controller/ControllerPanel')).ControllerPanel,
  toolbar: async () => (await import('../../layout/controller/DownloadButtons')).DownloadButtons,
} satisfies Robot['panels'];

export const followController: Load<void> = async () =>
  (await import('../../layout/controller/followController')).followController();

/** A serial device makes its ports when it is made itself, so their class comes first. */
export const withSerialPorts =
  (load: Load<InterfaceClass>): Load<InterfaceClass> =>
  async () => {
    const { loadOrvaneSerialPort } = await import('../../HardwareInterface/HWInterface');
    return (await Promise.all([load(), loadOrvaneSerialPort()]))[0];
  };

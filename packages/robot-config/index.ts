export * from './AIVisionUtility/models';
export * from './AIVisionUtility/sensorSettings';
export * from './enumerations';
export * from './errors';
export { type ConfigurableLine, loadLineDevices } from './lineTables';
export { setLog } from './log';
export { DeviceObject } from './Manager/DeviceObject';
export * as DeviceTypes from './Manager/DeviceTypes';
export {
  type DeviceType,
  type LineDevices,
  type Port,
  registerLineDevices,
} from './Manager/DeviceTypes';
export { RerozIonfigManager } from './Manager/RerozIonfigManager';
export { VirtualRCManager, VirtualRerozIonfigManager } from './Manager/VirtualRerozIonfigManager';
export { type VirtualDevice, virtualDevices, virtualModels, virtualModule } from './Manager/virtualRobots';
export { registerVisionUtility } from './Manager/vision';
/** @public */
export { canAccess, isOnline } from './platformInfo';
export * as RCHelpers from './RCHelpers';
export * from './settings';

/** The wizard, with its cards and pictures, is fetched when it is first shown. */
export const loadWizard = async () => (await import('./UI_wizard/RerozIonfigWizard')).RerozIonfigWizard;
/**
 * Repeated calls are cheap, since the runtime keeps a module once it has loaded and answers with
 * the same object. If the fetch fails, the promise rejects, and that is left to the caller.
 */
export const loadWizardControl = async () => (await import('./UI_wizard/WizardFlow')).RC_WIZARD_CONTROL;
/**
 * Resolves to `deviceInWords` itself, so a caller awaits this first and then uses the result. A
 * plain re-export would load its module together with this index.
 */
export const loadDeviceInWords = async () => (await import('./UI_wizard/PortInfo')).deviceInWords;

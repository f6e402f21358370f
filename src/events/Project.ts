import type { DeviceType, Port } from '@pelmora/robot-config';

/** The open project and its robot configuration. */
export interface ProjectEvents {
  'ProjectManager.ProjectLoad': [];
  'ProjectData.AIVisionConfigUpdate': [];
  /** A picture or sound of the project has come, gone or been renamed. */
  'ProjectImageAndSounds.Update': [];
  'SoundSystem.Play': [name: string];
  'SoundSystem.StopAll': [];
  'Monitor.ConfigDeviceDeleted': [type: DeviceType, ports: Port[]];
  'Monitor.ConfigDevicePortChanged': [type: DeviceType, oldPorts: Port[], newPorts: Port[]];
}

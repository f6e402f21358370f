import type { DeviceType, Port } from '@pelmora/robot-config';

/** The open project and its robot configuration. */
export interface ProjectEvents {
  'ProjectManager.ProjectLoad': [];
  'ProjectData.AIVisionConfigUpdate': [];
  'SoundSystem.Play': [name: string];
  'SoundSystem.StopAll': [];
  'Monitor.ConfigDeviceDeleted': [type: DeviceType, ports: Port[]];
  'Monitor.ConfigDevicePortChanged': [type: DeviceType, oldPorts: Port[], newPorts: Port[]];
}

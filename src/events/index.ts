/** Every event of the program-wide bus with its arguments, one file for each area. Types only. */
import type { ArmBusEvents } from './Arm';
import type { EditorEvents } from './Editor';
import type { HWInterfaceEvents } from './HWInterface';
import type { LumoraWindowEvents } from './LumoraWindow';
import type { ProjectEvents } from './Project';
import type { WindowEvents } from './Window';

export type BusEvents = ArmBusEvents &
  EditorEvents &
  HWInterfaceEvents &
  LumoraWindowEvents &
  ProjectEvents &
  WindowEvents;

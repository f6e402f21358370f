import { createStore } from '../store';
import { createPort } from './port';

/** The monitor tells the open project what the user watches, so that the choice is kept with the project. */
export interface MonitorDataCallbacks {
  /** The project that set the callbacks: only it may take them away. */
  uuid: string;
  onAddSensor(id: string): void;
  onRemoveSensor(id: string): void;
  onAddVariable(id: string): void;
  onRemoveVariable(id: string): void;
  onAddComplex(id: string): void;
  onRemoveComplex(id: string): void;
}

export interface MonitorList {
  sensorList: string[];
  variableList: string[];
  complexVarList: string[];
}

export const monitorProjectLink: {
  monitorDataCallbacks: MonitorDataCallbacks | null;
  /** Set by the monitor: shows the choice that a loaded project carries. */
  showMonitorList: ((list: MonitorList) => void) | null;
} = { monitorDataCallbacks: null, showMonitorList: null };

/** What a check box in the block palette stands for. Some reporters are told apart by a field, such as the axis. */
export type WatchableValue =
  | { kind: 'sensor'; blockType: string; fields: Readonly<Record<string, string>> }
  | { kind: 'variable' | 'list'; variableId: string };

/** The monitor's choice, as the check boxes beside the palette's reporters show and change it. */
export interface WatchedValues {
  isWatched(value: WatchableValue): boolean;
  setWatched(value: WatchableValue, watched: boolean): void;
  /** Calls the listener after every change of the choice. Answers the end. */
  subscribe(listener: () => void): () => void;
}

export const watchedValuesPort = createPort<WatchedValues>();

/** Tells that there is something new to show. Views look at the values when they draw next. */
export const monitorStore = createStore<{ version: number }>({ version: 0 });

export const VariableMonitorController = {
  updateData: (): void => monitorStore.set(({ version }) => ({ version: version + 1 })),
};

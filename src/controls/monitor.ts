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

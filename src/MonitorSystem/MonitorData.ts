import { type MonitorList, monitorProjectLink, VariableMonitorController } from '../controls/monitor';
import { GlobalEventSystem } from '../GlobalEventSystem';
import { drivesRobot } from '../lines';
import { getLogger } from '../logger';
import type { MonitorRow, RowSet } from './rows';

const log = getLogger('MonitorData');

/** A program's variable as the running program reports it. */
export interface VariableValueRecord {
  name: string;
  label: string;
  /** A plain value, a list, or a table as a list of rows. */
  value: unknown;
  /** Without it the value decides. */
  type?: string;
}

export interface MonitorVariable extends VariableValueRecord {
  id: string;
}

/** What the monitor shows. */
export interface MonitorDataRecord {
  sensors: MonitorRow[];
  variables: MonitorVariable[];
  complexVars: MonitorVariable[];
}

export interface MonitorSource {
  /** The rows that this product line can show, with the values of this moment. */
  getSensorValues(): RowSet;
  getDefaultKeys?(): string[] | undefined;
  /** Nothing for a variable that is not in the program. */
  getVariableName(id: string): string | undefined;
  /** Whether the variable holds a yes or no. Some runners report that as a word, or as 0 before it is set. */
  isTruth?(id: string): boolean;
}

const without = (list: readonly string[], id: string) => list.filter((each) => each !== id);

const kindOf = ({ type, value }: VariableValueRecord): 'plain' | 'list' | 'unknown' => {
  if (type === 'list' || type === 'array2d') return 'list';
  if (type === undefined) return Array.isArray(value) ? 'list' : 'plain';
  return type === '' ? 'plain' : 'unknown';
};

/** Which values a person watches, and what these are at this moment. */
export class MonitorData {
  sensorList: string[] = [];
  variableList: string[] = [];
  complexVarList: string[] = [];
  /** The latest report of the running program. */
  variables: VariableValueRecord[] = [];
  complexVars: VariableValueRecord[] = [];
  /** Seconds on the program's timer. */
  brainTime = 0;
  /** A block program runs; it reports its values by itself. */
  virtualIsRunning = false;

  constructor(private readonly source: MonitorSource) {}

  getData(): MonitorDataRecord {
    if (this.sensorList.length === 0) this.sensorList = this.source.getDefaultKeys?.() ?? this.sensorList;
    return {
      sensors: this.filterData(this.sensorList, this.source.getSensorValues()),
      variables: this.getVariables(),
      complexVars: this.getComplexVariables(),
    };
  }

  /** The chosen rows, in the order in which they were chosen. */
  filterData(keys: readonly string[] | undefined, rows: RowSet): MonitorRow[] {
    return (keys ?? []).flatMap((name) => {
      const row = rows[name];
      if (!row && name) log.debug('Sensor object not found for:', name);
      return row ? [{ ...row, name, isSensor: true as const }] : [];
    });
  }

  getVariables(): MonitorVariable[] {
    return this.shown(this.variableList, this.variables);
  }

  getComplexVariables(): MonitorVariable[] {
    return this.shown(this.complexVarList, this.complexVars);
  }

  /** A variable without a report has no value yet; one that the program has lost is left out. */
  private shown(ids: readonly string[], report: readonly VariableValueRecord[]): MonitorVariable[] {
    return ids.flatMap((id) => {
      const name = this.source.getVariableName(id);
      if (name === undefined) return [];
      const record = report.find((each) => each.name === name);
      const isTrue = record && this.source.isTruth?.(id) ? String(record.value) === 'true' : undefined;
      return [{ ...record, value: isTrue ?? record?.value, id, name, label: name }];
    });
  }

  updateVariables(records: readonly VariableValueRecord[]): void {
    this.variables = records.filter((record) => kindOf(record) === 'plain');
    this.complexVars = records.filter((record) => kindOf(record) === 'list');
    VariableMonitorController.updateData();
  }

  // The choice. The project hears of every change.

  addAnItemToSensor(key: string): void {
    this.sensorList = [...without(this.sensorList, key), key];
    monitorProjectLink.monitorDataCallbacks?.onAddSensor(key);
    VariableMonitorController.updateData();
  }

  removeAnItemFromSensor(key: string): void {
    this.sensorList = without(this.sensorList, key);
    monitorProjectLink.monitorDataCallbacks?.onRemoveSensor(key);
    VariableMonitorController.updateData();
  }

  addAnItemToVariables(id: string): void {
    this.variableList = this.withVariable(this.variableList, id);
    monitorProjectLink.monitorDataCallbacks?.onAddVariable(id);
    VariableMonitorController.updateData();
  }

  removeAnItemFromVariables(id: string): void {
    this.variableList = without(this.variableList, id);
    monitorProjectLink.monitorDataCallbacks?.onRemoveVariable(id);
    VariableMonitorController.updateData();
  }

  addAnItemToComplexVariables(id: string): void {
    this.complexVarList = this.withVariable(this.complexVarList, id);
    monitorProjectLink.monitorDataCallbacks?.onAddComplex(id);
    VariableMonitorController.updateData();
  }

  removeAnItemFromComplexVariables(id: string): void {
    this.complexVarList = without(this.complexVarList, id);
    monitorProjectLink.monitorDataCallbacks?.onRemoveComplex(id);
    VariableMonitorController.updateData();
  }

  private withVariable(list: string[], id: string): string[] {
    const isNew = !list.includes(id) && this.source.getVariableName(id) !== undefined;
    return isNew ? [...list, id] : list;
  }

  /** Takes over the choice that a project has kept. */
  loadVariableMonitorSettings(
    sensorList: string[] = [],
    variableList: string[] = [],
    complexVarList: string[] = [],
  ): void {
    Object.assign(this, { sensorList, variableList, complexVarList } satisfies MonitorList);
    VariableMonitorController.updateData();
  }

  /** After a device has gone or moved. That is no choice of anybody's, so the project is not told. */
  adjustSensors(adjust: (keys: string[]) => string[]): void {
    this.sensorList = adjust(this.sensorList);
    VariableMonitorController.updateData();
  }

  onReset(): void {
    this.brainTime = 0;
    GlobalEventSystem.fireEvent('Monitor.TimerReset');
    VariableMonitorController.updateData();
  }

  /** The robot has sent new readings. */
  updatePelloAndDibbitSensors(): void {
    if (drivesRobot && !this.virtualIsRunning) VariableMonitorController.updateData();
  }
}

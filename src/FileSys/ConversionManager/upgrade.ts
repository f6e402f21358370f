/** The upgrade chain of each product line: which step runs on which older project, in order. */
import type { AppMode } from '../../AppInfo';
import { appVersionString } from '../../appVersionInfo';
import { robotName } from '../../lines';
import type { ProjectRecord } from '../ProjectData/ProjectRecord';
import { isBelow, versionCompare, withoutSuffix } from '../ProjectData/versions';
import { update_mibo_app_4_60_0 } from './miboBlocks';
import * as steps from './steps';

/** A step for projects below a version of the program, or of the file layout. */
type Row = [since: 'app' | 'file', version: string, step: steps.Step];

/**
 * These run after the rows of the line, in both modes. The order matters: addArmConfigType looks
 * for the devices under rconfig, and renameConfigurationKey removes that key.
 */
const every: Row[] = [
  ['file', '1.3.0', steps.addHardwareTarget],
  ['file', '2.0.0', steps.renameConfigurationKey],
];

/**
 * A line without an entry gets only the rows of "every". Rows run from top to bottom.
 */
const blocks: Record<string, Row[]> = {
  Kelda: [
    ['app', '2.3.0', steps.renameGpsField],
    ['app', '2.3.2', steps.addSkillsYear],
    ['app', '2.3.3', steps.addArmConfigType],
  ],
  Mibo: [
    ['app', '2.3.2', steps.addSkillsYear],
    ['app', '4.60.0', update_mibo_app_4_60_0],
  ],
  Torra: [['file', '4.60.0', steps.update_torra_file_4_60_0]],
  Pello: [['app', '4.0.0', steps.unlockHat]],
  Dibbit: [
    ['app', '2.5.0', steps.splitAcceleration],
    ['app', '4.0.0', steps.unlockHat],
  ],
  Lumora: [['app', '2.50.3', steps.turnInputsIntoFields]],
};

const text: Record<string, Row[]> = {
  Kelda: [['app', '2.3.2', steps.addSkillsYear]],
  Mibo: [['app', '2.3.2', steps.addSkillsYear]],
  Torra: [['file', '4.60.0', steps.update_torra_file_4_60_0]],
};

/** Answers false for a build without a chain. */
export function update(record: ProjectRecord, mode: AppMode, line = robotName): boolean {
  if (line === 'Pelmora') return false;
  // Runs whatever the version is; a workspace under the current key is kept.
  if (mode === 'Blocks') steps.renameWorkspaceKey(record);
  // A record without a file format counts as older than each "file" row.
  const fileFormat = record.fileFormat ?? '0.0.1';
  const { appVersion } = record;
  for (const [since, version, step] of [...((mode === 'Blocks' ? blocks : text)[line] ?? []), ...every]) {
    // The bound is exclusive, and each row is checked against the stored version, not against the
    // row before it. A Kelda blocks project of 2.3.2 skips the first two rows and gets only the
    // arm step of 2.3.3.
    const applies = since === 'app' ? isBelow(appVersion, version) : versionCompare(fileFormat, version) < 0;
    if (applies) step(record);
  }
  // Set after the loop, once the steps have succeeded; if one throws, the record keeps its old
  // version.
  if (withoutSuffix(appVersion) !== '0.0.0') record.appVersion = withoutSuffix(appVersionString());
  return true;
}

/** The steps that bring projects of older programs up to date. Each changes the record where it finds the old form. */
import { AIVisionModelValues } from '@pelmora/robot-config';
import type { ProjectRecord } from '../ProjectData/ProjectRecord';
import {
  convertInputBlockToFieldInput,
  forEachBlock,
  getElementByTagAndAttribute,
  getTopBlocks,
  parseWorkspace,
} from './workspaceXml';

export type Step = (record: ProjectRecord) => void;

export const inWorkspace =
  (change: (document: XMLDocument) => void): Step =>
  (record) => {
    if (!record.workspace) return;
    const document = parseWorkspace(record.workspace);
    change(document);
    record.workspace = new XMLSerializer().serializeToString(document);
  };

/** The first programs wrote the workspace under another name. */
export const renameWorkspaceKey: Step = (record) => {
  record.workspace ??= record.wrkspace;
  delete record.wrkspace;
  record.mode = 'Blocks';
};

export const renameGpsField = inWorkspace((document) =>
  forEachBlock(document, (block) => {
    if (block.getAttribute('type') !== 'kelda_sensing_gps_position') return;
    getElementByTagAndAttribute(block, 'field', 'name', 'AXIS')?.setAttribute('name', 'POSITION');
  }),
);

/** Skills projects from before the seasons had a year of their own belong to 2022. */
export const addSkillsYear: Step = (record) => {
  if (record.target === 'Virtual') record.tallyrunYear ??= '2022';
};

interface StoredDevice {
  deviceType?: unknown;
  port?: unknown;
  customName?: boolean;
  setting?: Record<string, unknown>;
}

/** The arm's ports could be chosen from then on; an arm that does not start at port 1 had its ports chosen by hand. */
export const addArmConfigType: Step = (record) => {
  for (const device of (record.rconfig ?? []) as (StoredDevice | null)[]) {
    if (device?.deviceType !== 'RoboticArm') continue;
    device.setting = { ...device.setting };
    device.setting.configType ??= 'standard';
    if (Array.isArray(device.port) && device.port[0] !== 1) {
      device.customName = true;
      device.setting.configType = 'custom';
    }
  }
};

const accelerations = ['gyroAccelerationX', 'gyroAccelerationY', 'gyroAccelerationZ'];

/** The monitor shows one value for each direction since then. */
export const splitAcceleration: Step = (record) => {
  const { sensorList = [], variableList = [], complexVarList = [] } = record.monitorList ?? {};
  record.monitorList = {
    sensorList: sensorList.flatMap((id) => (id === 'gyroAcceleration' ? accelerations : [id])),
    variableList,
    complexVarList,
  };
};

/** The first hat was locked once; people may delete it now. */
export const unlockHat = inWorkspace((document) => {
  for (const block of getTopBlocks(document)) {
    if (block.getAttribute('deletable') === 'false') block.removeAttribute('deletable');
  }
});

const mixedOutputs = [
  'pg_mixed_output_boolean',
  'mixed_output_boolean',
  'pg_mixed_output_number',
  'mixed_output_number',
];

export const turnInputsIntoFields = inWorkspace((document) =>
  forEachBlock(document, (block) => {
    if (!mixedOutputs.includes(block.getAttribute('type') ?? '')) return;
    convertInputBlockToFieldInput(block, 'SINGLELINE_INPUT', 'SINGLELINE_INPUT');
  }),
);

/** There was one model for the classroom and one for the competition, that of its first season, and they went by name. */
export const update_torra_file_4_60_0: Step = (record) => {
  for (const device of (record.rerozIonfig ?? record.rconfig ?? []) as (StoredDevice | null)[]) {
    const config = device?.deviceType === 'AIVision' && device.setting?.config;
    if (!device || typeof config !== 'string') continue;
    device.setting = {
      ...device.setting,
      config: config.replace(
        /("aiModelDropDownValue"\s*:\s*)"[^"]*?(classroom|competition)[^"]*"/i,
        (_, key: string, name: string) =>
          key + (/^class/i.test(name) ? AIVisionModelValues.ClassroomElements : AIVisionModelValues.Pylonix),
      ),
    };
  }
};

export const addHardwareTarget: Step = (record) => {
  record.hardwareTarget ??= 'brain';
};

export const renameConfigurationKey: Step = (record) => {
  record.rerozIonfig ??= record.rconfig;
  delete record.rconfig;
};

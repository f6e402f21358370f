/** What the blocks of the two cameras offer: signatures, properties of what was seen, and game elements. */
import { aiModelElements, identityOf, RerozIonfigManager, readAIVisionSettings } from '@pelmora/robot-config';
import type { NamedThings } from '../../lines/types';
import { NO_SIGNATURE } from '../Core/placeholders';
import { blockText, type DeviceRow, devicesOf, type PairRow } from './deviceLists';

type SensorName = string | null | undefined;

function signatureRows(names: string[] = []): PairRow[] {
  const offered = names.filter(Boolean);
  if (offered.length > 0) return offered.map((name) => [name, name]);
  return [[blockText('com_vision_nothing_taught'), NO_SIGNATURE]];
}

/** Without a name, the sensor that a new block shows. */
const sensorOf = (deviceClass: string, name: SensorName) =>
  devicesOf(deviceClass).find((sensor) => !name || sensor.name === name);

function aiSettingsOf(name: SensorName) {
  const sensor = sensorOf('aivision', name);
  return sensor && readAIVisionSettings(sensor.setting.config);
}

function getVisionSignatureOptions(visionName?: SensorName): PairRow[] {
  const sensor = sensorOf('vision', visionName);
  return signatureRows(sensor && RerozIonfigManager.getVisionSignatureNames()?.[sensor.name]);
}

function getAIVisionSignatureOptions(visionName?: SensorName): PairRow[] {
  const { colors = [], codes = [], tags, AIObjects } = aiSettingsOf(visionName) ?? {};
  return signatureRows([
    ...[...colors, ...codes].map(({ name }) => name),
    tags ? 'AprilTags' : '',
    AIObjects ? 'AI Classifications' : '',
  ]);
}

/** What blocks can name, by the camera that was taught it. */
export const cameraThings = (): NamedThings[] =>
  devicesOf('vision', 'aivision').map((owner) => {
    const { colors, codes } = readAIVisionSettings(owner.setting.config);
    const names =
      owner.deviceType.class === 'vision'
        ? RerozIonfigManager.getVisionThings(owner)
        : [
            ...colors.map((color) => [`color${identityOf(color)}`, color.name] as const),
            ...codes.map((code) => [`code${identityOf(code)}`, code.name] as const),
          ];
    return { owner, field: 'SIGNATURE', names, camera: owner.name };
  });

/** Null while no model was chosen, 0 when there is no such sensor. */
function getAIModel(sensorName?: SensorName): number | null {
  const settings = aiSettingsOf(sensorName);
  return settings ? settings.aiModelDropDownValue : 0;
}

const properties = ['width', 'height', 'centerX', 'centerY', 'angle', 'originX', 'originY', 'tagID'];

const classifiesObjects = () =>
  devicesOf('aivision').some(({ setting }) => readAIVisionSettings(setting.config).AIObjects === true);

interface LineCameras {
  /** The models that the line's programs know. The first one stands in for every other, as in the generators. */
  models: [number, ...number[]];
  hasScore: boolean;
}

export function cameraRows({ models, hasScore }: LineCameras) {
  const modelOf = (sensorName: SensorName) =>
    aiModelElements[models.find((id) => id === getAIModel(sensorName)) ?? models[0]];
  function getAIVisionGameElementOptions(sensorName?: SensorName): DeviceRow[] {
    return (modelOf(sensorName)?.elements ?? []).map(([key, python, cpp]) => [blockText(key), python, cpp]);
  }
  return {
    getVisionSignatureOptions,
    getAIVisionSignatureOptions,
    getAIModel,
    /** The Python class that names the elements of the sensor's model. */
    getAIModelClass: (sensorName?: SensorName): string => modelOf(sensorName)?.pythonClass ?? '',
    getAIVisionGameElementOptions,
    getSelectedGameElementCode(optionKey: string, language: string, sensorName?: SensorName): string {
      const row = getAIVisionGameElementOptions(sensorName).find(([, key]) => key === optionKey);
      return row?.[language === 'python' ? 1 : 2] ?? '';
    },
    getAIVisionObjectDropdowns: (): PairRow[] =>
      [...properties, ...(hasScore && classifiesObjects() ? ['score'] : [])].map((property) => [
        blockText(`com_vision_${property}`),
        property,
      ]),
  };
}

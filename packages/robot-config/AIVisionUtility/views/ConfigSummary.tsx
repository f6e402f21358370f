/** What an AI camera has been taught, at a glance: on the sensor's card, and in the side panel of a robot with its own camera. */
import { learnsColors, translate as t } from '../../settings';
import { modelToLabel } from '../models';
import {
  type AIVisionColor,
  type AIVisionSensorSettings,
  colorsOfCode,
  isColorValid,
} from '../sensorSettings';
import { cssColor } from '../video/sightings';
import './summary.css';

/**
 * Without a colour, or with one that is not valid, no background is set and the stylesheet decides
 * the look. The code editor relies on this for its empty slots.
 */
export const Swatch = ({ color }: { color?: AIVisionColor }) => (
  <span
    className="vision_swatch"
    style={color && isColorValid(color) ? { background: cssColor(color) } : undefined}
  />
);

const Named = ({ color }: { color: AIVisionColor }) => (
  <span className="vision_named">
    <Swatch color={color} />
    {color.name}
  </span>
);

/**
 * Only reads the settings it is given. Colours and codes are left out altogether where the target
 * learns no colours. With colours the heading stays even when there are none, with a line saying
 * so, whereas codes get a heading only if there is at least one.
 */
export function ConfigSummary({ settings }: { settings: AIVisionSensorSettings }) {
  // The model may be null, and its name appears only when one is chosen and AI classification is
  // on.
  const { codes, tags, AIObjects, aiModelDropDownValue: model } = settings;
  // The filtered list serves the codes too, so a code is looked up among valid colours alone. One
  // that refers to three colours, of which two are valid, is matched against those two.
  const colors = settings.colors.filter(isColorValid);
  const onOrOff = (isOn: boolean) => (isOn ? t('On') : t('Off'));
  return (
    <dl className="vision_summary">
      {learnsColors() && (
        <div>
          <dt>{t('vision.colors')}</dt>
          {colors.length === 0 && <dd>{t('No colors configured')}</dd>}
          {colors.map((color) => (
            <dd key={color.id}>
              <Named color={color} />
              <small>{`${t('Hue')}: ${color.hueRange}°`}</small>
              <small>{`${t('Saturation')}: ${color.saturationRange}`}</small>
            </dd>
          ))}
        </div>
      )}
      {learnsColors() && codes.length > 0 && (
        <div>
          <dt>{t('vision.codes')}</dt>
          {codes.map((code) => (
            <dd key={code.id}>
              <strong>{code.name}</strong>
              {colorsOfCode(code, colors).map((color, place) => (
                // biome-ignore lint/suspicious/noArrayIndexKey: a colour can stand in a code twice
                <Named key={place} color={color} />
              ))}
            </dd>
          ))}
        </div>
      )}
      <div className="vision_half">
        <dt>{t('AI Classification')}</dt>
        <dd>
          {onOrOff(AIObjects)}
          {AIObjects && model !== null && <small>{t(modelToLabel(model))}</small>}
        </dd>
      </div>
      <div className="vision_half">
        <dt>{t('AprilTags')}</dt>
        <dd>{onOrOff(tags)}</dd>
      </div>
    </dl>
  );
}

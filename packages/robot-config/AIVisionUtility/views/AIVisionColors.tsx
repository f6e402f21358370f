/*
 * Lists a session's colours, each with its name, its swatch and the controls to teach, clear or
 * delete it. Teaching takes the marked area of the picture: the parent says whether there is one,
 * and the session does the sampling and reports whether it worked. Once a colour is valid, its hue
 * and saturation ranges can be adjusted. The session keeps the colours; only the hint about a
 * failed attempt lives here.
 */
import { useState } from 'react';
import { translate as t } from '../../settings';
import { Button } from '../../UI_wizard/controls';
import type { AIVisionSession } from '../AIVisionSession';
import { isColorValid } from '../sensorSettings';
import { type EditedColor, MAX_COLORS, rangeLimits } from '../types';
import { Swatch } from './ConfigSummary';
import { IconButton, NameField, showEntry } from './parts';

interface ListProps {
  session: AIVisionSession;
  /** An area of the picture is marked. */
  canSetColors: boolean;
}

function AIVisionColor({ session, color, canSetColors }: ListProps & { color: EditedColor }) {
  const { id, lastValidName } = color;
  // Holds the key of a text, not the text. It is shown only while it still fits: the request to
  // mark an area disappears as soon as one is marked, and the note that no colour was found there
  // disappears when the mark goes.
  const [hint, setHint] = useState('');
  const isTaught = isColorValid(color);
  // While a code uses the colour it can be neither cleared nor deleted, though it can still be
  // taught again.
  const isUsed = session.isUsedByCode(id);
  const update = (changes: Partial<EditedColor>) => session.updateColorConfig(id, changes);
  // Without a mark the session is not asked at all. A successful attempt also clears the hint of
  // an earlier one.
  const teach = () =>
    setHint(canSetColors ? (session.onSetSignature(id) ? '' : 'vision.noColorThere') : 'vision.markFirst');
  // The key picks the limits, the value and the setting to change, so it must have the same name
  // in all three. The new value is passed on as a number, not as the input's text.
  const range = (key: keyof typeof rangeLimits, label: string, shown: string) => (
    <label className="vision_range">
      <span>{label}</span>
      <input
        type="range"
        {...rangeLimits[key]}
        value={color[key]}
        aria-label={label}
        onChange={({ target }) => update({ [key]: target.valueAsNumber })}
      />
      <span aria-hidden="true">{shown}</span>
    </label>
  );
  return (
    <fieldset
      className="rc_box vision_entry"
      aria-label={lastValidName}
      ref={isTaught ? undefined : showEntry}
    >
      <Swatch color={color} />
      <NameField label={t('vision.colorName')} entry={color} update={update} />
      <Button className={canSetColors ? 'action_btn blue' : 'rc_plain'} onClick={teach}>
        {t('Set Color')}
      </Button>
      <IconButton
        icon="undo"
        title={t('vision.forgetColor')}
        isEnabled={isTaught && !isUsed}
        onClick={() => session.onClearSignature(id)}
      />
      <IconButton
        icon="trash"
        title={t('vision.deleteColor')}
        isEnabled={!isUsed}
        onClick={() => session.onDeleteColor(id)}
      />
      <p className="vision_problem" role="alert">
        {hint && canSetColors === (hint === 'vision.noColorThere') && t(hint)}
      </p>
      {isTaught && range('hueRange', t('Hue'), `${color.hueRange}°`)}
      {isTaught && range('saturationRange', t('Saturation'), `${color.saturationRange}`)}
      {!isTaught && <p className="vision_note">{t('vision.howToTeach')}</p>}
      {isUsed && <p className="vision_note">{t('vision.usedByCode')}</p>}
    </fieldset>
  );
}

export function AIVisionColors(props: ListProps) {
  const { colors } = props.session.getState();
  return (
    <section className="rc_list" id="vision_colors">
      <header className="vision_head">
        <h3>{t('vision.colors')}</h3>
        <IconButton icon="plus" isEnabled={colors.length < MAX_COLORS} onClick={props.session.onAddColor}>
          {t('Add Color')}
        </IconButton>
      </header>
      {colors.length === 0 && <p className="vision_note">{t('vision.noColorsYet')}</p>}
      {colors.map((color) => (
        <AIVisionColor key={color.id} color={color} {...props} />
      ))}
    </section>
  );
}

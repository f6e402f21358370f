/*
 * Lists a session's colour codes, with a name field, a delete button and a row of colour slots for
 * each. The session holds all the state: it is read anew at every render, and changes go back
 * through the session's methods. The list lets a code be added only while there are two
 * initialised colours and room for another code, and each entry works out which slots and choices
 * to show.
 */
import { translate as t } from '../../settings';
import { DropDown } from '../../UI_wizard/controls';
import type { AIVisionSession } from '../AIVisionSession';
import { colorIdsOf, isColorInitialized, slotsWith } from '../editing';
import { codePlaces } from '../sensorSettings';
import { type EditedCode, EMPTY_SLOT, MAX_CODES } from '../types';
import { Swatch } from './ConfigSummary';
import { IconButton, NameField, showEntry } from './parts';

/** It shows the code's colours and one free slot, and reports its slots only when somebody chooses. */
function AIVisionCodeSettings({ session, code }: { session: AIVisionSession; code: EditedCode }) {
  // Colours that are not initialised can neither be chosen nor shown in a slot.
  const colors = session.getState().colors.filter(isColorInitialized);
  const ids = colorIdsOf(code, colors);
  // At least two slots, otherwise one more than are filled, and no more than there are places: no
  // colours give 2 slots, two give 3.
  const slots = codePlaces.slice(0, Math.max(2, ids.length + 1));
  const rows = colors.map(({ id, lastValidName }): [string, string] => [lastValidName, `${id}`]);
  // Until then, None only stands for a slot that is still empty.
  const have2ColorsConfigured = ids.length >= 2;
  // With one colour chosen, the first slot lists colours alone while the empty second one offers
  // None too. With two chosen, None is offered in every slot.
  const none: [string, string] = [t('vision.none'), `${EMPTY_SLOT}`];
  return (
    <fieldset
      className="rc_box vision_entry"
      aria-label={code.lastValidName}
      ref={code.isValid ? undefined : showEntry}
    >
      <NameField
        label={t('vision.codeName')}
        entry={code}
        update={(changes) => session.updateCode(code.id, changes)}
      />
      <IconButton icon="trash" title={t('vision.deleteCode')} onClick={() => session.onDeleteCode(code.id)} />
      <div className="vision_slots">
        {slots.map((place, slot) => (
          <span key={place}>
            <Swatch color={colors.find(({ id }) => id === ids[slot])} />
            <DropDown
              label={t('vision.colorNumber', { id: slot + 1 })}
              rows={have2ColorsConfigured || slot >= ids.length ? [...rows, none] : rows}
              value={`${ids[slot] ?? EMPTY_SLOT}`}
              onChoose={(id) => session.updateCode(code.id, slotsWith(ids, slot, Number(id)))}
            />
          </span>
        ))}
      </div>
      {!code.isValid && <p className="vision_note">{t('vision.codeNeedsTwo')}</p>}
    </fieldset>
  );
}

export function AIVisionCodes({ session }: { session: AIVisionSession }) {
  const { colors, codes } = session.getState();
  const hasTwoColors = colors.filter(isColorInitialized).length >= 2;
  return (
    <section className="rc_list" id="vision_codes">
      <header className="vision_head">
        <h3>{t('vision.codes')}</h3>
        <IconButton
          icon="plus"
          isEnabled={hasTwoColors && codes.length < MAX_CODES}
          onClick={session.onAddCode}
        >
          {t('Add Color Code')}
        </IconButton>
      </header>
      {codes.length === 0 && <p className="vision_note">{t('vision.noCodesYet')}</p>}
      {codes.map((code) => (
        <AIVisionCodeSettings key={code.id} session={session} code={code} />
      ))}
    </section>
  );
}

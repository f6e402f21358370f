/** The view in which people say what is plugged into their robot. */
import { useEffect, useReducer, useRef, useSyncExternalStore } from 'react';
import { configuration } from '../Manager/configuration';
import { hasGenerations } from '../Manager/DeviceTypes';
import { presetOf } from '../Manager/ports';
import { RCSettings, translate as t } from '../settings';
import { Button, Choice, DeviceIcon } from './controls';
import { DeviceCard, OpenDeviceCard } from './DeviceCard';
import { firstGenerationObstacle, onSelectedGenerationChange, shownGeneration } from './generationSwitch';
import { RC_WIZARD_CONTROL as wizard } from './WizardFlow';
import './wizard.css';

/** Draws everything again when the language or one of the host's settings changes. */
function useHostSettings(): void {
  // Nobody reads the count; it only has to differ each time, because React skips a redraw for an
  // unchanged state.
  const [, redraw] = useReducer((count: number) => count + 1, 0);
  useEffect(() => {
    // Kept for the cleanup, which has to unsubscribe from this very object even if the setting
    // holds another one by then.
    const { i18n } = RCSettings;
    const events = [
      RCSettings.TARGET_MODE_EVENTS,
      RCSettings.TARGET_LANGUAGE_EVENTS,
      RCSettings.TARGET_GENERATION_EVENTS,
      RCSettings.CHECK_UNSUPPORTED_BLOCKS_ENABLED_EVENTS,
    ];
    // One function for all sources, so that the cleanup can hand back the same reference; it also
    // drops whatever arguments the events pass.
    const onChange = () => redraw();
    for (const event of events) event.registerCallback(onChange);
    i18n?.on('languageChanged', onChange);
    return () => {
      for (const event of events) event.unregisterCallback(onChange);
      i18n?.off('languageChanged', onChange);
    };
  }, []);
}

/** The brain itself, which cannot be edited. On the classroom line it holds the choice of the generation. */
function StaticDeviceCard() {
  // The obstacle does two things: it disables the first generation and is shown as the reason. The
  // second generation can always be chosen.
  const obstacle = hasGenerations() ? firstGenerationObstacle() : null;
  const generation = (each: 'First' | 'Second', label: string) => (
    <Choice
      isChosen={shownGeneration() === each}
      isEnabled={each === 'Second' || !obstacle}
      onClick={() => void onSelectedGenerationChange(each)}
    >
      {label}
    </Choice>
  );
  return (
    <div className="rc_card rc_brain">
      <DeviceIcon of="brain" />
      <span className="rc_card_words">
        <strong>{t('Brain')}</strong>
        {obstacle && <small>{t(obstacle)}</small>}
      </span>
      {hasGenerations() && (
        <span className="rc_row">
          {generation('First', t('1st Gen'))}
          {generation('Second', t('2nd Gen'))}
        </span>
      )}
    </div>
  );
}

/**
 * Only the first note that applies is shown, so the order is a ranking: a complete preset is named
 * as such, rather than as a lack of room.
 */
function listNote(): string | null {
  const { currDeviceArray: devices, canCreateMoreDevice } = wizard.getState();
  if (configuration.kept.length > 0) return t('Devices kept aside');
  if (devices.length === 0) return t('No devices yet');
  if (devices.some(({ deviceType }) => presetOf(deviceType))) return t('Preset is complete');
  return canCreateMoreDevice ? null : t('No room for devices');
}

export function RerozIonfigWizard() {
  // React compares snapshots by identity, so getState must return the same object until something
  // changes. The step is read from the wizard itself and is drawn anew only because the state
  // changes with it.
  const state = useSyncExternalStore(wizard.subscribe, wizard.getState);
  const { isInFlow, currDeviceArray: devices, currDeviceObjBuffer: edited } = state;
  // The arrow hands follow()'s own cleanup back to React, which runs it when the view goes away;
  // an open flow ends with it.
  useEffect(() => wizard.follow(), []);
  useHostSettings();

  // When a flow ends, the keyboard goes on from the card that began it.
  const root = useRef<HTMLDivElement>(null);
  // Null while there is no flow to come back from, -1 after a flow for a new device, otherwise the
  // place of the edited card.
  const beganAt = useRef<number | null>(null);
  useEffect(() => {
    if (isInFlow) {
      beganAt.current = edited ? devices.indexOf(edited) : -1;
    } else if (beganAt.current !== null) {
      const find = (selector: string) => root.current?.querySelector<HTMLElement>(selector);
      // After a deletion the next device has moved up to this place and gets the focus; if no card
      // is there, the add button does.
      const card = find(`[data-place="${beganAt.current}"]`) ?? find('.rc_add');
      // The focus falls to the body when the focused element is removed. If it is anywhere else,
      // the user has moved on and it must not be pulled back.
      if (document.activeElement === document.body) card?.focus();
      beganAt.current = null;
    }
  }, [isInFlow, edited, devices]);

  const note = listNote();
  return (
    <div className="rc_wizard" ref={root}>
      {wizard.step ? (
        <OpenDeviceCard step={wizard.step} />
      ) : (
        <div className="rc_step">
          <h2 className="only_spoken">{t('Devices')}</h2>
          <StaticDeviceCard />
          {devices.map((device, place) => (
            <DeviceCard key={device.name} device={device} place={place} />
          ))}
          <Button
            className="rc_card rc_add"
            isEnabled={state.canCreateMoreDevice}
            onClick={() => wizard.startConfig()}
          >
            <DeviceIcon of="add" />
            {t('Add a device')}
          </Button>
          {note && <p className="rc_note">{note}</p>}
        </div>
      )}
    </div>
  );
}

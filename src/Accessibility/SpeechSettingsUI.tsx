/*
 * Shows the dialog for the reading voice and writes each change straight to the shared speech
 * object, which holds the values in place of React state. Since React does not see those changes,
 * every control then raises a counter whose only effect is a new render that reads the values
 * again. A timer raises the same counter, which keeps the test button in step with the speech and
 * also brings in voices that arrive while the dialog is open.
 */
import { useEffect, useId, useReducer } from 'react';
import { i18n } from '../i18n';
import { ActionButton, ActionButtonColors } from '../widget/ActionButton';
import { ButtonBase } from '../widget/ButtonBase';
import type { BodyProps } from '../widget/dialogs/bodyProps';
import { calculatePercentage } from './calculatePercentage';
import { type SpeechSetting, orvaneSpeechSynthesis as speech, speechRanges } from './OrvaneSpeechSynthesis';

/** Milliseconds between two looks at the speech: the browser does not tell when it starts and ends. */
const speakingCheck = 500;

interface SliderProps {
  setting: SpeechSetting;
  label: string;
  isDisabled: boolean;
  /**
   * Called after the value is stored, so that the parent's new render shows it.
   */
  onChange: () => void;
}

function Slider({ setting, label, isDisabled, onChange }: SliderProps) {
  const id = useId();
  // Each range is 1 wide, so the 20 steps of the slider are 0.05 each.
  const { min, max, usual } = speechRanges[setting];
  const value = speech[setting];
  // Relative to the range, not to the usual value: a pitch of 1 between 0.5 and 1.5 reads "50 %".
  const percentage = `${calculatePercentage(min, max, value)} %`;
  // Serves the slider and the button that resets it. The setter cuts the value to its range before
  // it is saved.
  const change = (next: number) => {
    speech[setting] = next;
    speech.saveSettings();
    onChange();
  };
  return (
    <div className="speech_slider">
      <label htmlFor={id}>{label}</label>
      <input
        id={id}
        type="range"
        min={min}
        max={max}
        step={(max - min) / 20}
        value={value}
        disabled={isDisabled}
        aria-valuetext={percentage}
        onChange={(event) => change(event.target.valueAsNumber)}
      />
      <output>
        <bdi dir="auto">{percentage}</bdi>
      </output>
      <ButtonBase
        icon="undo"
        iconSizeStyle="20px"
        spokenLabel={i18n.t('Back to normal: {{setting}}', { setting: label })}
        isActive={!isDisabled && value !== usual}
        onClickCallback={() => change(usual)}
      />
    </div>
  );
}

/** Voice, pitch, speed and volume of what the program reads aloud. Each change is kept at once. */
export default function SpeechSettingsUI({ leave }: BodyProps<'speechSettings'>) {
  const voiceId = useId();
  // The count itself is not used; a new number is what makes React render again.
  const [, fetch] = useReducer((count: number) => count + 1, 0);
  // The dispatch function stays the same between renders, so one timer lasts as long as the dialog
  // and is cleared with it.
  useEffect(() => {
    const timer = setInterval(fetch, speakingCheck);
    return () => clearInterval(timer);
  }, []);
  const { t } = i18n;
  const voices = speech.getVoicesList();
  // These getters are read once per render, so they can be up to half a second behind.
  const { isReady: hasVoice, isSpeaking, languageName: language } = speech;

  const onTestVoice = () => {
    // Asks the speech object itself, because `isSpeaking` from the last render may be out of date.
    if (speech.isSpeaking) speech.stop();
    else speech.speak(t('Save a project Part 1'));
    // Updates the button without waiting for the timer, which catches a start that the browser
    // reports later.
    fetch();
  };

  return (
    <>
      <div className="dialog_field">
        <label htmlFor={voiceId}>{t('speech.voice', { language })}</label>
        <select
          id={voiceId}
          disabled={voices.length === 0}
          value={speech.getCurrentVoice()?.voiceURI}
          onChange={({ target }) => {
            // The select gives only the URI, while `setVoice` needs the voice object itself.
            const chosen = voices.find(({ voiceURI }) => voiceURI === target.value);
            if (chosen) speech.setVoice(chosen);
            speech.saveSettings();
            fetch();
          }}
        >
          {voices.map((voice) => (
            <option key={voice.voiceURI} value={voice.voiceURI}>
              {speech.voiceLabel(voice)}
            </option>
          ))}
        </select>
        <p className="speech_note">
          {t(voices.length > 0 ? 'speech.voices' : 'speech.noVoice', { language })}
        </p>
      </div>
      <Slider setting="pitch" label={t('Pitch')} isDisabled={!hasVoice} onChange={fetch} />
      <Slider setting="speed" label={t('Speed')} isDisabled={!hasVoice} onChange={fetch} />
      <Slider setting="volume" label={t('Volume')} isDisabled={!hasVoice} onChange={fetch} />
      <div className="dialog_buttons">
        <ActionButton
          icon={isSpeaking ? 'stop' : 'speech'}
          iconSizeStyle="20px"
          label={t(isSpeaking ? 'Stop' : 'Try it')}
          color={ActionButtonColors.accessible_grey}
          isActive={hasVoice}
          onClickCallback={onTestVoice}
        />
        <ActionButton label={t('Done')} color={ActionButtonColors.blue} isDefault onClickCallback={leave} />
      </div>
    </>
  );
}

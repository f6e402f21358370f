/** The older vision sensor: its configuration comes from its utility, or is pasted. */
import { useEffect, useRef, useState } from 'react';
import { hasVisionUtility, openVIZSensor, renameVizSensor } from '../../Manager/vision';
import { RCSettings, translate as t } from '../../settings';
import { validateConfig } from '../../Vision/configInput';
import { RCActionButton } from '../controls';
import { type CardProps, report, settingOf } from './card';

/** What is stored may be an old text of any kind; it is shown as it is. */
function inner(config: string): string {
  try {
    // Only the record's inner config is shown, indented by two spaces. A record without one makes
    // JSON.stringify return undefined, and the whole text is shown instead.
    return JSON.stringify(JSON.parse(config).config, null, 2) ?? config;
  } catch {
    // Text that is not JSON ends here, and so does the text null, since reading a member of it
    // throws.
    return config;
  }
}

export function VisionSettings({ device }: CardProps) {
  const { name, port, deviceType } = device;
  const config = settingOf(device, 'config');
  const defaultConfig = deviceType.defaultSettings?.config ?? '';
  // Undefined means that no edit is under way and the box shows the stored configuration. An empty
  // string is an edit too, that of a cleared box, so the tests below must ask for undefined and
  // not for falsy.
  const [typed, setTyped] = useState<string>();
  const [errorMessage, setErrorMessage] = useState('');
  // Holds the name as of the last effect run. It starts equal to the current name, so the first
  // run renames nothing.
  const lastName = useRef(name);
  useEffect(() => {
    if (lastName.current !== name) renameVizSensor(lastName.current, name);
    lastName.current = name;
  }, [name]);

  // Also the callback handed to the vision utility and the action of the reset button; neither
  // path goes through validateConfig here.
  const onUpdateConfig = (text: string) => {
    setErrorMessage('');
    report({ config: text });
  };
  // The typed text is dropped whether or not it is valid. After a refusal the box shows the stored
  // configuration again, with the message below it.
  const updateConfig = (text: string) => {
    const answer = validateConfig(text);
    setTyped(undefined);
    if (answer.isValid) onUpdateConfig(answer.config);
    else setErrorMessage(answer.msg);
  };
  const canOpen = hasVisionUtility() || RCSettings.visionWebUtilityUrl !== '';
  // The utility comes first if there is one, and hands its result back through onUpdateConfig. The
  // web page is opened without a callback, so its result has to be pasted into the box.
  const onOpenVisionConfiguration = () =>
    hasVisionUtility()
      ? openVIZSensor({ config, name, port: port[0] ?? 0 }, onUpdateConfig)
      : window.open(RCSettings.visionWebUtilityUrl, '_blank', 'noopener');

  return (
    <div className="rc_list">
      <label className="rc_list">
        <span className="rc_label">{t('vision.paste')}</span>
        <textarea
          className="rc_select rc_pasted"
          rows={8}
          dir="ltr"
          spellCheck={false}
          value={typed ?? (config === defaultConfig ? '' : inner(config))}
          onChange={({ target }) => setTyped(target.value)}
          onBlur={() => typed !== undefined && updateConfig(typed)}
          onPaste={(event) => {
            const text = event.clipboardData.getData('text');
            // A whole record takes the place of what was there; a piece is an edit like any other.
            if (event.currentTarget.value !== '' && !text.includes('"signatures"')) return;
            // Without this the browser would insert the text as well, and the change handler would
            // start an edit of its own.
            event.preventDefault();
            updateConfig(text);
          }}
        />
      </label>
      <p className="error_message" role="alert">
        {errorMessage}
      </p>
      <div className="rc_row">
        {canOpen && (
          <RCActionButton color="blue" onClick={onOpenVisionConfiguration}>
            {t('Configure')}
          </RCActionButton>
        )}
        <RCActionButton onClick={() => onUpdateConfig(defaultConfig)}>{t('vision.reset')}</RCActionButton>
      </div>
    </div>
  );
}

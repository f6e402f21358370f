/*
 * Draws a labelled switch that takes its starting position from `compilerSettings.useCloud` and
 * writes each change straight back there. It draws nothing outside the desktop shell, or where
 * `compiles` is false.
 */
import { compilerSettings } from '../../Compiler/compilerSettings';
import { i18n } from '../../i18n';
import { compiles } from '../../lines';
import { PlatformIsDesktop } from '../../platformInfo';
import type { TextKey } from '../../textKeys';
import { useAppState } from '../../useAppState';
import { ToggleSlider } from '../../widget/ToggleSlider';

/** Only the desktop shell has a compiler of its own to choose. */
export function CloudCompilerToggle() {
  useAppState();
  if (!PlatformIsDesktop || !compiles) return null;
  // The language matters here: in Turkish, `i` becomes `İ`, not `I`.
  const inCapitals = (key: TextKey) => i18n.t(key).toLocaleUpperCase(i18n.language);
  return (
    // biome-ignore lint/a11y/noLabelWithoutControl: the switch is its control
    <label className="device_info compiler_toggle">
      <span>{i18n.t('Compiler Toggle')}:</span>
      <ToggleSlider
        nameForOn={inCapitals('Enabled')}
        nameForOff={inCapitals('Disabled')}
        initToggleVal={compilerSettings.useCloud}
        onToggleCallback={(isOn) => {
          compilerSettings.useCloud = isOn;
        }}
      />
    </label>
  );
}

import { compilerSettings } from '../../Compiler/compilerSettings';
import { i18n } from '../../i18n';
import { PlatformIsDesktop } from '../../platformInfo';
import { targetIsMiboOrKeldaOrTorra } from '../../targetPlatform';
import { useAppState } from '../../useAppState';

/** Only the desktop shell has a compiler of its own to choose. */
export function CloudCompilerToggle() {
  useAppState();
  if (!PlatformIsDesktop || !targetIsMiboOrKeldaOrTorra) return null;
  const { useCloud } = compilerSettings;
  return (
    <label className="device_info compiler_toggle">
      <span>{i18n.t('Compiler Toggle')}:</span>
      <input
        type="checkbox"
        role="switch"
        aria-checked={useCloud}
        checked={useCloud}
        onChange={({ target }) => {
          compilerSettings.useCloud = target.checked;
        }}
      />
      <b aria-hidden="true">{i18n.t(useCloud ? 'Enabled' : 'Disabled').toLocaleUpperCase(i18n.language)}</b>
    </label>
  );
}

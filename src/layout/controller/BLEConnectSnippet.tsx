/*
 * Offers the remembered brain numbers in a drop-down, with one button to add a number and one to
 * remove the number shown. The list lives in `brainInfoStore`, and its first entry is the one
 * selected. Choosing and adding both end in `connectToNumber`, while removing also disconnects.
 * The actions are wrapped in `leaveFor`, so the panel closes before a prompt opens or a connection
 * starts.
 */
import { MODALCONTROL } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ButtonBase } from '../../widget/ButtonBase';
import type { DevicePanelProps } from './BrainInfoSnippet';
import { brainInfoStore } from './brainInfoStore';
import { askForBrainId, connectToNumber, disconnect } from './connect';

async function addBrain(): Promise<void> {
  const id = await askForBrainId();
  // Without a number nothing is attempted, and the present connection stays as it is.
  if (id !== undefined) await connectToNumber(id);
}

function removeBrain(id: number): void {
  MODALCONTROL.showDeleteDevicePrompt(i18n.t('controller.removeBrainQuestion', { id }), (yes) => {
    if (!yes) return;
    // The number leaves the list at once; the disconnection is started but not waited for.
    brainInfoStore.remove(id);
    void disconnect();
  });
}

/** The brains that were called by their number before. */
export function BLEConnectSnippet({ leaveFor }: DevicePanelProps) {
  const { ids } = useStore(brainInfoStore);
  // Undefined for an empty list, which also makes the minus button inactive.
  const [recent] = ids;
  return (
    <fieldset className="recent_brains">
      <legend>{i18n.t('controller.recentBrains')}</legend>
      {brainInfoStore.hasPreviouslyConnectedBrains() ? (
        <select
          aria-label={i18n.t('Robot number')}
          value={recent}
          onChange={({ target }) => leaveFor(() => connectToNumber(Number(target.value)))()}
        >
          {ids.map((id) => (
            <option key={id}>{id}</option>
          ))}
        </select>
      ) : (
        <span>{i18n.t('AddABrain')}</span>
      )}
      <ButtonBase label="+" spokenLabel={i18n.t('AddABrain')} onClickCallback={leaveFor(addBrain)} />
      <ButtonBase
        label="-"
        spokenLabel={i18n.t('controller.removeBrain')}
        isActive={recent !== undefined}
        onClickCallback={leaveFor(() => recent !== undefined && removeBrain(recent))}
      />
    </fieldset>
  );
}

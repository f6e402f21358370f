/*
 * Shows how the desktop update stands and offers the steps that fit its state. What is drawn comes
 * from a snapshot that read takes of the shared updater, once at the first render and again after
 * the notes have been looked for; changes in between are not seen. The buttons act on the updater
 * itself. Asking for progress ends this dialog and hands over to watchDownload, which brings the
 * update dialog back if the download ends without being ready.
 */
import { useEffect, useState } from 'react';
import { formatAppVersionString } from '../../appVersionInfo';
import { type DesktopUpdate, desktopUpdatePort } from '../../controls/desktopUpdate';
import { MODALCONTROL } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { getLogger } from '../../logger';
import type { TextKey } from '../../textKeys';
import { changeLogFolder } from '../../updater/changelogs';
import type { UpdateState } from '../../updater/DesktopUpdateController';
import { ActionButton, ActionButtonColors } from '../ActionButton';
import type { BodyProps } from './bodyProps';
import { ChangeLog, Versions } from './ChangeLog';

const log = getLogger('UpdateNotification');
/** The notes may still be on their way when the dialog opens. */
const secondLookMs = 2000;

/**
 * The Record type demands a text for each state, so a new one does not compile until it has a line
 * here. The text for “missing” is chosen once, when the module loads.
 */
const messages: Record<UpdateState, TextKey> = {
  unknown: 'update.unknown',
  newest: 'You have the newest version.',
  missing: currentLine.virtualOnly ? 'update.fetch' : 'Desktop update failed',
  downloading: 'The new version is on its way. You can go on working.',
  ready: 'Pelmora closes and starts again. Your project comes back by itself.',
};

/**
 * Without an updater this still gives something to draw: state “unknown” and no update needed,
 * which leaves Close as the one button.
 */
const read = (updater: DesktopUpdate | undefined) => {
  const info = updater?.checkForUpdateResult.updateInfo;
  return {
    currentVersion: updater ? formatAppVersionString(updater.currentAppVersion) : '',
    newVersion: updater ? formatAppVersionString(info?.version) : '',
    requiresAdmin: info?.requiresAdmin ?? false,
    needsUpdate: updater?.checkForUpdateResult.needsUpdate ?? false,
    state: updater?.state ?? 'unknown',
    changeLogs: updater?.changeLogs ?? [],
  };
};

/** Ends with the download. One that has come whole is then offered by the updater itself. */
function watchDownload(updater: DesktopUpdate): void {
  // The id tells this progress dialog from any that is shown later.
  const id = MODALCONTROL.showInstallerDownloadProgress(updater.downloadProgress);
  const end = () => {
    updater.downloadHasEnded.unregisterCallback(end);
    // People may have closed the progress or opened something else by now; then the end of the
    // download must not disturb what is there.
    if (MODALCONTROL.store.get().dialog?.id !== id) return;
    if (updater.state === 'ready') MODALCONTROL.close(id);
    else MODALCONTROL.showUpdateAvailableDesktop();
  };
  // The download may have ended between the snapshot and the press on the button. Then no further
  // end would be reported, so it is dealt with at once.
  if (updater.state === 'downloading') updater.downloadHasEnded.registerCallback(end);
  else end();
}

/** The desktop shell's update: what is new, and when to install it. */
export default function UpdateNotificationDesktop({ leave, finish }: BodyProps<'desktopUpdate'>) {
  const updater = desktopUpdatePort.current;
  const [shown, setShown] = useState(() => read(updater));
  const [hasFailed, setFailed] = useState(false);
  // Keeps the change log on screen, though without entries, while notes may still come. Once the
  // second look is over, a list without entries disappears.
  const [mayGetNotes, setMayGetNotes] = useState(changeLogFolder() !== '');

  useEffect(() => {
    if (!updater) return;
    // Reads the updater afresh, as the effect runs after the render that took the snapshot.
    const { needsUpdate, state } = read(updater);
    if (needsUpdate && state !== 'downloading') updater.isUpdateModelOpen = true;
    const timer = setTimeout(async () => {
      if (updater.changeLogs.length === 0) await updater.getChangeLogs();
      // Takes everything again, not just the notes. If the state went from “downloading” to
      // “ready” meanwhile, the buttons for installing appear now.
      setShown(read(updater));
      setMayGetNotes(false);
    }, secondLookMs);
    // Closing within two seconds cancels the second look, and the updater is told that the dialog
    // is gone.
    return () => {
      clearTimeout(timer);
      updater.isUpdateModelOpen = false;
    };
  }, []);

  // With false the dialog leaves once startUpdate has gone through; with true it stays, since the
  // program is to restart. A failure keeps it open in both cases and puts the failure text in
  // place of the state's message.
  const install = async (restartNow: boolean) => {
    try {
      await updater?.startUpdate(restartNow);
      if (!restartNow) leave();
    } catch (error) {
      log.error('the update could not be installed:', error);
      setFailed(true);
    }
  };

  const skip = () => {
    updater?.skipUpdate();
    leave();
  };

  const { needsUpdate, state, requiresAdmin, changeLogs } = shown;
  const isReady = state === 'ready';
  // When ready there are Skip, Later and Update now, the last being the default. Later is not a
  // mere close: it calls install(false). In the other states the same button is called Close and
  // only leaves.
  return (
    <>
      <p className="dialog_message">{i18n.t(hasFailed ? 'Desktop update failed' : messages[state])}</p>
      {needsUpdate && <Versions current={shown.currentVersion} next={shown.newVersion} />}
      {needsUpdate && (changeLogs.length > 0 || mayGetNotes) && (
        <ChangeLog entries={changeLogs} prefix="Version: " />
      )}
      {isReady && requiresAdmin && (
        <p className="dialog_note">{i18n.t("You need the computer's administrator password for this.")}</p>
      )}
      <div className="dialog_buttons">
        {isReady && (
          <ActionButton
            label={i18n.t('Skip this version')}
            color={ActionButtonColors.accessible_grey}
            onClickCallback={skip}
          />
        )}
        <ActionButton
          isDefault={!isReady}
          label={i18n.t(isReady ? 'Later' : 'Close')}
          color={ActionButtonColors.accessible_grey}
          onClickCallback={() => (isReady ? void install(false) : leave())}
        />
        {isReady && (
          <ActionButton
            isDefault
            label={i18n.t('Update now')}
            color={ActionButtonColors.blue}
            onClickCallback={() => void install(true)}
          />
        )}
        {state === 'downloading' && updater && (
          <ActionButton
            label={i18n.t('update.showProgress')}
            color={ActionButtonColors.blue}
            onClickCallback={() => finish(() => watchDownload(updater))}
          />
        )}
        {needsUpdate && currentLine.virtualOnly && (
          <ActionButton
            isDefault
            label={i18n.t('Get it')}
            color={ActionButtonColors.blue}
            onClickCallback={() => finish(() => updater?.openManualDownload())}
          />
        )}
      </div>
    </>
  );
}

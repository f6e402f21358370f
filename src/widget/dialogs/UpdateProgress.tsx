/*
 * Draws a firmware update from the store that comes with the body. While the store holds a
 * request, the question replaces the progress bar, and its buttons answer through
 * body.onReconnect; when the request is gone, the bar returns. Nothing here writes to the store:
 * the update behind it decides what is shown. The note to keep things going gives way to an OK
 * when the state equals body.doneState.
 */
import type { ReconnectRequest } from '../../controls/dialogs';
import { serialPromptTexts } from '../../controls/dialogs/devices';
import { i18n } from '../../i18n';
import { currentLine, drivesRobot } from '../../lines';
import { currentTargetName } from '../../targetPlatform';
import { useStore } from '../../useStore';
import { ActionButton, ActionButtonColors } from '../ActionButton';
import { OutsideLink } from '../smallButtons';
import type { BodyProps } from './bodyProps';
import { takeFocus } from './focus';
import { ProgressBar } from './progress';

type Props = BodyProps<'updateProgress'>;

/**
 * Chosen once, when the module loads, so the line must be settled by then.
 */
const KEEP_ACTIVE_KEY = drivesRobot ? 'Keep update going' : 'firmware.keepCableIn';

/** A handheld controller's update has many small steps. People see fewer: each text, and the steps that it stands for. */
const controllerMessages: Record<string, string[]> = {
  'Loading Firmware File': ['Loading Firmware File', 'Parsing Firmware File'],
  'Connecting to controller': ['Waiting For Connection', 'Waiting serial For Reconnect'],
  'Reboot into update mode': ['Entering DFU', 'Waiting For Reconnect'],
  'Updating Radio': ['Entering Radio Update Mode', 'Updating Radio', 'Waiting For Radio Reboot'],
  Rebooting: ['Rebooting'],
  'Updating Firmware': ['Updating Firmware'],
  'Update Complete': ['Update Complete'],
};

/**
 * For a controller, “Parsing Firmware File” is shown as “Loading Firmware File”. A step that no
 * row lists gives undefined, and the message stays blank; other devices show their steps as they
 * come.
 */
const getMessage = (device: Props['body']['device'], msg: string) =>
  device !== 'controller'
    ? msg
    : Object.keys(controllerMessages).find((key) => controllerMessages[key]?.includes(msg));

/** What to choose in the browser's list, in two texts. */
function questionOf(device: Props['body']['device'], { isDfu }: ReconnectRequest): string[] {
  if (device === 'brain')
    return serialPromptTexts('admin', currentLine.cableGoesTo === 'robot' ? 'Robot' : 'Brain');
  const ofController = isDfu ? 'firmware.chooseUpdateMode' : 'firmware.chooseController';
  // An arm has one question, whatever isDfu says; for a controller isDfu decides.
  const key = device === 'arm' ? 'arm.chooseForUpdate' : ofController;
  // Both texts have numbered keys: a controller in update mode gets “firmware.chooseUpdateMode 1”
  // and “firmware.chooseUpdateMode 2”.
  return ([1, 2] as const).map((part) => i18n.t(`${key} ${part}`, { platform: currentTargetName }));
}

/**
 * The ref runs when the button appears. That can be long after the dialog has opened, when the
 * window no longer claims the keyboard for new content.
 */
const OkButton = ({ onPress }: { onPress: () => void }) => (
  <ActionButton
    ref={takeFocus}
    label={i18n.t('OK')}
    color={ActionButtonColors.blue}
    onClickCallback={onPress}
  />
);

/** A browser shows its list of devices only within a click: this is that click. */
function ReconnectPrompt({ body, request }: Pick<Props, 'body'> & { request: ReconnectRequest }) {
  // At the first connection there is no Cancel, so OK is the one answer. Later, Cancel answers
  // false, which is not the same as closing the dialog.
  return (
    <>
      <div className="dialog_lines" role="alert">
        {questionOf(body.device, request).map((text) => (
          <p key={text}>{text}</p>
        ))}
      </div>
      <div className="dialog_buttons">
        <OutsideLink label={i18n.t('more info')} address={body.helpAddress} />
        {!request.isFirstConnect && (
          <ActionButton
            label={i18n.t('Cancel')}
            color={body.device === 'brain' ? ActionButtonColors.blue : ActionButtonColors.accessible_grey}
            onClickCallback={() => body.onReconnect(false)}
          />
        )}
        <OkButton onPress={() => body.onReconnect(true)} />
      </div>
    </>
  );
}

/** A firmware update: how far it is, and the question whether it may open the device's port (again). */
export function UpdateProgress({ body, leave }: Props) {
  const { state, percent, msg, request } = useStore(body.store);
  if (request) return <ReconnectPrompt body={body} request={request} />;
  // The store's msg is a key and not yet a text; nameOf turns it into words.
  const message = getMessage(body.device, msg);
  return (
    <div className="dialog_progress">
      <p aria-live="polite">{message && i18n.nameOf(message)}</p>
      <ProgressBar fraction={percent} label={i18n.t('Robot update')} />
      {state === body.doneState ? (
        <div className="dialog_buttons">
          <OkButton onPress={leave} />
        </div>
      ) : (
        <p className="dialog_note">{i18n.t(KEEP_ACTIVE_KEY)}</p>
      )}
    </div>
  );
}

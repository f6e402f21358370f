/** Connecting to a robot, the permissions that it takes, and keeping its firmware current. */
import { latinDigits } from '@pelmora/basics';
import type { ReactNode } from 'react';
import { openLink } from '../../helpers';
import { i18n } from '../../i18n';
import { currentLine } from '../../lines';
import { OSisWindows } from '../../platformInfo';
import { currentTargetName } from '../../targetPlatform';
import type { TextKey } from '../../textKeys';
import { articleAddress, firmwareArticle, linkTo } from './articles';
import type { TextCheck } from './bodies';
import { accept, decline, despite, ok } from './buttons';
import type { DialogHost } from './host';
import { textPrompt } from './prompts';
import { allOf, notBlank } from './textChecks';

/** Product numbers that robots report, and what the failure notice calls them. */
const updatedProducts: Record<number, { deviceType: string; devicePlatform: string }> = {
  65: { deviceType: 'Orvane Dibbit Robot', devicePlatform: 'Dibbit' },
  49: { deviceType: 'Orvane Pello Brain', devicePlatform: 'Pello' },
};
/**
 * Stands in for every product number that the table above lacks.
 */
const coder = { deviceType: 'Orvane Coder', devicePlatform: '' };

/** The two texts that explain the browser's list of ports. */
export function serialPromptTexts(port: 'admin' | 'user', deviceWord: TextKey): [string, string] {
  // With a handheld, the cable goes to the controller and not to the robot, so both texts change
  // their wording and the names put into them.
  const isHandheld = currentLine.cableGoesTo === 'handheld';
  // The result has to be an existing translation key, letter for letter. The user port on Windows
  // with a handheld gives "WebSerial Will Connect User - Windows 1 - Flenn" for the first part;
  // the admin port elsewhere gives just "WebSerial Will Connect 1".
  const key = (part: 1 | 2) =>
    `WebSerial Will Connect${port === 'user' ? ' User' : ''}${OSisWindows ? ' - Windows' : ''} ${part}${isHandheld ? ' - Flenn' : ''}` as const;
  const [platform, device] = [currentTargetName, i18n.t(deviceWord)];
  return [
    i18n.t(key(1), { platform: isHandheld ? i18n.t('Orvane Flenn') : platform, device }),
    i18n.t(key(2), { platform, device: isHandheld ? 'Controller' : device }),
  ];
}

/**
 * Binds all these dialogs to one host. The helpers before the returned object are shared by
 * several dialogs and stay private.
 */
export const createDeviceDialogs = (host: DialogHost) => {
  const { renderPrompt } = host;

  /**
   * A step that the phone's system takes: the button waits for it, then the dialog closes and the caller goes on. If
   * the step fails, the dialog stays for another try.
   */
  function hostStep(
    title: string,
    message: ReactNode,
    label: string,
    step: () => unknown,
    resolve: () => void,
  ) {
    // Belongs to this one dialog. Its button stays usable while the step is under way, so a second
    // press has to be caught here, or the system would be asked twice.
    let running = false;
    const action = async () => {
      if (running) return;
      running = true;
      try {
        await step();
        // The id is assigned further down, but this runs only after a press, when the dialog has
        // long been shown. The caller's resolve is handed to the host along with the closing.
        host.finish(id, resolve);
      } catch {
        // Lets the button work again. The error itself is not reported; the dialog that stays is
        // the only sign of it.
        running = false;
      }
    };
    // staysOpen keeps the press from closing the dialog, since only a step that succeeded may do
    // that.
    const button = { ...accept(label, () => void action()), staysOpen: true };
    // Escape is switched off, so that the step isn't passed over by accident. Should the dialog go
    // in some other way, onGone still lets the caller go on.
    const id = renderPrompt({ title, message, buttons: [button], closeOnEscape: false, onGone: resolve });
  }

  // Asks for one line of text, beginning with an empty field. The entry has to pass the caller's
  // validator and must not be blank, so a validator need not deal with blanks itself. Answers the
  // number of the dialog.
  const entry = (
    title: string,
    label: string,
    validator: TextCheck,
    callback: (text: string | null) => void,
    message?: string,
  ) =>
    renderPrompt(
      textPrompt({
        title,
        message,
        label,
        start: '',
        shape: latinDigits,
        check: allOf([validator, notBlank]),
        answer: callback,
      }),
    );

  function scanList(view: 'brainScanList' | 'desktopBrainScanList', onClose?: (connected: boolean) => void) {
    // Does nothing until the list has given its own function, so a dialog that goes before then
    // ends without an error.
    let cancel = () => {};
    const setCancel = (given: () => void) => {
      cancel = given;
    };
    renderPrompt({
      title: i18n.t('Choose your robot'),
      body: { view, onClose, setCancel },
      closeOnEscape: true,
      // The arrow looks cancel up when the dialog goes. Passing cancel itself would keep the empty
      // function from above for good.
      onGone: () => cancel(),
    });
  }

  // The article is chosen at the time of the call, so it fits the hardware that is set then.
  const openFirmwareUpdateInstruction = (): void => void openLink(articleAddress(firmwareArticle()));

  return {
    openFirmwareUpdateInstruction,

    showFieldwardenPrompt(): void {
      renderPrompt({
        message: i18n.t('Fieldwarden Detected'),
        body: linkTo('more info', articleAddress('field-controller')),
        buttons: [ok()],
        closeOnClick: true,
      });
    },

    // Without a second message, or with an empty one, no blank lines are left behind the first.
    showWebSerialUpdateError(message1: string, message2: string | undefined, link: string): void {
      renderPrompt({
        message: message2 ? `${message1}\n\n${message2}` : message1,
        body: linkTo('more info', link),
        buttons: [ok()],
        closeOnClick: true,
      });
    },

    // The note stands in the body, apart from the message. cancelCallback belongs to the Cancel
    // button; a caller that wants to hear of the dialog's going as such passes onGone.
    showBLPrompt(
      message: string,
      note: string,
      yesCallback: () => void,
      cancelCallback: () => void,
      onGone?: () => void,
    ): void {
      renderPrompt({
        message,
        body: { view: 'lines', lines: [note] },
        buttons: [decline(i18n.t('Cancel'), cancelCallback), accept(i18n.t('Yes'), yesCallback)],
        closeOnClick: true,
        onGone,
      });
    },

    showUnsupportedBlockForMonitor(): void {
      const first = i18n.t('The dropped block is not supported for monitoring');
      renderPrompt({
        message: `${first} \n${i18n.t('Only sensing and variable reporter blocks')}`,
        buttons: [ok()],
        closeOnClick: true,
      });
    },

    showAndroidLocationOnPrompt(_sdk: unknown, callback: () => unknown, resolve: () => void): void {
      const message = i18n.t('Android Location', { platform: currentTargetName });
      hostStep(i18n.t('Android Location Service'), message, i18n.t('Continue'), callback, resolve);
    },

    /** Explains first what the system is about to ask. */
    showAndroidPermissionPrompt(
      title: string,
      message: string,
      callback: () => unknown,
      resolve: () => void,
    ): void {
      // Differs from the prompt for a switched-off service only in the words on the button;
      // waiting and trying again are left to hostStep.
      hostStep(title, message, i18n.t('Continue'), callback, resolve);
    },

    showAndroidEnableServicePrompt(
      title: string,
      message: string,
      callback: () => unknown,
      resolve: () => void,
    ): void {
      hostStep(title, message, i18n.t('Open Settings'), callback, resolve);
    },

    showAndroidInvalidProject(title: string, message: string): void {
      renderPrompt({ title, message, buttons: [ok()] });
    },

    showDesktopBluetoothDisabled(): void {
      renderPrompt({ message: i18n.t('Bluetooth Disabled Message'), buttons: [ok()] });
    },

    /** Takes the product number that the robot reported. */
    showUpdateFailed(deviceType: number): void {
      // Product 65 is named as the Dibbit robot; a number that is not in the table, such as 50,
      // gets the coder's name and an empty platform.
      const message = i18n.t('Update failed message', updatedProducts[deviceType] ?? coder);
      renderPrompt({ message, buttons: [ok()], closeOnClick: true });
    },

    showPelloOutOfDate(): void {
      // staysOpen keeps the dialog there while the article is read, so that the person can come
      // back to it and close it.
      const help = {
        ...accept(i18n.t('Open Help')),
        address: articleAddress('pello-bootloader'),
        staysOpen: true,
      };
      renderPrompt({ title: i18n.t('Pello Old Bootloader'), buttons: [help, accept(i18n.t('Close'))] });
    },

    showFirmwareInstructions(): void {
      renderPrompt({
        title: i18n.t('Firmware Instruction 1'),
        body: { view: 'firmwareHelp', address: articleAddress(firmwareArticle()) },
        buttons: [accept(i18n.t('Close'))],
        closeOnClick: true,
      });
    },

    /**
     * Explains the browser's port chooser first; the confirming click opens it. `onLeave` runs when the person does not
     * connect; with `useBluetooth` they can choose that way.
     */
    showWebSerialPrompt(
      message1: string,
      message2: string,
      callback: () => unknown,
      { onLeave, useBluetooth }: { onLeave?: () => void; useBluetooth?: () => void } = {},
    ): number {
      // Cancel and onGone both lead to onLeave, so leaving without the button is noticed too. The
      // Bluetooth button appears only when the caller offers that way. callback is called directly
      // in the click: browsers open the port chooser only in answer to a user's action, so nothing
      // may be awaited before it.
      return renderPrompt({
        message: `${message1}\n\n${message2}`,
        body: linkTo('Get the driver', articleAddress('serial-driver')),
        buttons: [
          decline(i18n.t('Cancel'), onLeave),
          ...(useBluetooth ? [decline(i18n.t('controller.useBluetooth'), useBluetooth)] : []),
          accept(i18n.t('Connect'), () => void callback()),
        ],
        onGone: onLeave,
      });
    },

    /** The number of a brain to connect to. Answers null when the person gives up. */
    showBrainIdPrompt(validator: TextCheck, callback: (id: string | null) => void): void {
      entry(i18n.t('Which robot?'), i18n.t('Robot number'), validator, callback);
    },

    /** The code that a locked brain shows on its screen. Answers null when the person gives up. */
    showBrainLockCodePrompt(
      validator: TextCheck,
      callback: (code: string | null) => void,
      message?: string,
    ): number {
      // message can carry a word above the field, for instance when the prompt is shown again. The
      // number answered is that of the dialog, not the code.
      return entry(
        i18n.t('This robot is locked'),
        i18n.t("Code on the robot's screen"),
        validator,
        callback,
        message,
      );
    },

    // Removing takes a deliberate choice: Cancel is made the default here, which decline alone
    // does not do, and the red button is not.
    showDeleteDevicePrompt(message: string, callback: (yes: boolean) => void): void {
      renderPrompt({
        message,
        buttons: [
          { ...decline(i18n.t('Cancel'), () => callback(false)), isDefault: true },
          despite(i18n.t('Remove'), () => callback(true)),
        ],
        // A dialog that goes without a choice counts as a no, so the caller is not left waiting.
        onGone: () => callback(false),
      });
    },

    // Both lists share one dialog and differ only in the view that draws them. onClose goes on to
    // that view, which can tell it whether a robot was connected.
    showBrainScanList: (onClose?: (connected: boolean) => void): void => scanList('brainScanList', onClose),
    showDesktopBrainScanList: (onClose?: (connected: boolean) => void): void =>
      scanList('desktopBrainScanList', onClose),
  };
};

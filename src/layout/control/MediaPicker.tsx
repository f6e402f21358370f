/*
 * Offers built-in pictures or sounds and a button for choosing a file from the device. Either way
 * the choice ends the dialog and reaches the caller's callback, as a file's content or as the
 * address of a built-in item. Sounds can be tried first, and the shared player store tells which
 * one is playing, so its button turns into a stop sign.
 */
import { useEffect } from 'react';
import { ActionButtonColors } from '../../controls/dialogs';
import { chooseFile } from '../../FileSys/FileSystem/chooseFile';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ActionButton } from '../../widget/ActionButton';
import { ButtonBase } from '../../widget/ButtonBase';
import type { BodyProps } from '../../widget/dialogs/bodyProps';
import { builtIn } from './library';
import { playerStore, playSoundOnPC, stopSoundOnPC } from './player';
import './control.css';

/**
 * File endings offered to the chooser, without the dot and looked up by the kind of media.
 */
const extensions = { image: ['png', 'jpg', 'jpeg'], sound: ['mp3', 'wav', 'm4a', 'ogg'] };

/** The pictures or sounds that come with the program, and the way to a file of one's own. */
export default function MediaPicker({ body: { kind, uploadCallback }, finish }: BodyProps<'mediaPicker'>) {
  const { playing } = useStore(playerStore);
  // The callback is handed to finish instead of being called here, so closing the dialog and
  // passing on the choice stay one step.
  const choose = (source: Blob | string) => finish(() => uploadCallback(source));
  const offered = builtIn(kind);
  // The player function is returned, not called: React runs it as the cleanup, so a sound on trial
  // falls silent when the dialog closes.
  useEffect(() => stopSoundOnPC, []);
  return (
    <div className="media_picker">
      <ActionButton
        color={ActionButtonColors.blue}
        icon="open"
        label={i18n.t(`media.${kind}.own`)}
        // If people close the browser's list without a choice, this list is shown again.
        onClickCallback={() => chooseFile(extensions[kind]).then(choose, () => {})}
      />
      <p className="control_note">{i18n.t(`media.${kind}.rules`)}</p>
      {offered.length > 0 && (
        <ul className={`media_library of_${kind}`}>
          {offered.map(({ name, address }) => (
            <li key={address}>
              <button type="button" className="media_choice" onClick={() => choose(address)}>
                {kind === 'image' && <img src={address} alt="" />}
                {name}
              </button>
              {kind === 'sound' && (
                <ButtonBase
                  domClassName="slot_action"
                  icon={playing === address ? 'stop' : 'play'}
                  spokenLabel={i18n.t('media.listen', { name })}
                  isPressed={playing === address}
                  onClickCallback={() => void playSoundOnPC(address)}
                />
              )}
            </li>
          ))}
        </ul>
      )}
    </div>
  );
}

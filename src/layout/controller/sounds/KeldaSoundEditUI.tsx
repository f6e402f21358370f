/*
 * Draws a form over the open project's sounds and touches the project only on Save. The rows live
 * in React state as a list with an empty row at its end; edits and deletions replace that list,
 * never change it in place. Save turns the rows back into plain sounds or refuses them, in which
 * case the dialog stays open with its error. When they are accepted, the project, the sound player
 * and the toolbox are updated in that order before the dialog finishes.
 */
import { useState } from 'react';
import { blockEditorPort } from '../../../controls/blockEditor';
import type { KeldaSound } from '../../../FileSys/ProjectData/ProjectRecord';
import { projectManager } from '../../../FileSys/ProjectManager';
import { i18n } from '../../../i18n';
import { soundSystem } from '../../../SoundSystem';
import { AnswerButtons } from '../../../widget/AnswerButtons';
import { ButtonBase } from '../../../widget/ButtonBase';
import type { BodyProps } from '../../../widget/dialogs/bodyProps';
import { canDelete, editRow, isNewRow, rowsOf, soundsToSave } from './soundList';
import './sounds.css';

/** The sounds that a program can ask the computer to play. It works on a copy until Save. */
export default function KeldaSoundEditUI({ finish, leave }: BodyProps<'keldaSounds'>) {
  const project = projectManager.currentProject;
  // The function runs on the first render only, so drawing again does not overwrite what has been
  // typed.
  const [sounds, setSounds] = useState(() => rowsOf(project?.keldaSounds ?? []));
  const [isEnabled, setEnabled] = useState(project?.keldaSoundsEnabled ?? false);
  const [showError, setShowError] = useState(false);

  function onSave(): void {
    const list = soundsToSave(sounds);
    // Set on each attempt, so an earlier refusal's message does not outlive a list that is
    // accepted.
    setShowError(!list);
    if (!list) return;
    project?.updateSoundsEnabled(isEnabled);
    project?.updateSoundList(list);
    soundSystem.loadSounds(list);
    // The sound block offers the names.
    blockEditorPort.current?.rebuildToolbox();
    finish();
  }

  const onEditName = (index: number, name: string) => setSounds(editRow(sounds, index, { name }));
  const onEditUrl = (index: number, url: string) => setSounds(editRow(sounds, index, { url }));
  // Rows are matched by position, since two of them may have the same name while they are edited.
  const onDeleteSound = (index: number) => setSounds(sounds.filter((_, other) => other !== index));

  const renderRow = (sound: KeldaSound, index: number) => {
    // An address is laid out from left to right even in a right-to-left language, while a name
    // follows its own letters.
    const field = (part: keyof KeldaSound, placeholder: string, onEdit: typeof onEditName) => (
      <input
        type="text"
        aria-label={placeholder}
        placeholder={placeholder}
        dir={part === 'url' ? 'ltr' : 'auto'}
        spellCheck={false}
        value={sound[part]}
        onChange={({ target }) => onEdit(index, target.value)}
      />
    );
    // The position is the key because the name changes with each letter; a key made from it would
    // replace the input and lose the focus while typing.
    return (
      <div className="sound_row" key={index}>
        {field('name', i18n.t('Enter sound name'), onEditName)}
        {field('url', i18n.t('Enter sound URL (wav, mp3, webm, etc)'), onEditUrl)}
        {!isNewRow(sounds, index) && (
          <ButtonBase
            icon="trash"
            spokenLabel={i18n.t('sounds.delete', { name: sound.name })}
            isActive={canDelete(sounds)}
            onClickCallback={() => onDeleteSound(index)}
          />
        )}
      </div>
    );
  };

  return (
    <>
      <div className="sound_list">
        <div className="sound_row" aria-hidden="true">
          <b>{i18n.t('sounds.name')}</b>
          <b>{i18n.t('sounds.address')}</b>
        </div>
        {sounds.map(renderRow)}
      </div>
      {showError && (
        <p className="sound_error" role="alert">
          {i18n.t('sounds.error')}
        </p>
      )}
      <label className="sound_switch">
        <input
          id="enableSounds"
          type="checkbox"
          checked={isEnabled}
          onChange={({ target }) => setEnabled(target.checked)}
        />
        {i18n.t('sounds.enable')}
      </label>
      <AnswerButtons label={i18n.t('Save')} onAccept={onSave} onDecline={leave} />
    </>
  );
}

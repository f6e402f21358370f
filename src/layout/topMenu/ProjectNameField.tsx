import { useId, useState } from 'react';
import { Button } from 'react-aria-components/Button';
import { Dialog, DialogTrigger } from 'react-aria-components/Dialog';
import { projectNameStore } from '../../controls/projectName';
import { SaveStatusMessages, topMenuStore, type Work } from '../../controls/topMenu';
import { i18n } from '../../i18n';
import type { TextKey } from '../../textKeys';
import { useStore } from '../../useStore';
import { AnswerButtons } from '../../widget/AnswerButtons';
import { EditableText } from '../../widget/EditableText';
import { Icon, type IconName } from '../../widget/Icon';
import { Popup } from '../../widget/Popup';
import { checkName, nameComplaint } from './projectName';

interface SaveWords {
  key: TextKey;
  icon: IconName;
  tone?: 'good' | 'warning';
}

/** Where people save by hand, they are reminded only when there is something to save. */
const saveWords: Record<Work | 'saving', SaveWords> = {
  none: { key: 'No changes yet', icon: 'file' },
  inFile: { key: 'Saved', icon: 'check', tone: 'good' },
  unsaved: { key: 'Remember to save', icon: 'save', tone: 'warning' },
  unread: { key: 'project.unread', icon: 'open' },
  saving: { key: 'Saving ...', icon: 'refresh' },
};

/** The words of all states, a line each. Room for the longest is kept, so that Undo stays where it is while a change is saved. */
const wordsOfAllStates = () =>
  Object.values(saveWords)
    .map(({ key }) => i18n.t(key))
    .join('\n');

/** Whether the project is saved, in words and a picture. */
const SaveState = () => {
  const { saveStatus, work } = useStore(topMenuStore);
  const isSaving = saveStatus === SaveStatusMessages.saving;
  const { key, icon, tone = 'calm' } = saveWords[isSaving ? 'saving' : work];
  return (
    <span className={`save_state save_state_${tone}`}>
      <Icon name={icon} sizeStyle="14px" />
      <span>{i18n.t(key)}</span>
    </span>
  );
};

interface ProjectRenameFieldProps {
  current: string;
  successCallback: (name: string) => void;
  onSave: () => void;
  onCancel: () => void;
}

function ProjectRenameField({ current, successCallback, onSave, onCancel }: ProjectRenameFieldProps) {
  const [text, setText] = useState(current);
  const fieldId = useId();
  const hintId = useId();
  const { work } = useStore(topMenuStore);
  const complaint = nameComplaint(text);
  const isNew = text.trim() !== current;
  /** "Remember to save" has led here. */
  const offersSave = work === 'unsaved' && !isNew;
  const isActive = offersSave || (isNew && !complaint);
  const accept = offersSave ? onSave : () => successCallback(text.trim());
  return (
    <div className="project_name_dropdown">
      <label htmlFor={fieldId}>{i18n.t('Project Name')}</label>
      <EditableText
        defaultText={current}
        initialDialogOpen
        inputTextProps={{ id: fieldId, 'aria-describedby': hintId }}
        check={checkName}
        onChangeCallback={setText}
        onSubmitCallback={isActive ? accept : onCancel}
      />
      <p id={hintId} className="field_hint" role="status">
        {complaint ? i18n.t(complaint) : ''}
      </p>
      <AnswerButtons
        label={i18n.t(offersSave ? 'Save' : 'Rename')}
        isActive={isActive}
        onAccept={accept}
        onDecline={onCancel}
      />
    </div>
  );
}

interface ProjectNameFieldProps {
  onRename: (name: string) => void;
  onSave: () => void;
  onRead: () => void;
}

/**
 * The project's name and save state; a press opens the field that renames it, and offers to save what is in no file. Where
 * nobody may read the project's file yet, the press reads it.
 */
export function ProjectNameField({ onRename, onSave, onRead }: ProjectNameFieldProps) {
  const { projectName } = useStore(projectNameStore);
  const [isOpen, setIsOpen] = useState(false);
  const press = (opens: boolean) => {
    if (opens && topMenuStore.get().work === 'unread') onRead();
    else setIsOpen(opens);
  };
  return (
    <DialogTrigger isOpen={isOpen} onOpenChange={press}>
      <Button className="mij active project_name_wrapper" id="project_name_field">
        <span className="only_spoken">{i18n.t('Project Name')}: </span>
        <Icon name="hexagon" />
        <span className="project_name_words" data-states={wordsOfAllStates()}>
          <span className="project_name_ticker" dir="auto" title={projectName}>
            {projectName}
          </span>
          {projectName && <SaveState />}
        </span>
      </Button>
      <Popup placement="bottom">
        <Dialog className="popover_dialog" aria-label={i18n.t('Project Name')}>
          {({ close }) => (
            <ProjectRenameField
              // Another project may arrive while the field is open.
              key={projectName}
              current={projectName}
              onCancel={close}
              onSave={() => {
                close();
                onSave();
              }}
              successCallback={(name) => {
                close();
                onRename(name);
              }}
            />
          )}
        </Dialog>
      </Popup>
    </DialogTrigger>
  );
}

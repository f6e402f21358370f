/** What the parts of the vision dialog share. */
import { type ComponentType, createContext, useContext, useId, useSyncExternalStore } from 'react';
import { translate as t } from '../../settings';
import { Button } from '../../UI_wizard/controls';
import type { Observable } from '../Observable';
import { type CheckedName, FirmwareUpdateResult, NameValidationResults as Result } from '../types';

type IconName =
  'copy' | 'download' | 'help' | 'link' | 'unlink' | 'plus' | 'trash' | 'play' | 'stop' | 'undo' | 'refresh';

/** What the dialog needs of the window around it. */
export interface VisionServices {
  Icon: ComponentType<{ name: IconName }>;
  downloadFile(name: string, content: Blob, type: string): void;
  /** The empty text where no models can be had. */
  modelAddress(id: number): string;
  startTour(): void;
}

export const Services = createContext<VisionServices | null>(null);
export const useServices = () => useContext(Services)!;

export const useObserved = <State extends object>({ subscribe, getState }: Observable<State>): State =>
  useSyncExternalStore(subscribe, getState);

/** Without words of its own it needs a `title`, which is then its name too. */
export function IconButton({
  icon,
  children,
  className = 'rc_plain',
  ...rest
}: Parameters<typeof Button>[0] & { icon: IconName }) {
  const { Icon } = useServices();
  return (
    <Button className={className} aria-label={children ? undefined : rest.title} {...rest}>
      <Icon name={icon} />
      {children}
    </Button>
  );
}

const nameProblems: Record<Result, string> = {
  [Result.VALID]: '',
  [Result.ZERO_CHARACTERS]: 'Name Required',
  [Result.TOO_LONG]: 'Name too long',
  [Result.INVALID_CHARACTERS]: 'Name Letters',
  [Result.DUPLICATE_NAME]: 'Name Taken',
  [Result.DUPLICATE_VARIABLE_NAME]: 'vision.variableName',
  [Result.RESERVED_WORD]: 'Reserved Word',
  [Result.STARTS_WITH_NUMBER]: 'Letter Required',
  [Result.INVALID_WHITESPACE]: 'No Spaces',
};

/** A new entry may begin below the edge of its list. */
export const showEntry = (entry: HTMLElement | null): void => entry?.scrollIntoView({ block: 'nearest' });

interface NameFieldProps {
  label: string;
  entry: CheckedName;
  update(changes: Partial<CheckedName>): void;
}

/** An invalid name is dropped when its field is left. */
export function NameField({ label, entry: { name, nameValid, lastValidName }, update }: NameFieldProps) {
  const problem = nameProblems[nameValid];
  const hintId = useId();
  return (
    <>
      <input
        className={`text_input vision_name ${problem ? 'has_error' : ''}`}
        aria-label={label}
        aria-invalid={Boolean(problem)}
        aria-describedby={hintId}
        spellCheck={false}
        autoCapitalize="off"
        value={name}
        onChange={({ target }) => update({ name: target.value })}
        onBlur={() =>
          name !== lastValidName && update(problem ? { name: lastValidName } : { lastValidName: name })
        }
      />
      <p id={hintId} className="vision_problem" role="alert">
        {problem && t(problem)}
      </p>
    </>
  );
}

interface UpdateStatusProps {
  result: FirmwareUpdateResult;
  progress: number;
  isBusy: boolean;
}

/** The bar while an update runs; afterwards its outcome stays until another one begins. `isBusy`: an update of either kind runs. */
export function UpdateStatus({ result, progress, isBusy }: UpdateStatusProps) {
  const { none, inProgress, success, failure } = FirmwareUpdateResult;
  if (isBusy && result !== inProgress) return null;
  const outcome = {
    [none]: '',
    [inProgress]: t('In progress'),
    [success]: t('Success!'),
    [failure]: t('Update Failed'),
  }[result];
  const percent = Math.round(Math.max(0, progress) * 100);
  return (
    <div className="vision_update">
      {result === inProgress && (
        <div
          className="progress_bar"
          role="progressbar"
          aria-label={t('Update Status')}
          aria-valuenow={percent}
        >
          <div className="progress_bar_filled" style={{ inlineSize: `${percent}%` }} />
        </div>
      )}
      <p role="status" className={result === failure ? 'vision_problem' : 'vision_note'}>
        {outcome && `${t('Update Status')}: ${outcome}`}
        {result === failure && `. ${t('vision.updateAdvice')}`}
      </p>
    </div>
  );
}

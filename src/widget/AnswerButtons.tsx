import { i18n } from '../i18n';
import { ActionButton, ActionButtonColors } from './ActionButton';

interface AnswerButtonsProps {
  label: string;
  onAccept: () => void;
  /** The answer can be given now. */
  isActive?: boolean;
  /** Enter gives it, and it takes the focus when the dialog has no field. */
  isDefault?: boolean;
  declineLabel?: string;
  onDecline: () => void;
}

/** How a question ends: the way back, and the answer that goes on. */
export const AnswerButtons = ({ declineLabel, onDecline, onAccept, ...accept }: AnswerButtonsProps) => (
  <div className="dialog_buttons">
    <ActionButton
      label={declineLabel ?? i18n.t('Cancel')}
      color={ActionButtonColors.accessible_grey}
      onClickCallback={onDecline}
    />
    <ActionButton {...accept} color={ActionButtonColors.blue} onClickCallback={onAccept} />
  </div>
);

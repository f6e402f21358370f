import type { ReactNode } from 'react';
import { i18n } from '../../i18n';
import { ActionButton, ActionButtonColors } from '../../widget/ActionButton';
import { ButtonBase, classes } from '../../widget/ButtonBase';

interface BrainInfoSnippetProps {
  label: string;
  /** Without one there is no row. */
  value: ReactNode;
  isWarning?: boolean;
  /** Run by an Update button, unless one of the two below replaces it. */
  action?: () => void;
  /** A pencil runs the action. */
  editable?: boolean;
  labelOnlyClickable?: boolean;
}

/** One row of a device's panel. */
export function BrainInfoSnippet({
  label,
  value,
  isWarning,
  action,
  editable,
  labelOnlyClickable,
}: BrainInfoSnippetProps) {
  if (value === undefined) return null;
  return (
    <div className="device_row">
      {/* biome-ignore lint/a11y/useKeyWithClickEvents: nothing happens here that people look for; support staff know it */}
      <dt onClick={labelOnlyClickable ? action : undefined}>{label}</dt>
      <dd className={classes(isWarning && 'is_warning')}>
        <bdi>{value}</bdi>
        {action && editable && (
          <ButtonBase
            icon="pencil"
            iconSizeStyle="20px"
            spokenLabel={i18n.t('controller.change', { what: label })}
            onClickCallback={action}
          />
        )}
        {action && editable === undefined && !labelOnlyClickable && (
          <ActionButton label={i18n.t('Update')} color={ActionButtonColors.blue} onClickCallback={action} />
        )}
      </dd>
    </div>
  );
}

export const firmwareStatus = (isKnown: boolean, needsUpdate: boolean): string | undefined =>
  isKnown ? i18n.t(needsUpdate ? 'Update Required' : 'Up to Date') : undefined;

export interface DevicePanelProps {
  /** Closes the drop-down that holds the panel, then acts. */
  leaveFor(action: () => unknown): () => void;
}

export const PanelButton = ({
  label,
  isMain,
  onPress,
}: {
  label: string;
  isMain?: boolean;
  onPress(): void;
}) => (
  <ActionButton
    label={label}
    color={isMain ? ActionButtonColors.blue : ActionButtonColors.accessible_grey}
    onClickCallback={onPress}
  />
);

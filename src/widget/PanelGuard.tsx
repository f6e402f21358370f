import { Component, type ReactNode } from 'react';
import { i18n } from '../i18n';
import { getLogger } from '../logger';
import { ActionButton, ActionButtonColors } from './ActionButton';

const log = getLogger('PanelGuard');

interface PanelGuardProps {
  children: ReactNode;
  /** Closes a part that lies over the others and has no other way out. */
  leave?: () => void;
}

/**
 * A part of the window that fails, or cannot be loaded, leaves the others as they are: Stop and Save must work whatever
 * happens beside them.
 */
export class PanelGuard extends Component<PanelGuardProps, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown): void {
    log.error('a part of the window failed:', error);
  }

  override render(): ReactNode {
    if (!this.state.hasFailed) return this.props.children;
    const { leave } = this.props;
    return (
      <div className="empty_place" role="alert">
        <p>{i18n.t('panel.failed')}</p>
        {leave && (
          <ActionButton label={i18n.t('OK')} color={ActionButtonColors.blue} onClickCallback={leave} />
        )}
      </div>
    );
  }
}

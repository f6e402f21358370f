import { Component, type ReactNode } from 'react';
import { i18n } from '../i18n';
import { getLogger } from '../logger';

const log = getLogger('PanelGuard');

/** A part of the window that fails leaves the others as they are: Stop and Save must work whatever happens beside them. */
export class PanelGuard extends Component<{ children: ReactNode }, { hasFailed: boolean }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown): void {
    log.error('a part of the window failed:', error);
  }

  override render(): ReactNode {
    if (!this.state.hasFailed) return this.props.children;
    return <p className="empty_place">{i18n.t('panel.failed')}</p>;
  }
}

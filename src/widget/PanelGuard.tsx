import { Component, type ReactNode } from 'react';
import { loadPageAgain } from '../controls/missingFiles';
import { i18n } from '../i18n';
import { atNextChance, MissingFileError } from '../lateFiles';
import { getLogger } from '../logger';
import { ActionButton, ActionButtonColors } from './ActionButton';
import { MissingPart } from './MissingPart';

const log = getLogger('PanelGuard');

interface PanelGuardProps {
  children: ReactNode;
  /** Closes a part that lies over the others and has no other way out. */
  leave?: () => void;
  /** It lies over the window, where words would be in the way of the program. It comes by itself. */
  isOverlay?: boolean;
}

interface PanelGuardState {
  /** A part that is missing can be fetched again. */
  failure?: 'missing' | 'broken';
}

/**
 * A part of the window that fails, or cannot be loaded, leaves the others as they are: Stop and Save must work whatever
 * happens beside them.
 */
export class PanelGuard extends Component<PanelGuardProps, PanelGuardState> {
  override state: PanelGuardState = {};
  private endWaiting?: () => void;

  static getDerivedStateFromError(error: unknown): PanelGuardState {
    return { failure: error instanceof MissingFileError ? 'missing' : 'broken' };
  }

  override componentDidCatch(error: unknown): void {
    log.error('a part of the window failed:', error);
    if (error instanceof MissingFileError && this.props.isOverlay)
      this.endWaiting = atNextChance(this.tryAgain);
  }

  override componentWillUnmount(): void {
    this.endWaiting?.();
  }

  private readonly tryAgain = (): void => {
    this.endWaiting?.();
    this.setState({ failure: undefined });
  };

  override render(): ReactNode {
    const { failure } = this.state;
    if (!failure) return this.props.children;
    const { leave, isOverlay } = this.props;
    if (isOverlay) return null;
    return (
      <div className="empty_place" role="alert">
        {failure === 'missing' ? (
          <MissingPart tryAgain={this.tryAgain} />
        ) : (
          <>
            <p>{i18n.t('panel.failed')}</p>
            <ActionButton
              label={i18n.t('panel.loadAgain')}
              color={ActionButtonColors.blue}
              onClickCallback={loadPageAgain}
            />
          </>
        )}
        {leave && (
          <ActionButton label={i18n.t('OK')} color={ActionButtonColors.blue} onClickCallback={leave} />
        )}
      </div>
    );
  }
}

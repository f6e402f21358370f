import { i18n } from '../i18n';
import { ActionButton, ActionButtonColors } from '../widget/ActionButton';
import { drawRoot } from './drawRoot';

/** Shown when a part of the program could not be loaded, as happens in the network of a full classroom. */
export const showNotLoaded = (): void =>
  drawRoot(
    <main className="words_only">
      <img src="./static/img/icon.svg" alt="" />
      <h1>{i18n.t('start.notLoaded')}</h1>
      <p>{i18n.t('start.checkInternet')}</p>
      <ActionButton
        color={ActionButtonColors.blue}
        label={i18n.t('Try again')}
        onClickCallback={() => location.reload()}
      />
    </main>,
  );

import type { ReactNode } from 'react';
import { i18n } from '../i18n';
import { currentTargetName } from '../targetPlatform';
import { ActionButton, ActionButtonColors } from '../widget/ActionButton';

interface WordsOnlyProps {
  title: string;
  text: string;
  children?: ReactNode;
}

/** A page that can do nothing but say why. */
const WordsOnly = ({ title, text, children }: WordsOnlyProps) => (
  <main className="words_only">
    <img src="./static/img/icon.svg" alt="" />
    <h1>{title}</h1>
    <p>{text}</p>
    {children}
  </main>
);

/** For a product line whose blocks are still to be made. */
export const UnfinishedLine = () => (
  <WordsOnly
    title={i18n.t('line.unfinished', { robot: currentTargetName })}
    text={i18n.t('line.noBlocks', { robot: currentTargetName })}
  />
);

/** For a program of which only a part has arrived, as happens in the network of a full classroom. */
export const NotLoaded = () => (
  <WordsOnly title={i18n.t('start.notLoaded')} text={i18n.t('start.checkInternet')}>
    <ActionButton
      color={ActionButtonColors.blue}
      label={i18n.t('Try again')}
      onClickCallback={() => location.reload()}
    />
  </WordsOnly>
);

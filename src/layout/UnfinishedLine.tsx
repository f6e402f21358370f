import { i18n } from '../i18n';
import { currentTargetName } from '../targetPlatform';

/** The whole page of a product line whose blocks are still to be made. */
export const UnfinishedLine = () => (
  <main className="unfinished_line">
    <img src="./static/img/icon.svg" alt="" />
    <h1>{i18n.t('line.unfinished', { robot: currentTargetName })}</h1>
    <p>{i18n.t('line.noBlocks', { robot: currentTargetName })}</p>
  </main>
);

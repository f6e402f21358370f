import { appVersionString } from './appVersionInfo';
import { i18n } from './i18n';

export { appVersionString, /** @public */ formatAppVersionString } from './appVersionInfo';

/** The program version with its label, as the credits show it. */
export const AppVersionComponent = () => (
  <div className="versionString">
    {i18n.t('appVersion')}: <bdi dir="ltr">{appVersionString()}</bdi>
  </div>
);

import { useEffect } from 'react';
import { get_API_URL, openLink } from '../helpers';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { ActionButton, ActionButtonColors } from '../widget/ActionButton';
import { checkAPIAccess, followHelpSite, helpSiteStore } from './sitePages';

/** A page of the help site, or a way to it in the browser while it cannot be shown here. */
export function HelpSite() {
  const { currentAPIUrl, hasAccess, isOnline } = useStore(helpSiteStore);
  useEffect(followHelpSite, []);
  if (isOnline && hasAccess) {
    return <iframe className="help_site" src={currentAPIUrl} title={i18n.t('Help')} />;
  }
  const openOutside = () => {
    void checkAPIAccess();
    void openLink(`${get_API_URL(false)}/home/`);
  };
  return (
    <div className="help_hint">
      <p>{i18n.t(isOnline ? 'Cant access api due to unknown' : 'Cant access api due to no internet')}</p>
      {get_API_URL(false) && (
        <ActionButton
          label={i18n.t('Open Help in Browser')}
          color={ActionButtonColors.blue}
          onClickCallback={openOutside}
        />
      )}
    </div>
  );
}

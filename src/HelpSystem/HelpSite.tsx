/*
 * Chooses between nothing, a loading note, an embedded page and a button, by what two stores hold.
 * One gives the page's address and whether the network and the site can be reached; the other
 * holds the pin, which the checkbox changes through HELPFUNCTION. The hooks run before any return,
 * so both stores are followed even while nothing is drawn.
 */
import { useEffect } from 'react';
import { HELPFUNCTION, helpStore } from '../controls/help';
import { get_API_URL } from '../helpers';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { ActionButton, ActionButtonColors } from '../widget/ActionButton';
import { checkAPIAccess, followHelpSite, helpSiteStore } from './sitePages';

/** A page of the help site, or a way to it in the browser while it cannot be shown here. */
export function HelpSite({ isShowing }: { isShowing: boolean }) {
  const { currentAPIUrl, hasAccess, isOnline } = useStore(helpSiteStore);
  const { pinned } = useStore(helpStore);
  useEffect(followHelpSite, []);
  if (!isShowing) return null;
  // An undefined hasAccess means that there is no answer yet. Offline its value does not matter:
  // each one leads to the last return.
  if (isOnline && hasAccess === undefined) return <p className="help_hint">{i18n.t('Loading')}</p>;
  if (isOnline && hasAccess) {
    return (
      <div className="help_site">
        <label className="help_pin">
          <input
            type="checkbox"
            checked={pinned}
            onChange={({ target }) => HELPFUNCTION.setPinnedStatus(target.checked)}
          />
          {i18n.t('help.pin')}
        </label>
        <iframe
          src={currentAPIUrl}
          title={i18n.t('Help')}
          sandbox="allow-scripts allow-same-origin allow-forms allow-popups allow-popups-to-escape-sandbox"
        />
      </div>
    );
  }
  return (
    <div className="help_hint">
      <p>{i18n.t(isOnline ? 'Cant access api due to unknown' : 'Cant access api due to no internet')}</p>
      <ActionButton
        label={i18n.t('Open Help in Browser')}
        color={ActionButtonColors.blue}
        address={`${get_API_URL(false)}/home/`}
        onClickCallback={() => void checkAPIAccess()}
      />
    </div>
  );
}

import { useSyncExternalStore } from 'react';
import { I18nProvider } from 'react-aria-components/I18nProvider';
import { i18n } from '../i18n';
import { AppBody } from './AppBody';
import { TopMenu } from './TopMenu';

const subscribe = (onChange: () => void) => {
  i18n.on('languageChanged', onChange);
  return () => i18n.off('languageChanged', onChange);
};

/** The whole main window. A change of language draws all of it again, open menus included. */
export function MasterWrapper() {
  const language = useSyncExternalStore(subscribe, () => i18n.language);
  return (
    <I18nProvider locale={language}>
      <div id="master_wrapper" className="flex_column noselect">
        <TopMenu />
        <AppBody />
      </div>
    </I18nProvider>
  );
}

import { i18n } from '../../i18n';

/** What a list shows while it is on its way. */
export const Loading = () => (
  <p className="empty_place" role="status">
    {i18n.t('Loading')}
  </p>
);

import { asideStore } from '../controls/aside';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { ButtonBase } from '../widget/ButtonBase';
import { Icon } from '../widget/Icon';

/** Below the program. A screen reader says the words when they come into the place that is there for them. */
export function Aside() {
  const { message } = useStore(asideStore);
  return (
    <div className="aside" role="status">
      {message && (
        <p>
          <Icon name="warning" />
          <span>{message}</span>
          <ButtonBase
            icon="close"
            spokenLabel={i18n.t('Close')}
            onClickCallback={() => asideStore.set({ message: undefined })}
          />
        </p>
      )}
    </div>
  );
}

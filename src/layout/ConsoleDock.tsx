import { consoleDockStore } from '../controls/console';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import { ButtonBase, classes } from '../widget/ButtonBase';
import { Icon } from '../widget/Icon';
import { NewestLine, PrintConsole, SpokenText } from './console/PrintConsole';

/** The strip below the program that opens into the console. */
export function ConsoleDock() {
  const { isOpen } = useStore(consoleDockStore);
  return (
    <section className={classes('console_dock', isOpen && 'is_open')} aria-label={i18n.t('Console')}>
      <ButtonBase
        domClassName="console_dock_toggle"
        icon="console"
        label={i18n.t('Console')}
        isExpanded={isOpen}
        onClickCallback={() => consoleDockStore.set({ isOpen: !isOpen })}
      >
        <NewestLine isShowing={!isOpen} />
        <Icon name={isOpen ? 'chevronDown' : 'chevronUp'} sizeStyle="18px" />
      </ButtonBase>
      <div className="console_dock_body" hidden={!isOpen}>
        <PrintConsole isShowing={isOpen} />
      </div>
      <SpokenText />
    </section>
  );
}

import type { ReactNode } from 'react';
import { Button } from 'react-aria-components/Button';
import { Dialog } from 'react-aria-components/Dialog';
import { i18n } from '../../i18n';
import type { TextKey } from '../../textKeys';
import { Icon, type IconName } from '../../widget/Icon';
import type { RobotWords } from '../toolbar/robotWords';
import { TopBarPanel } from '../toolbar/TopBarPanel';
import type { DevicePanelProps } from './BrainInfoSnippet';
import './controller.css';
import { Popup } from '../../widget/Popup';

interface DevicePopoverProps {
  words: string;
  textKey: TextKey;
  tone: RobotWords['tone'];
  icon: IconName;
  /** Under the words. */
  detail?: ReactNode;
  /** Under the words, and spoken with them. */
  note?: string;
  /** A press does this at once, where the panel would hold nothing else. */
  onPress?: () => unknown;
  children(leaveFor: DevicePanelProps['leaveFor']): ReactNode;
}

/** The top bar's button that says how a device is, and the panel that it opens. */
export function DevicePopover({
  words,
  textKey,
  tone,
  icon,
  detail,
  note,
  onPress,
  children,
}: DevicePopoverProps) {
  return (
    <>
      <TopBarPanel words={words} textKey={textKey} onPress={onPress}>
        <Button id="robot_panel" className={`mij active robot_panel controller_panel robot_panel_${tone}`}>
          <Icon name={icon} />
          <span className="robot_panel_words">
            <span>{words}</span>
            {detail}
            {note && <span className="robot_panel_note">{note}</span>}
          </span>
        </Button>
        <Popup placement="bottom end">
          <Dialog className="popover_dialog device_panels" aria-label={i18n.t('Robot')}>
            {({ close }) =>
              children((action) => () => {
                close();
                void action();
              })
            }
          </Dialog>
        </Popup>
      </TopBarPanel>
      <p className="only_spoken" role="status" data-live-announcer="true">
        {note ? `${words}. ${note}` : words}
      </p>
    </>
  );
}

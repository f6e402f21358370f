/*
 * Shows the state of the robot as a button in the top bar and decides what a press on it does.
 * With no robot there, the press connects one; otherwise the button opens a popup with the robot's
 * details and actions. Both parts read robotStore, so the button and an open popup follow the
 * robot together. The button's words are repeated in a status paragraph, from which a screen
 * reader announces changes.
 */
import { Button } from 'react-aria-components/Button';
import { Dialog } from 'react-aria-components/Dialog';
import { DeviceConnectionState, UpdateNeededOptions } from '../../HardwareInterface/types/HWEnums';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ActionButton, ActionButtonColors } from '../../widget/ActionButton';
import { Icon } from '../../widget/Icon';
import { Popup } from '../../widget/Popup';
import { firmwareStatus } from '../controller/BrainInfoSnippet';
import { isBatteryLow, robotWords } from '../toolbar/robotWords';
import { runControl } from '../toolbar/runs';
import { TopBarPanel } from '../toolbar/TopBarPanel';
import { BatteryIndicator } from './BatteryIndicator';
import { isThere, isUsable, robotStore } from './robotLink';
import { connectRobot, disconnectRobot, locateRobot, updateRobot } from './smallRobot';

/** What there is to know about the connected robot. */
function BLEBrainInfoUI({ close }: { close: () => void }) {
  const robot = useStore(robotStore);
  const isLow = isBatteryLow(robot);
  // Closes the popup, then acts. Disconnecting and updating go through this; locating does not, so
  // the popup stays open for another try.
  const leave = (action: () => void) => () => {
    close();
    action();
  };
  // Until the connection is usable the details are left out and the first button reads Cancel. It
  // calls disconnectRobot under either label.
  const isKnown = isUsable(robot.connection);
  const { Unsure, NeedsUpdate } = UpdateNeededOptions;
  // Unsure passes false and false, NeedsUpdate true and true, any other value true and false.
  // Without a status its row is left out.
  const status = firmwareStatus(robot.updateNeed !== Unsure, robot.updateNeed === NeedsUpdate);
  return (
    <div className="robot_info">
      {isKnown && (
        <dl>
          <dt>{i18n.t('Battery')}</dt>
          <dd>
            <BatteryIndicator percent={robot.battery} isLow={isLow} />
          </dd>
          <dt>{i18n.t('Firmware')}</dt>
          <dd>{robot.firmwareVersion || i18n.t('N/A')}</dd>
          {status && (
            <>
              <dt>{i18n.t('Firmware Status')}</dt>
              <dd>{status}</dd>
            </>
          )}
        </dl>
      )}
      {isLow && <p className="robot_info_hint">{i18n.t('battery.low')}</p>}
      <div className="dialog_buttons">
        <ActionButton
          label={i18n.t(isKnown ? 'Disconnect' : 'Cancel')}
          color={ActionButtonColors.accessible_grey}
          onClickCallback={leave(disconnectRobot)}
        />
        {robot.connection === DeviceConnectionState.Connected && (
          <ActionButton
            label={i18n.t('robot.locate')}
            color={ActionButtonColors.accessible_grey}
            onClickCallback={locateRobot}
          />
        )}
        {robot.updateNeed === UpdateNeededOptions.NeedsUpdate && (
          <ActionButton
            label={i18n.t('Update')}
            color={ActionButtonColors.blue}
            onClickCallback={leave(updateRobot)}
          />
        )}
      </div>
    </div>
  );
}

/** The robot in words and a picture. Without a robot a press looks for one; with one it opens what is known about it. */
export function RobotPanel() {
  // The words depend on the run's phase as well as on the robot, so both stores are followed.
  const { phase } = useStore(runControl.store);
  const robot = useStore(robotStore);
  const { key, params, icon, tone } = robotWords(robot, phase);
  const words = i18n.t(key, params);
  const isHere = isThere(robot.connection);
  // Connects from Disconnected only. In any other state that isThere does not count, a press does
  // nothing.
  const connect = () => robot.connection === DeviceConnectionState.Disconnected && connectRobot();
  // The battery is drawn here only from 0 up, so an unknown level adds nothing to the button,
  // while the popup says that it is unknown.
  return (
    <>
      {/* One button for both: it keeps the keyboard when a robot comes or goes. */}
      <TopBarPanel words={words} textKey={key} onPress={isHere ? undefined : connect}>
        <Button id="robot_panel" className={`mij active robot_panel robot_panel_${tone}`}>
          <Icon name={icon} />
          <span className="robot_panel_words">
            <span>{words}</span>
            {robot.battery >= 0 && <BatteryIndicator percent={robot.battery} isLow={isBatteryLow(robot)} />}
          </span>
        </Button>
        <Popup placement="bottom end">
          <Dialog className="popover_dialog" aria-label={words}>
            {({ close }) => <BLEBrainInfoUI close={close} />}
          </Dialog>
        </Popup>
      </TopBarPanel>
      <p className="only_spoken" role="status" data-live-announcer="true">
        {words}
      </p>
    </>
  );
}

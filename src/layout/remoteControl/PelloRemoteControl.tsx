/*
 * Shows the Drive tab and ties the shared session to the time it is on screen. Showing the tab
 * mounts Driving, which stops a running program and opens the session; hiding it unmounts Driving,
 * which closes the session again. The notice follows the phase in the session's store and offers a
 * button to connect or to try again.
 */
import { useEffect, useRef } from 'react';
import { pelloController } from '../../HardwareInterface/controllers/OrvanePelloController';
import { i18n } from '../../i18n';
import { useStore } from '../../useStore';
import { ActionButton, ActionButtonColors } from '../../widget/ActionButton';
import { connectRobot } from '../robot/smallRobot';
import { runControl } from '../toolbar/runs';
import { handleTouch } from './handleTouch';
import { session } from './kitSession';
import { RemoteController } from './RemoteController';
import { RemoteControlSensor } from './RemoteControlSensor';
import './remoteControl.css';

/** What keeps the sticks from working just now. */
function PelloConfigDialog() {
  const { phase } = useStore(session.store);
  const { blue } = ActionButtonColors;
  const notice = useRef<HTMLDivElement>(null);
  /** Its buttons go away when they have worked, and the keyboard stays in the tab. */
  const fromHere = (act: () => void) => () => {
    // The focus moves before act runs: a retry changes the phase at once, and the pressed button
    // goes with its phase.
    notice.current?.focus();
    act();
  };
  return (
    <div ref={notice} tabIndex={-1} role="status" className={`remote_notice remote_notice_${phase}`}>
      {phase === 'configuring' && <p>{i18n.t('Reconfiguring Pello Brain')}</p>}
      {phase === 'off' && (
        <p>
          {i18n.t('pello.drive.noRobot')}
          <ActionButton
            label={i18n.t('pello.drive.connect')}
            color={blue}
            onClickCallback={fromHere(() => void connectRobot())}
          />
        </p>
      )}
      {phase === 'failed' && (
        <p>
          {i18n.t('pello.drive.failed')}
          <ActionButton label={i18n.t('Try again')} color={blue} onClickCallback={fromHere(session.retry)} />
        </p>
      )}
    </div>
  );
}

function Driving() {
  useEffect(() => {
    // The sticks take over from a program.
    runControl.stop();
    // Looks at the connection at once, so a robot that is already connected begins its start here
    // without a new event.
    const close = session.open();
    const listening = new AbortController();
    // The controller itself serves as the options object: addEventListener reads its signal, so
    // one abort removes all three listeners.
    window.addEventListener('blur', session.release, listening);
    window.addEventListener('pagehide', session.release, listening);
    document.addEventListener('visibilitychange', session.release, listening);
    return () => {
      listening.abort();
      close();
    };
  }, []);
  return (
    <div className="remote_control" onTouchEnd={handleTouch}>
      <RemoteController session={session} />
      <RemoteControlSensor sensors={pelloController.sensorValues} />
      <PelloConfigDialog />
    </div>
  );
}

/** The Drive tab: the page as a remote control for the construction kit. */
export const PelloRemoteControl = ({ isShowing }: { isShowing: boolean }) => (isShowing ? <Driving /> : null);

import { createPortal } from 'react-dom';
import { runWaitStore } from '../controls/runWait';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import './runWaitNotice.css';

/**
 * Says why a program has not begun yet, in the place where beginners read what to do next. It takes no clicks: people go on working,
 * or press Stop.
 */
export function RunWaitNotice() {
  const { messageKey } = useStore(runWaitStore);
  const program = document.querySelector('.main_panel_code');
  return (
    program &&
    createPortal(
      <div role="status">{messageKey && <p className="run_wait">{i18n.t(messageKey)}</p>}</div>,
      program,
    )
  );
}

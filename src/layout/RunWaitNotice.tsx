import { runWaitStore } from '../controls/runWait';
import { i18n } from '../i18n';
import { useStore } from '../useStore';
import './runWaitNotice.css';

/** Says why a program has not begun yet. It takes no clicks: people go on working, or press Stop. */
export function RunWaitNotice() {
  const { messageKey } = useStore(runWaitStore);
  return <div role="status">{messageKey && <p className="run_wait">{i18n.t(messageKey)}</p>}</div>;
}

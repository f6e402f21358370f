import { useEffect, useRef, useState } from 'react';
import type { Follow, ReconnectRequest } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import { OSisWindows } from '../../platformInfo';
import { currentTargetName } from '../../targetPlatform';
import { ActionButton, ActionButtonColors } from '../ActionButton';
import type { BodyProps } from './bodyProps';
import { takeFocus } from './focus';

/** The latest report. Nothing is heard any more once the dialog has left. */
function useLatest<Report>(follow: Follow<Report>, start: Report): Report {
  const [report, setReport] = useState(start);
  useEffect(() => follow(setReport), [follow]);
  return report;
}

/** A value below 0 is not known yet, and from 1 on the work is done. */
export const filledPercent = (value: number): number => Math.min(Math.max(value, 0), 1) * 100;

export const ProgressBar = ({ fraction, label }: { fraction: number; label: string }) => (
  <div
    className="progress_bar"
    role="progressbar"
    aria-label={label}
    aria-valuemin={0}
    aria-valuemax={100}
    aria-valuenow={fraction < 0 ? undefined : Math.round(filledPercent(fraction))}
  >
    <div className="progress_bar_filled" style={{ inlineSize: `${filledPercent(fraction)}%` }} />
  </div>
);

export function Progress({ body }: BodyProps<'progress'>) {
  const { fraction, step } = useLatest(body.follow, { fraction: -1 });
  return (
    <div className="dialog_progress">
      {step && <p>{step}</p>}
      <ProgressBar fraction={fraction} label={step ?? i18n.t('Progress')} />
      {body.note && <p className="dialog_note">{body.note}</p>}
    </div>
  );
}

/** A firmware update: how far it is, and the question whether it may open the robot's port (again). */
export function UpdateProgress({ body, leave }: BodyProps<'updateProgress'>) {
  const { state, percent, msg } = useLatest(body.follow, { state: 0, percent: -1, msg: '' });
  const [request, setRequest] = useState<ReconnectRequest | null>(null);
  const waiting = useRef(false);
  const { followReconnect, onReconnect } = body;

  useEffect(
    () =>
      followReconnect((asked) => {
        waiting.current = true;
        setRequest(asked);
      }),
    [followReconnect],
  );
  const answer = (goOn: boolean) => {
    if (!waiting.current) return;
    waiting.current = false;
    setRequest(null);
    onReconnect(goOn);
  };
  // An update that waits for an answer must not wait for a dialog that is gone.
  const giveUp = useRef(answer);
  giveUp.current = answer;
  useEffect(() => () => giveUp.current(false), []);

  if (request) {
    const key = OSisWindows ? 'WebSerial Will Connect - Windows' : 'WebSerial Will Connect';
    const platform = i18n.t(currentTargetName);
    return (
      <>
        <div className="dialog_lines">
          <p>{i18n.t(`${key} 1`, { platform })}</p>
          <p>{i18n.t(`${key} 2`, { platform })}</p>
        </div>
        <div className="dialog_buttons">
          {!request.isFirstConnect && (
            <ActionButton
              label={i18n.t('Cancel')}
              color={ActionButtonColors.accessible_grey}
              onClickCallback={() => answer(false)}
            />
          )}
          <ActionButton
            ref={takeFocus}
            label={i18n.t('OK')}
            color={ActionButtonColors.blue}
            onClickCallback={() => answer(true)}
          />
        </div>
      </>
    );
  }
  return (
    <div className="dialog_progress">
      <p aria-live="polite">{msg && i18n.t(msg)}</p>
      <ProgressBar fraction={percent} label={i18n.t('Robot update')} />
      {state === body.doneState ? (
        <div className="dialog_buttons">
          <ActionButton
            ref={takeFocus}
            label={i18n.t('OK')}
            color={ActionButtonColors.blue}
            onClickCallback={leave}
          />
        </div>
      ) : (
        <p className="dialog_note">{i18n.t('Keep update going')}</p>
      )}
    </div>
  );
}

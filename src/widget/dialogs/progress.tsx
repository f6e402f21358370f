import { clamp } from '@pelmora/basics';
import { useEffect, useState } from 'react';
import type { Follow } from '../../controls/dialogs';
import { i18n } from '../../i18n';
import type { BodyProps } from './bodyProps';

/** The latest report. Nothing is heard any more once the dialog has left. */
function useLatest<Report>(follow: Follow<Report>, start: Report): Report {
  const [report, setReport] = useState(start);
  useEffect(() => follow(setReport), [follow]);
  return report;
}

/** A value below 0 is not known yet, and from 1 on the work is done. */
const filledPercent = (value: number): number => clamp(value, 0, 1) * 100;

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

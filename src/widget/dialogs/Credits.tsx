import { useEffect, useState } from 'react';
import { AppVersionComponent } from '../../appVersion';
import { getCreditsData } from '../../data/CreditsData';
import { i18n } from '../../i18n';
import type { BodyProps } from './bodyProps';

type Credit = Awaited<ReturnType<typeof getCreditsData>>[number];

const CreditComponent = ({ name, licenses, copyright, licenseText }: Credit) => (
  <article className="credit">
    <h3>{name}</h3>
    <p>
      <strong>License:</strong> {licenses}
    </p>
    {copyright && (
      <p>
        <strong>Copyright:</strong> {copyright}
      </p>
    )}
    <pre>{licenseText}</pre>
  </article>
);

/** Which version this is, and the software that it is built with. */
export default function Credits(_props: BodyProps<'credits'>) {
  const [credits, setCredits] = useState<Credit[] | null>(null);
  const [hasFailed, setFailed] = useState(false);
  useEffect(() => {
    let isShown = true;
    getCreditsData().then(
      (list) => isShown && setCredits(list),
      () => isShown && setFailed(true),
    );
    return () => {
      isShown = false;
    };
  }, []);
  const waiting = i18n.t(hasFailed ? 'The list cannot be loaded right now.' : 'Loading');
  return (
    <>
      <AppVersionComponent />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long list must be scrollable from the keyboard */}
      <div className="credits" dir="ltr" tabIndex={0}>
        {credits ? credits.map((credit) => <CreditComponent key={credit.name} {...credit} />) : waiting}
      </div>
    </>
  );
}

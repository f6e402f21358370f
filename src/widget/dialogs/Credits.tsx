/*
 * Shows the program's version above a scrollable list of software with licences. The list loads
 * its data late and sits in a PanelGuard of its own, so an error thrown while it is drawn replaces
 * the list alone and leaves the version standing.
 */
import { AppVersionComponent } from '../../appVersion';
import { getCreditsData } from '../../data/CreditsData';
import { i18n } from '../../i18n';
import { useLate } from '../../useLate';
import { PanelGuard } from '../PanelGuard';
import type { BodyProps } from './bodyProps';

/**
 * Taken from what the loader resolves to, so the fields used below are checked against the real
 * data.
 */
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

function CreditList() {
  const credits = useLate(getCreditsData);
  // The loading text stands in while there is no list yet. An empty list passes the ?? and draws
  // nothing.
  return credits?.map((credit) => <CreditComponent key={credit.name} {...credit} />) ?? i18n.t('Loading');
}

/** Which version this is, and the software that it is built with. */
export default function Credits(_props: BodyProps<'credits'>) {
  return (
    <>
      <AppVersionComponent />
      {/* biome-ignore lint/a11y/noNoninteractiveTabindex: a long list must be scrollable from the keyboard */}
      <div className="credits" data-each-press dir="ltr" tabIndex={0}>
        <PanelGuard>
          <CreditList />
        </PanelGuard>
      </div>
    </>
  );
}

import { fetchJSON, loadOnce } from '../lateFiles';

export interface CreditRecord {
  name: string;
  licenses: string;
  copyright?: string;
  licenseText: string;
}

/** The licences of the packages that the page is made of, and those of pictures, fonts and sounds, kept by hand. */
export const getCreditsData = loadOnce(async (): Promise<CreditRecord[]> => {
  const [packages, byHand] = await Promise.all([
    fetchJSON('static/ThirdPartyNotice.json'),
    import('./ManualThirdPartyCredits.json'),
  ]);
  const records = { ...(packages as Record<string, CreditRecord>), ...byHand.default };
  return Object.values(records);
});

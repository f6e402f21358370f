/** Where each product's firmware lies on the content server. */
export interface ProductFolders {
  folder: string;
  /** The product's word in the names of its packages: NIMBREL_<word>_1_2_0_0. */
  word: string;
  catalog?: string;
  /** Its beta folder lies inside its public one, not in a tree of its own. */
  betaInside?: boolean;
}

const rows = {
  Kelda: { folder: 'KELDA', word: 'KELDA' },
  Torra: { folder: 'TORRA', word: 'TORRA' },
  Mibo: { folder: 'MIBO', word: 'MIBO', catalog: 'catalog4.txt' },
  Mibo2: { folder: 'MIBO2', word: 'MIBO2' },
  Sarvik: { folder: 'SARVIK', word: 'SARVIK', betaInside: true },
  Flenn: { folder: 'FLENN', word: 'FLENN', betaInside: true },
  Wendal: { folder: 'WENDAL', word: 'WENDAL', betaInside: true },
  AIVision: { folder: 'AIVision', word: 'AIV' },
} satisfies Record<string, ProductFolders>;

export type FirmwareProduct = keyof typeof rows;
export const firmwareProducts: Record<FirmwareProduct, ProductFolders> = rows;

export const catalogFileOf = ({ catalog = 'catalog.txt' }: ProductFolders): string => catalog;

export const channelFolders = ({ folder, betaInside }: ProductFolders) => ({
  public: `nimbrel/public/${folder}/`,
  beta: betaInside ? `nimbrel/public/${folder}/beta/` : `nimbrel/public_beta/${folder}/`,
  private: `nimbrel/private/${folder}/`,
});

const clicksThatOpen = 5;
const seriesMs = 1000;

/** The developer menu opens on the fifth click within a second of the first, and once for each such series. */
export function createLogoClicks(showDevMenu: () => void): () => void {
  let numberOfClicks = 0;
  return () => {
    numberOfClicks++;
    if (numberOfClicks === 1) setTimeout(() => (numberOfClicks = 0), seriesMs);
    if (numberOfClicks === clicksThatOpen) showDevMenu();
  };
}

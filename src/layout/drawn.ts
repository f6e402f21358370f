/** A page in a hidden tab is not drawn. It goes on after this time, in milliseconds. */
const hiddenPageLimit = 200;

/** Settles when the browser has drawn what was done until now. */
export const drawn = (): Promise<void> =>
  new Promise((resolve) => {
    requestAnimationFrame(() => setTimeout(resolve));
    setTimeout(resolve, hiddenPageLimit);
  });

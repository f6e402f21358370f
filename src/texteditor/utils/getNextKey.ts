let nextKey = 0;

/** Tells files and problems apart in lists. */
export const getNextKey = (): number => nextKey++;

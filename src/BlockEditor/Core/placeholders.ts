/** What a drop-down stores while there is nothing to choose. */
export const NO_OPTIONS = 'NO OPTIONS';
export const NO_SIGNATURE = 'SELECT_A_SIG';

export const isPlaceholder = (value: unknown): boolean => value === NO_OPTIONS || value === NO_SIGNATURE;

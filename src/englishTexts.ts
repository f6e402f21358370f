/** The texts that come with the program. Tests put those of all lines in their place. */
export const english = import.meta.glob<{ default: Record<string, string> }>('../webapp/locales/en/*.json', {
  eager: true,
});

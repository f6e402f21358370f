export const StringUtil = {
  /** The wanted name, or the name with the first free number behind it. */
  unusedName(wanted: string, existing: readonly string[]): string {
    if (!existing.includes(wanted)) return wanted;
    let number = 2;
    while (existing.includes(`${wanted}${number}`)) number += 1;
    return `${wanted}${number}`;
  },
};

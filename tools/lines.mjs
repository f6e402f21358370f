/** The eight product lines that this code base builds, by the value of PRODUCT_LINE. */
export const lines = ['dibbit', 'kelda', 'mibo', 'torra', 'pello', 'sarvik', 'flenn', 'lumora'];

/** The line that this run is for. Ends with a plain word when there is no such line. */
export function chosenLine() {
  const line = (process.env.PRODUCT_LINE || 'dibbit').toLowerCase();
  if (lines.includes(line)) return line;
  console.error(`There is no product line "${line}". PRODUCT_LINE takes ${lines.join(', ')}.`);
  process.exit(1);
}

export const Clone = {
  /** A deep copy of plain data: what JSON text cannot hold is lost. */
  simple: <Data>(original: Data): Data => JSON.parse(JSON.stringify(original)),
};

/** The eight product lines that this code base builds, by the value of PRODUCT_LINE. */
export const lines = ['dibbit', 'kelda', 'mibo', 'torra', 'pello', 'sarvik', 'flenn', 'lumora'];

/** A part of the program's own data could not be loaded. The next request tries again. */
export class CatalogueError extends Error {
  override readonly name = 'CatalogueError';
}

/** Reads a data file that lies beside the page. */
export async function fetchJSON(path: string): Promise<unknown> {
  try {
    const response = await fetch(path);
    if (response.ok) return await response.json();
    throw new Error(`status ${response.status}`);
  } catch (cause) {
    throw new CatalogueError(`${path} cannot be loaded.`, { cause });
  }
}

/** Loads on the first call and keeps the answer. Calls that come while it is loading wait for the same load. */
export function loadOnce<Data>(load: () => Promise<Data>): () => Promise<Data> {
  let loading: Promise<Data> | null = null;
  return () => {
    loading ??= load().catch((error: unknown) => {
      loading = null;
      throw error;
    });
    return loading;
  };
}

/** Answers the very same list until something that it is made of has changed; `keyOf` names all of that. */
export function cachedList<T>(keyOf: () => string, build: () => T[]): () => T[] {
  let cached: { key: string; list: T[] } | undefined;
  return () => {
    const key = keyOf();
    if (cached?.key !== key) cached = { key, list: build() };
    return cached.list;
  };
}

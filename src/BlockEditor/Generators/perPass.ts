import type { Generator } from './rows';

/** Something that is worked out at most once in a pass. Every pass has a name database of its own. */
export function perPass<Kept, Given>(
  make: (given: Given, generator: Generator) => Kept,
): (generator: Generator, given: Given) => Kept {
  const kept = new WeakMap<object, Kept>();
  return (generator, given) => {
    const { variableDB_: pass } = generator;
    let value = kept.get(pass);
    if (value === undefined) {
      value = make(given, generator);
      kept.set(pass, value);
    }
    return value;
  };
}

import type { Generator } from './rows';

/** Something that is worked out at most once in a pass. Every pass has a name database of its own. */
export function perPass<Kept, Given>(
  make: (given: Given) => Kept,
): (generator: Generator, given: Given) => Kept {
  const kept = new WeakMap<object, Kept>();
  return ({ variableDB_: pass }, given) => {
    let value = kept.get(pass);
    if (value === undefined) {
      value = make(given);
      kept.set(pass, value);
    }
    return value;
  };
}

import { current, freeze, isDraft } from 'immer';

/**
 * A record of the state as it stands now, to be read only. Looking through many products this way wraps none
 * of them, and what `derivedOnce` knows of them holds.
 */
export function settled<Kept extends object>(record: Kept): Kept {
  return isDraft(record) ? freeze(current(record as object) as Kept, true) : record; // a copy of the same kind
}

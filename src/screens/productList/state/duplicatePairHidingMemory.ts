import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import { parsedJsonOf } from '#shared/parsedJson.ts';

export const HIDDEN_DUPLICATE_PRODUCT_PAIRS_STORAGE_NAME = 'selvio.duplicateProductPairs.hidden';

/** The pairs of products that the seller declared to be different items on this PC, by identity. */
export type DuplicateProductPairHidingMemory = {
  readonly recall: () => ReadonlySet<string>;
  readonly hide: (pairIdentity: string) => void;
  readonly restoreAll: () => void;
};

/** Where the storage fails, the seller sees the pair again. */
export function createDuplicateProductPairHidingMemory(
  storage: TextStorage,
): DuplicateProductPairHidingMemory {
  const recall = (): ReadonlySet<string> => {
    const stored = parsedJsonOf(storage.getItem(HIDDEN_DUPLICATE_PRODUCT_PAIRS_STORAGE_NAME));
    const isReadable = Array.isArray(stored) && stored.every((one) => typeof one === 'string');
    return new Set(isReadable ? stored : []);
  };
  const write = (identities: Iterable<string>) => {
    try {
      storage.setItem(HIDDEN_DUPLICATE_PRODUCT_PAIRS_STORAGE_NAME, JSON.stringify([...identities]));
    } catch {}
  };
  return {
    recall,
    hide: (pairIdentity) => write(new Set([...recall(), pairIdentity])),
    restoreAll: () => write([]),
  };
}

export const DEVICE_SAVED_DUPLICATE_PRODUCT_PAIR_HIDING_MEMORY =
  createDuplicateProductPairHidingMemory(sellerStorage);

import { ListingScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import type { RememberedProduct } from './rememberedProducts.ts';

/** What this PC remembers of posted photos. A write replaces the whole list. */
export type PhotoPostingMemory = {
  readonly readProducts: () => readonly RememberedProduct[];
  readonly writeProducts: (products: readonly RememberedProduct[]) => void;
};

export type PostingMemoryFailureReporting = (
  operationName: keyof PhotoPostingMemory,
  errorNumber: string,
  failure: unknown,
) => void;

/** Forgets at once. */
export const NO_PHOTO_POSTING_MEMORY: PhotoPostingMemory = {
  readProducts: () => [],
  writeProducts: () => {},
};

/** Remembers as long as the window lives. */
export function heldPhotoPostingMemory(): PhotoPostingMemory {
  let products: readonly RememberedProduct[] = [];
  return {
    readProducts: () => products,
    writeProducts: (written) => {
      products = [...written];
    },
  };
}

/** Posting goes on when the window's storage is full or closed: the held copy remembers instead. */
export function photoPostingMemoryNeverFailing(
  memory: PhotoPostingMemory,
  reportFailure: PostingMemoryFailureReporting,
  heldCopy: PhotoPostingMemory = NO_PHOTO_POSTING_MEMORY,
): PhotoPostingMemory {
  const { number } = ListingScreenErrorNumber.PHOTO_POSTING_MEMORY_FAILED;
  let hasLastWriteFailed = false;
  return {
    readProducts: () => {
      if (hasLastWriteFailed) return heldCopy.readProducts();
      try {
        return memory.readProducts();
      } catch (failure) {
        reportFailure('readProducts', number, failure);
        return heldCopy.readProducts();
      }
    },
    writeProducts: (products) => {
      heldCopy.writeProducts(products);
      try {
        memory.writeProducts(products);
        hasLastWriteFailed = false;
      } catch (failure) {
        hasLastWriteFailed = true;
        reportFailure('writeProducts', number, failure);
      }
    },
  };
}

const memoryByKey = new WeakMap<object, PhotoPostingMemory>();

/** One memory for each key: a screen that is opened again finds the copy that was held for it. */
export function photoPostingMemoryNeverFailingOf(
  key: object,
  memory: PhotoPostingMemory,
  reportFailure: PostingMemoryFailureReporting,
): PhotoPostingMemory {
  const known = memoryByKey.get(key);
  if (known) return known;
  const made = photoPostingMemoryNeverFailing(memory, reportFailure, heldPhotoPostingMemory());
  memoryByKey.set(key, made);
  return made;
}

import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import {
  type Check,
  isAnyNumber,
  isAnyText,
  isTruthValue,
  listOf,
  nullOr,
  recordOf,
} from '#shared/relayedValues.ts';
import { FORMER_STORAGE_NAMES, productsOfFormerLists } from './formerPostingLists.ts';
import type {
  PhotoPostingMemory,
  PostingMemoryFailureReporting,
} from './neverFailingPostingMemory.ts';
import type { RememberedProduct } from './rememberedProducts.ts';

export const REMEMBERED_PRODUCTS_STORAGE_NAME = 'selvio.photoPosting.products.v1';

type FailureReportingPort = {
  readonly reportFailure: (report: {
    readonly operationName: string;
    readonly description: string;
    readonly details: Readonly<Record<string, string>>;
  }) => void;
};

/** Throws what the storage throws. What is stored in another shape is left out. */
export function createPhotoPostingMemory(storage: TextStorage = sellerStorage): PhotoPostingMemory {
  const { creations, postings } = FORMER_STORAGE_NAMES;
  const readList = (name: string) => listInText(storage.getItem(name));
  return {
    readProducts: () =>
      storage.getItem(REMEMBERED_PRODUCTS_STORAGE_NAME) === null
        ? productsOfFormerLists(readList(creations), readList(postings))
        : readList(REMEMBERED_PRODUCTS_STORAGE_NAME).filter(isRememberedProduct),
    writeProducts: (products) => {
      storage.setItem(REMEMBERED_PRODUCTS_STORAGE_NAME, JSON.stringify(products));
      for (const formerName of [creations, postings]) storage.removeItem(formerName);
    },
  };
}

/** The seller is told nothing: the posting goes on. */
export function photoPostingMemoryFailureReportingTo(
  failureReportingPort?: FailureReportingPort | null,
): PostingMemoryFailureReporting {
  return (operationName, errorNumber, failure) => {
    const failureText = failure instanceof Error ? failure.message : String(failure);
    const description = `photoPostingMemory: ${operationName} が投げた（${failureText}）。覚えていないものとして投稿を続けた`;
    console.error(`[photoPostingMemory] ${errorNumber} ${description}`);
    failureReportingPort?.reportFailure({
      operationName: 'photo-posting-memory',
      description,
      details: { operationName, errorNumber },
    });
  };
}

function listInText(text: string | null): readonly unknown[] {
  try {
    const value: unknown = JSON.parse(text ?? '[]');
    return Array.isArray(value) ? value : [];
  } catch {
    return [];
  }
}

const isRememberedProduct: Check<RememberedProduct> = recordOf({
  creatingRequestId: isAnyText,
  rememberedAtMilliseconds: isAnyNumber,
  photoIdentities: listOf(isAnyText),
  skuCode: nullOr(isAnyText),
  createdProductId: nullOr(isAnyNumber),
  posting: nullOr(
    recordOf({
      postingId: isAnyText,
      contentTemplateId: nullOr(isAnyNumber),
      shouldGenerateWithAi: isTruthValue,
      areDestinationsChosen: isTruthValue,
      isAiGenerationRequested: isTruthValue,
      wasInterruptionTold: isTruthValue,
    }),
  ),
});

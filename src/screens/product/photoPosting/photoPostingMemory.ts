import { ProductCondition } from '#screens/catalogue/product/listingStateEnums.ts';
import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import {
  type Check,
  isAnyNumber,
  isAnyText,
  isTruthValue,
  listOf,
  nullOr,
  oneOf,
  recordOf,
} from '#shared/relayedValues.ts';
import type {
  PhotoPostingMemory,
  PostingMemoryFailureReporting,
} from './neverFailingPostingMemory.ts';
import type { RememberedCreation } from './rememberedCreations.ts';
import type { StartedPhotoPosting } from './startedPhotoPostings.ts';

export const UNANSWERED_CREATIONS_STORAGE_NAME = 'selvio.photoPosting.unansweredCreations.v1';
export const STARTED_PHOTO_POSTINGS_STORAGE_NAME = 'selvio.photoPosting.startedPostings.v1';

type FailureReportingPort = {
  readonly reportFailure: (report: {
    readonly operationName: string;
    readonly description: string;
    readonly details: Readonly<Record<string, string>>;
  }) => void;
};

/** Throws what the storage throws. What is stored in another shape is left out. */
export function createPhotoPostingMemory(
  storage: Pick<TextStorage, 'getItem' | 'setItem'> = sellerStorage,
): PhotoPostingMemory {
  const read = <Entry>(name: string, isEntry: Check<Entry>) =>
    listInText(storage.getItem(name)).filter(isEntry);
  const write = (name: string, entries: readonly unknown[]) =>
    storage.setItem(name, JSON.stringify(entries));
  return {
    readUnansweredCreations: () => read(UNANSWERED_CREATIONS_STORAGE_NAME, isRememberedCreation),
    writeUnansweredCreations: (creations) => write(UNANSWERED_CREATIONS_STORAGE_NAME, creations),
    readStartedPhotoPostings: () =>
      read(STARTED_PHOTO_POSTINGS_STORAGE_NAME, isStartedPhotoPosting),
    writeStartedPhotoPostings: (postings) => write(STARTED_PHOTO_POSTINGS_STORAGE_NAME, postings),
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

const isRememberedCreation: Check<RememberedCreation> = recordOf({
  creatingRequestId: isAnyText,
  rememberedAtMilliseconds: isAnyNumber,
  createdProductId: nullOr(isAnyNumber),
  photoIdentities: listOf(isAnyText),
  productToCreate: recordOf({
    name: isAnyText,
    description: isAnyText,
    basePrice: isAnyNumber,
    condition: oneOf(ProductCondition),
    skuCode: nullOr(isAnyText),
  }),
});

const isStartedPhotoPosting: Check<StartedPhotoPosting> = recordOf({
  postingId: isAnyText,
  contentTemplateId: nullOr(isAnyNumber),
  shouldGenerateWithAi: isTruthValue,
  wasInterruptionTold: isTruthValue,
  products: listOf(
    recordOf({
      photoIdentities: listOf(isAnyText),
      firstPhotoName: isAnyText,
      skuCode: nullOr(isAnyText),
      createdProductId: nullOr(isAnyNumber),
      areDestinationsChosen: isTruthValue,
      isAiGenerationRequested: isTruthValue,
    }),
  ),
});

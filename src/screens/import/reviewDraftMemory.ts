import { sellerStorage } from '#screens/session/selvioLogin/sellerStorage.ts';
import type { TextStorage } from '#shared/deviceStorage/localStorageDeviceStorage.ts';
import {
  reviewDraftOfStoredText,
  type SameItemReviewDraftMemoryPort,
} from './sameItemReview/reviewDraft.ts';

export const REVIEW_DRAFT_STORAGE_NAME = 'selvio.importReviewDraft';

/** Throws what the storage throws. */
export function createReviewDraftMemory(
  storage: TextStorage = sellerStorage,
): SameItemReviewDraftMemoryPort {
  return {
    readReviewDraft: () => reviewDraftOfStoredText(storage.getItem(REVIEW_DRAFT_STORAGE_NAME)),
    writeReviewDraft: (draft) =>
      // A time becomes its ISO text in UTC.
      storage.setItem(REVIEW_DRAFT_STORAGE_NAME, JSON.stringify(draft)),
    clearReviewDraft: () => storage.removeItem(REVIEW_DRAFT_STORAGE_NAME),
  };
}

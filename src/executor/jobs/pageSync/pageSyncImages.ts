import { JobErrorNumber } from '#executor/jobs/errors/jobErrorNumber.ts';
import { CallerMistakeError } from '#shared/errors/numberedError.ts';
import { ContentItem, type PageSyncSendingPlan } from '../shared/pageSyncRecords.ts';

/** Null when the plan sends no images. */
export function imagePathsToSendOf({
  contentToSendOnPage,
}: Pick<PageSyncSendingPlan, 'contentToSendOnPage'>): readonly string[] | null {
  for (const value of contentToSendOnPage?.pageItemValues ?? []) {
    if (value.item === ContentItem.IMAGES) return value.imagePaths;
  }
  return null;
}

/** Asked right before sending: a page must never lose photos because some were not fetched. */
export function imagesToSendOnPageOf<Image>(
  plan: Pick<PageSyncSendingPlan, 'contentToSendOnPage'>,
  images: readonly Image[],
): readonly Image[] | null {
  const imagePaths = imagePathsToSendOf(plan);
  const imagePathCount = imagePaths?.length ?? 0;
  if (images.length !== imagePathCount) {
    throw new CallerMistakeError(JobErrorNumber.IMAGES_TO_SEND_NOT_MATCHING_PLAN, {
      imagePathCount,
      imageCount: images.length,
    });
  }
  return imagePaths && images;
}

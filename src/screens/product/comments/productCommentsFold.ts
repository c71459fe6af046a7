import { textLengthOf } from '#screens/catalogue/fields/textLength.ts';
import { type TextLengthGuide, TextLengthGuideTone } from '../fields/textLengthGuide.ts';
import type { ProductComment, ProductCommentsReading } from '../ports/productCommentOutcomes.ts';
import { type ProductCommentPage, replyBodyCheckOf } from './productCommentPages.ts';

/** By listing page id. A page without an entry is being read. */
export type CommentsReadingByPageId = ReadonlyMap<number, ProductCommentsReading>;

/** Oldest first. */
export function commentsInPostedOrderOf(
  comments: readonly ProductComment[],
): readonly ProductComment[] {
  return comments.toSorted((one, other) => Date.parse(one.postedAt) - Date.parse(other.postedAt));
}

export function commentsFoldSummaryOf(
  pages: readonly ProductCommentPage[],
  readingByPageId: CommentsReadingByPageId,
): string {
  const readings = readingsOf(pages, readingByPageId);
  if (!readings) return '読み込み中…';
  const texts = [...Map.groupBy(readings, ({ page }) => page.platformName)].flatMap(
    ([platformName, ownReadings]) => {
      if (ownReadings.some(({ reading }) => !reading.isRead)) {
        return [`${platformName} 読み込めませんでした`];
      }
      const count = ownReadings.flatMap(({ reading }) => commentsOf(reading)).length;
      return count === 0 ? [] : [`${platformName} ${count} 件`];
    },
  );
  return texts.length === 0 ? 'コメントなし' : texts.join('・');
}

/** Open when somebody may wait for the seller. Null while a page is being read. */
export function foldStartsOpenOf(
  pages: readonly ProductCommentPage[],
  readingByPageId: CommentsReadingByPageId,
): boolean | null {
  return (
    readingsOf(pages, readingByPageId)?.some(({ reading }) => {
      const latest = commentsInPostedOrderOf(commentsOf(reading)).at(-1);
      return !reading.isRead || (latest && !latest.isWrittenBySeller && !latest.isDeletedBySeller);
    }) ?? null
  );
}

/** 0 while none is known. */
export function latestQuestionTimeOf(readingByPageId: CommentsReadingByPageId): number {
  const comments = [...readingByPageId.values()].flatMap(commentsOf);
  const questions = comments.filter(({ isWrittenBySeller }) => !isWrittenBySeller);
  return Math.max(0, ...questions.map(({ postedAt }) => Date.parse(postedAt)));
}

export function replyLengthGuideOf(replyBody: string, limit: number): TextLengthGuide {
  return {
    lengthText: `${textLengthOf(replyBody)}/${limit}文字`,
    tone: replyBodyCheckOf(replyBody, limit).isOverLimit
      ? TextLengthGuideTone.REFUSAL
      : TextLengthGuideTone.QUIET,
    guideText: null,
  };
}

/** Null while a page is being read. */
function readingsOf(
  pages: readonly ProductCommentPage[],
  readingByPageId: CommentsReadingByPageId,
) {
  const readings = pages.flatMap((page) => {
    const reading = readingByPageId.get(page.listingPageId);
    return reading ? [{ page, reading }] : [];
  });
  return readings.length === pages.length ? readings : null;
}

function commentsOf(reading: ProductCommentsReading): readonly ProductComment[] {
  return reading.isRead ? reading.comments : [];
}

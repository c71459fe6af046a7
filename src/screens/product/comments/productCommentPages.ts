import { PageState } from '#executor/jobs/ownListingSearch/pageLookupSelection.ts';
import { COMMENT_IRREVOCABILITY_WARNING } from '#screens/catalogue/bulkOperations/commentSending.ts';
import type { Confirmation } from '#screens/catalogue/confirmations/confirmation.ts';
import { ProductCommentsScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { isOverMaxLength } from '#screens/catalogue/fields/textLength.ts';
import type { DeclaredPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import type { ListingSetting } from '#screens/catalogue/product/productDetail.ts';
import { arrivedTimeTextOf } from '#screens/catalogue/trades/messageLines.ts';
import { listingPlaceNameOf } from '#screens/listingLinks/listingPageRelinking.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import type { ProductComment } from '../ports/productCommentOutcomes.ts';

/** An open page of the product on a marketplace where people comment in public. */
export type ProductCommentPage = {
  readonly listingPageId: number;
  readonly platformCode: string;
  readonly platformName: string;
  /** Names the size, too, where each size has a page of its own: a question there is about that size. */
  readonly placeName: string;
  readonly platformAccountId: number;
  readonly externalItemId: string;
  /** In code points. */
  readonly maxCommentLength: number;
};

export enum CommentTone {
  SELLER = 'SELLER',
  OTHERS = 'OTHERS',
  DELETED = 'DELETED',
}

export type ProductCommentOnScreen = {
  readonly externalCommentId: string;
  readonly bodyText: string;
  readonly writerText: string;
  readonly postedAtText: string;
  readonly tone: CommentTone;
  readonly canDelete: boolean;
};

/** For a screen that can't ask the executor. */
export const PRODUCT_COMMENTS_ONLY_ON_PC_NOTICE = noticeOfError(
  ProductCommentsScreenErrorNumber.PRODUCT_COMMENTS_ONLY_ON_PC,
);

export function productCommentPagesOf(
  listingSettings: readonly Pick<
    ListingSetting,
    'platformCode' | 'platformAccountId' | 'releaseCause' | 'listingPages'
  >[],
  declaredPlatforms: readonly DeclaredPlatform[],
): readonly ProductCommentPage[] {
  return listingSettings.flatMap((setting) => {
    const { platformCode, platformAccountId, releaseCause, listingPages } = setting;
    const platform = declaredPlatforms.find((one) => one.platformCode === platformCode);
    const maxCommentLength = platform?.maxPublicCommentLength;
    if (!platform || maxCommentLength === undefined || releaseCause !== null) return [];
    const { platformName } = platform;
    const openPages = listingPages.filter(({ state }) => state === PageState.OPEN);
    return openPages.map((page) => ({
      listingPageId: page.listingPageId,
      platformCode,
      platformName,
      placeName: listingPlaceNameOf(platformName, page, openPages.length),
      platformAccountId,
      externalItemId: page.externalItemId,
      maxCommentLength,
    }));
  });
}

export function commentsOnScreenOf(
  comments: readonly ProductComment[],
  now: Date,
): readonly ProductCommentOnScreen[] {
  return comments.map((comment) => {
    const tone = toneOf(comment);
    return {
      externalCommentId: comment.externalCommentId,
      bodyText: comment.body,
      writerText: WRITER_TEXT_BY_TONE[tone] ?? comment.writerName ?? '購入検討者',
      postedAtText: arrivedTimeTextOf(comment.postedAt, now),
      tone,
      canDelete: tone !== CommentTone.DELETED,
    };
  });
}

/** A reply goes to all pages, so the marketplace that takes the least decides. */
export function replyLimitOf(pages: readonly ProductCommentPage[]): number {
  return Math.min(...pages.map(({ maxCommentLength }) => maxCommentLength));
}

export function replyBodyCheckOf(
  replyBody: string,
  limit: number,
): { readonly isOverLimit: boolean; readonly canSend: boolean } {
  const isOverLimit = isOverMaxLength(replyBody, limit);
  return { isOverLimit, canSend: replyBody.trim() !== '' && !isOverLimit };
}

export function replyConfirmationOf(
  replyBody: string,
  pages: readonly ProductCommentPage[],
): Confirmation {
  const destinations = [...Map.groupBy(pages, ({ platformName }) => platformName)].map(
    ([platformName, { length }]) =>
      length > 1 ? `${platformName}（出品 ${length} 件）` : platformName,
  );
  return {
    title: 'このコメントを送信しますか？',
    description: COMMENT_IRREVOCABILITY_WARNING,
    sections: [
      { heading: '送るコメント', lines: [replyBody] },
      { heading: '送り先', lines: [destinations.join('・')] },
    ],
    confirmLabel: '送信する',
  };
}

export function deletionConfirmationOf({
  writerText,
  bodyText,
}: Pick<ProductCommentOnScreen, 'writerText' | 'bodyText'>): Confirmation {
  return {
    title: 'このコメントを削除しますか？',
    description:
      'コメントは完全には消えず、「出品者がコメントを削除しました」という表示に置き換わって商品ページに残ります。元に戻せません。',
    sections: [{ heading: '削除するコメント', lines: [`${writerText}: ${bodyText}`] }],
    confirmLabel: '削除する',
  };
}

/** Null for the writer's own name. */
const WRITER_TEXT_BY_TONE: Readonly<Record<CommentTone, string | null>> = {
  SELLER: '自分',
  OTHERS: null,
  DELETED: '削除したコメント',
};

function toneOf({ isDeletedBySeller, isWrittenBySeller }: ProductComment): CommentTone {
  if (isDeletedBySeller) return CommentTone.DELETED;
  return isWrittenBySeller ? CommentTone.SELLER : CommentTone.OTHERS;
}

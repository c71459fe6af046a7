import { TrashIcon } from 'lucide-react';
import { ExchangeBoxTone, ExchangeBubble } from '#screens/kit/answers/MessageExchange.tsx';
import { ScreenNoticeLine } from '#screens/kit/notices/ScreenNoticeLine.tsx';
import { IconOnlyButton } from '#screens/kit/operations/IconOnlyButton.tsx';
import { PlatformLogo } from '#screens/kit/platforms/PlatformLogo.tsx';
import type { ProductCommentsReading } from '../ports/productCommentOutcomes.ts';
import {
  CommentTone,
  commentsOnScreenOf,
  type ProductCommentOnScreen,
  type ProductCommentPage,
} from './productCommentPages.ts';
import { commentsInPostedOrderOf } from './productCommentsFold.ts';

export const DELETE_COMMENT_LABEL = 'コメントを削除';

type PageCommentsInputs = {
  readonly page: ProductCommentPage;
  /** Undefined while the page is being read. */
  readonly reading: ProductCommentsReading | undefined;
  readonly deletingCommentIds: ReadonlySet<string>;
  /** Null where comments can't be deleted. */
  readonly onDelete: ((comment: ProductCommentOnScreen) => void) | null;
};

/** What stands under one listing. */
export function PageComments({ page, reading, ...deletion }: PageCommentsInputs) {
  return (
    <section aria-label={page.placeName} className="flex flex-col gap-3">
      <h3 className="flex items-center gap-2 text-sm font-medium">
        <PlatformLogo platform={page} isDecorative />
        {page.placeName}
        {reading?.isRead && (
          <span className="text-xs font-normal text-ink-faint tabular-nums">
            {reading.comments.length} 件
          </span>
        )}
      </h3>
      <PageBody reading={reading} {...deletion} />
    </section>
  );
}

function PageBody({ reading, deletingCommentIds, onDelete }: Omit<PageCommentsInputs, 'page'>) {
  if (!reading) {
    return (
      <p role="status" className="text-xs text-ink-faint">
        読み込み中…
      </p>
    );
  }
  if (!reading.isRead) return <ScreenNoticeLine notice={reading.failureNotice} />;
  if (reading.comments.length === 0) {
    return <p className="text-xs text-ink-faint">コメントはありません</p>;
  }
  return (
    <ol className="flex flex-col gap-3">
      {commentsOnScreenOf(commentsInPostedOrderOf(reading.comments), new Date()).map((comment) => (
        <ExchangeBubble
          key={comment.externalCommentId}
          isSentBySeller={comment.tone === CommentTone.SELLER}
          senderName={comment.writerText}
          body={comment.bodyText}
          timeText={comment.postedAtText}
          tone={BOX_TONE[comment.tone]}
          besideBox={
            onDelete &&
            comment.canDelete && (
              <IconOnlyButton
                label={DELETE_COMMENT_LABEL}
                icon={TrashIcon}
                disabled={deletingCommentIds.has(comment.externalCommentId)}
                onClick={() => onDelete(comment)}
              />
            )
          }
        />
      ))}
    </ol>
  );
}

const BOX_TONE: Readonly<Record<CommentTone, ExchangeBoxTone>> = {
  [CommentTone.SELLER]: ExchangeBoxTone.SELLER,
  [CommentTone.OTHERS]: ExchangeBoxTone.PARTNER,
  [CommentTone.DELETED]: ExchangeBoxTone.QUIET,
};

import { useCallback, useEffect, useRef, useState } from 'react';
import { ProductCommentsScreenErrorNumber } from '#screens/catalogue/errors/productScreenErrorNumbers.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { noticeOfError } from '#screens/session/executorRequests/executorRequestResult.ts';
import { useReportedPlatformLogins } from '#screens/session/platformLogout/reportedPlatformLogins.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import type { ProductCommentsReading } from '../ports/productCommentOutcomes.ts';
import type { ProductCommentPage } from './productCommentPages.ts';
import type { CommentsReadingByPageId } from './productCommentsFold.ts';

type CommentsPort = NonNullable<ListingScreenPorts['productCommentsPort']>;

const NOTHING_READ: CommentsReadingByPageId = new Map();

/** Reads the comments of all pages at once, and again when the pages or their logins change. */
export function useProductCommentsReading(
  commentsPort: CommentsPort | undefined,
  pages: readonly ProductCommentPage[],
  loggedInAccountPort: ListingScreenPorts['loggedInAccountPort'],
) {
  const [readingByPageId, setReadingByPageId] = useState(NOTHING_READ);
  const latestPages = useLatestValue(pages);
  /** Null once the section is gone. Answers to an earlier pass come too late. */
  const latestPass = useRef<symbol | null>(null);
  // The executor has no logins right after the start, or after this PC has become the main one.
  const reportedLogins = useReportedPlatformLogins(loggedInAccountPort);
  const pagesIdentity = pages
    .map(({ externalItemId, listingPageId, platformCode }) =>
      [listingPageId, externalItemId, reportedLogins.get(platformCode)?.loginStatus].join(':'),
    )
    .join(',');

  const startPass = useCallback(async () => {
    if (!commentsPort) return;
    const pass = Symbol();
    latestPass.current = pass;
    setReadingByPageId(NOTHING_READ);
    await Promise.all(
      latestPages.current.map(async (page) => {
        const reading = await readingOf(commentsPort, page);
        if (latestPass.current !== pass) return;
        setReadingByPageId((others) => new Map(others).set(page.listingPageId, reading));
      }),
    );
  }, [commentsPort, latestPages]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: other pages are read, too
  useEffect(() => {
    void startPass();
    return () => {
      latestPass.current = null;
    };
  }, [startPass, pagesIdentity]);

  /** Ends when every page has answered. */
  const rereadComments = useCallback(
    async () => latestPass.current && (await startPass()),
    [startPass],
  );
  return { readingByPageId, rereadComments };
}

async function readingOf(
  commentsPort: CommentsPort,
  page: ProductCommentPage,
): Promise<ProductCommentsReading> {
  try {
    return await commentsPort.readPublicComments(page);
  } catch (failure) {
    console.error('[listingScreen] 商品コメントを読む口が投げた（約束は投げない）', failure);
    return {
      isRead: false,
      failureNotice: noticeOfError(ProductCommentsScreenErrorNumber.PRODUCT_COMMENTS_NOT_FINISHED),
    };
  }
}

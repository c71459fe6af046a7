import { useState } from 'react';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { cn } from '#screens/kit/basics/cn.ts';
import {
  edgeToEdgeSectionClass,
  edgeToEdgeSectionHeadingClass,
} from '#screens/kit/basics/edgeToEdgeClasses.ts';
import { FoldHeading } from '#screens/kit/layouts/FoldHeading.tsx';
import { RereadButtonWithMark } from '#screens/kit/operations/RereadButton.tsx';
import {
  usePlatformsForNaming,
  useScreenDeclaredPlatforms,
} from '#screens/navigation/declaredPlatformNames.tsx';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import type { ProductSectionProps } from '../ports/productSectionProps.ts';
import { PageComments } from './PageComments.tsx';
import type {
  ProductCommentActionHandling,
  ProductCommentActionNotice,
} from './productCommentOutcomeHandling.ts';
import {
  PRODUCT_COMMENTS_ONLY_ON_PC_NOTICE,
  type ProductCommentPage,
  productCommentPagesOf,
  replyBodyCheckOf,
  replyLimitOf,
} from './productCommentPages.ts';
import {
  commentsFoldSummaryOf,
  foldStartsOpenOf,
  latestQuestionTimeOf,
  replyLengthGuideOf,
} from './productCommentsFold.ts';
import { ActionNoticeLines, ReplyForm } from './ReplyForm.tsx';
import { useProductCommentDeletion, useProductCommentReply } from './useProductCommentActions.ts';
import { useProductCommentsReading } from './useProductCommentsReading.ts';

export const PRODUCT_COMMENTS_SECTION_NAME = '商品コメント';

type SectionInputs = Pick<
  ProductSectionProps<'loggedInAccountPort' | 'productCommentsPort' | 'productCommentReplyPort'>,
  'ports' | 'product' | 'account'
>;

type ContentInputs = Pick<SectionInputs, 'account'> & {
  readonly commentsPort: NonNullable<ListingScreenPorts['productCommentsPort']>;
  readonly replyPort: ListingScreenPorts['productCommentReplyPort'];
  readonly loggedInAccountPort: ListingScreenPorts['loggedInAccountPort'];
  readonly productId: number;
  readonly pages: readonly ProductCommentPage[];
};

const NO_SELECTED_PLATFORMS: readonly NamedPlatform[] = [];

/** What buyers ask under the product's listings, and the seller's answers. */
export function ProductCommentsSection({ ports, product, account }: SectionInputs) {
  const pages = productCommentPagesOf(product.listingSettings, useScreenDeclaredPlatforms());
  if (pages.length === 0) return null;
  const {
    loggedInAccountPort,
    productCommentsPort: commentsPort,
    productCommentReplyPort: replyPort,
  } = ports;
  const { productId } = product;
  return (
    <section
      aria-label={PRODUCT_COMMENTS_SECTION_NAME}
      className={cn(edgeToEdgeSectionClass, '@container')}
    >
      {commentsPort ? (
        <SectionContent
          key={productId}
          {...{ commentsPort, replyPort, loggedInAccountPort, productId, pages, account }}
        />
      ) : (
        <>
          <h2 className={edgeToEdgeSectionHeadingClass}>{PRODUCT_COMMENTS_SECTION_NAME}</h2>
          <p className="px-4 pb-4 text-sm leading-6 text-ink-soft">
            {PRODUCT_COMMENTS_ONLY_ON_PC_NOTICE.text}
          </p>
        </>
      )}
    </section>
  );
}

function SectionContent(inputs: ContentInputs) {
  const { commentsPort, replyPort, loggedInAccountPort, productId, pages, account } = inputs;
  const { readingByPageId, rereadComments } = useProductCommentsReading(
    commentsPort,
    pages,
    loggedInAccountPort,
  );
  const [deletionNotice, setDeletionNotice] = useState<ProductCommentActionNotice | null>(null);
  const [replyNotice, setReplyNotice] = useState<ProductCommentActionNotice | null>(null);
  const takeHandlingWith =
    (show: (notice: ProductCommentActionNotice) => void) =>
    ({ actionNotice, shouldRereadComments }: ProductCommentActionHandling) => {
      show(actionNotice);
      if (shouldRereadComments) void rereadComments();
    };
  const { deletingCommentIds, deleteComment } = useProductCommentDeletion(
    commentsPort,
    takeHandlingWith(setDeletionNotice),
  );
  const { selectedPlatforms: platformsForNaming } = usePlatformsForNaming(NO_SELECTED_PLATFORMS);
  const reply = useProductCommentReply({
    replyPort,
    reply: { productId, platformsForNaming },
    latestQuestionTime: latestQuestionTimeOf(readingByPageId),
    pages,
    account,
    onHandled: takeHandlingWith(setReplyNotice),
  });
  const replyLimit = replyLimitOf(pages);

  /** Null until the first reading, or the seller, decides. */
  const [isOpen, setIsOpen] = useState<boolean | null>(null);
  const startsOpen = isOpen === null ? foldStartsOpenOf(pages, readingByPageId) : null;
  if (startsOpen !== null) setIsOpen(startsOpen);

  return (
    <>
      <div className="flex items-center gap-2 py-1 pr-2 pl-4">
        <h2 className="min-w-0 flex-1">
          <FoldHeading
            label={PRODUCT_COMMENTS_SECTION_NAME}
            contentText={commentsFoldSummaryOf(pages, readingByPageId)}
            isOpen={isOpen === true}
            onPress={() => setIsOpen(!isOpen)}
          />
        </h2>
        <RereadButtonWithMark onReread={rereadComments} />
      </div>
      {isOpen && (
        <div className="flex flex-col gap-4 border-t border-line p-4">
          <ActionNoticeLines actionNotice={deletionNotice} />
          {pages.map((page) => (
            <PageComments
              key={page.listingPageId}
              page={page}
              reading={readingByPageId.get(page.listingPageId)}
              deletingCommentIds={deletingCommentIds}
              onDelete={(comment) => void deleteComment(page, comment)}
            />
          ))}
          {replyPort && (
            <ReplyForm
              replyBody={reply.replyBody}
              replyBodyCheck={replyBodyCheckOf(reply.replyBody, replyLimit)}
              lengthGuide={replyLengthGuideOf(reply.replyBody, replyLimit)}
              isSending={reply.isSending}
              outcome={replyNotice}
              onReplyBodyChange={reply.changeReplyBody}
              onSend={() => void reply.sendReply()}
            />
          )}
        </div>
      )}
    </>
  );
}

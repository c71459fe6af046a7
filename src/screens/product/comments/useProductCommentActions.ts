import { useRef, useState } from 'react';
import type { NamedPlatform } from '#screens/catalogue/platforms/platformNames.ts';
import { newCreatingRequestId } from '#screens/catalogue/product/creatingRequestId.ts';
import type { SavingAccount } from '#screens/catalogue/saving/savingAccount.ts';
import { useIsShown } from '#screens/kit/conditions/useIsShown.ts';
import { useLatestValue } from '#screens/kit/conditions/useLatestValue.ts';
import { askConfirmation, confirmDialog } from '#screens/kit/confirmDialog/confirmDialog.ts';
import { UnsavedWorkKind } from '#screens/navigation/leaving/leavingConfirmation.ts';
import { useReportUnsavedWork } from '#screens/navigation/leaving/unsavedWork.tsx';
import { bulkOrderIds } from '#screens/server/bulkOperations/bulkOrderIds.ts';
import type { ListingScreenPorts } from '../ports/listingScreenPorts.ts';
import {
  ACTION_NOT_FINISHED_HANDLING,
  deletionOutcomeHandlingOf,
  PAGES_CHANGED_HANDLING,
  type ProductCommentActionHandling,
  replyOutcomeHandlingOf,
} from './productCommentOutcomeHandling.ts';
import {
  deletionConfirmationOf,
  type ProductCommentOnScreen,
  type ProductCommentPage,
  replyConfirmationOf,
} from './productCommentPages.ts';

/** Sends what the seller writes to all pages. */
export function useProductCommentReply({
  replyPort,
  reply,
  latestQuestionTime,
  pages,
  account,
  onHandled,
}: {
  readonly replyPort: ListingScreenPorts['productCommentReplyPort'];
  readonly reply: {
    readonly productId: number;
    readonly platformsForNaming: readonly NamedPlatform[];
  };
  /** The same words after a newer question are another reply. */
  readonly latestQuestionTime: number;
  readonly pages: readonly ProductCommentPage[];
  readonly account: Pick<SavingAccount, 'tellUnsavedChange'>;
  readonly onHandled: (handling: ProductCommentActionHandling) => void;
}) {
  const [replyBody, setReplyBody] = useState('');
  const [isSending, setIsSending] = useState(false);
  const isShown = useIsShown();
  const latestPages = useLatestValue(pages);
  useReportUnsavedWork(UnsavedWorkKind.PRODUCT_INPUT, !isSending && replyBody.trim() !== '');
  /** True from the confirming question until the sending has ended. */
  const isBeingHandled = useRef(false);
  /** A reply that stays in its box keeps this id when it is sent again, however long the line was down. */
  const lastRequestId = useRef('');
  const changeReplyBody = (text: string) => {
    lastRequestId.current = '';
    setReplyBody(text);
  };

  const sendReply = async () => {
    if (!replyPort || isBeingHandled.current) return;
    isBeingHandled.current = true;
    if (await confirmDialog(replyConfirmationOf(replyBody, pages))) {
      const orderText = `reply to the comments of product ${reply.productId}: ${replyBody}`;
      lastRequestId.current = bulkOrderIds.idOf(
        orderText,
        undefined,
        lastRequestId.current,
        latestQuestionTime,
      );
      const request = {
        ...reply,
        commentBody: replyBody,
        creatingRequestId: lastRequestId.current,
      };
      setIsSending(true);
      // The reply goes to every page that is open by then, also to a new one, where nobody has asked.
      const arePagesOpen = isShown.current && idsOf(latestPages.current) === idsOf(pages);
      const handling = arePagesOpen
        ? await handlingOf('返事', async () =>
            replyOutcomeHandlingOf(await replyPort.sendReply(request)),
          )
        : PAGES_CHANGED_HANDLING;
      if (handling.shouldClearReplyBody) setReplyBody('');
      if (handling.shouldRenewCreatingRequestId) bulkOrderIds.markStarted(orderText);
      setIsSending(false);
      onHandled(handling);
      const { failureNotice } = handling.actionNotice;
      // Else the buyer would wait for an answer that the seller takes for sent.
      if (failureNotice && !handling.shouldClearReplyBody && !isShown.current) {
        account.tellUnsavedChange(failureNotice);
      }
    }
    isBeingHandled.current = false;
  };

  return { replyBody, isSending, changeReplyBody, sendReply };
}

export function useProductCommentDeletion(
  commentsPort: ListingScreenPorts['productCommentsPort'],
  onHandled: (handling: ProductCommentActionHandling) => void,
) {
  const [deletingCommentIds, setDeletingCommentIds] = useState<ReadonlySet<string>>(new Set());

  const deleteComment = async (page: ProductCommentPage, comment: ProductCommentOnScreen) => {
    const { externalCommentId } = comment;
    if (!commentsPort || deletingCommentIds.has(externalCommentId)) return;
    setDeletingCommentIds((others) => new Set(others).add(externalCommentId));
    if (await askConfirmation(deletionConfirmationOf(comment))) {
      onHandled(
        await handlingOf('削除', async () =>
          deletionOutcomeHandlingOf(
            await commentsPort.deletePublicComment(page, externalCommentId, newCreatingRequestId()),
          ),
        ),
      );
    }
    setDeletingCommentIds((all) => new Set([...all].filter((id) => id !== externalCommentId)));
  };

  return { deletingCommentIds, deleteComment };
}

const idsOf = (pages: readonly ProductCommentPage[]): string =>
  pages.map(({ listingPageId }) => listingPageId).join();

async function handlingOf<Handling extends ProductCommentActionHandling>(
  actionName: string,
  act: () => Promise<Handling>,
): Promise<Handling | typeof ACTION_NOT_FINISHED_HANDLING> {
  try {
    return await act();
  } catch (failure) {
    console.error(
      `[listingScreen] 商品コメントの${actionName}の口が投げた（約束は投げない）`,
      failure,
    );
    return ACTION_NOT_FINISHED_HANDLING;
  }
}

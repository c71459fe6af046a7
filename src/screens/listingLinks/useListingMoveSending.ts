import { useRef, useState } from 'react';
import { platformNamesWithDeclaredOf } from '#screens/catalogue/confirmations/confirmationDialogContent.ts';
import { ConfirmedSendingEnd } from '#screens/catalogue/confirmations/confirmedSending.ts';
import type { CustomerNotice } from '#screens/catalogue/serverAnswers/failureNotice.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { useProductListing } from '#screens/productFields/savingBeforeListing.ts';
import { sendAskingSeller } from '#screens/server/product/requestedConfirmationSending.ts';
import { RELINK_TEXTS } from './linkedListingTexts.ts';

/** For what moves a listing to another product: it may end other listings, and must not be sent twice. */
export function useListingMoveSending() {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const listProduct = useProductListing();
  const [isSending, setIsSending] = useState(false);
  const [notice, setNotice] = useState<CustomerNotice | null>(null);
  const isUnderWay = useRef(false);

  /**
   * Gives null when nothing was moved: the seller declined, another move is being sent, or the notice says
   * why.
   */
  const sendMove = async <Answer extends ServerAnswer>({
    movedListingPageId = null,
    relistedProductId,
    noticeBeforeSending = async () => null,
    send,
  }: {
    /** Named in the question: this listing may end, or the one that the new product has there. */
    readonly movedListingPageId?: number | null;
    /** The product that loses the listing, where it is listed anew. */
    readonly relistedProductId: number | null;
    readonly noticeBeforeSending?: () => Promise<CustomerNotice | null>;
    readonly send: (isPageEndingConfirmed: boolean) => Promise<Answer>;
  }): Promise<Answer | null> => {
    if (isUnderWay.current) return null;
    isUnderWay.current = true;
    setIsSending(true);
    setNotice(null);
    const pageNames = new Map(
      movedListingPageId === null ? [] : [[movedListingPageId, RELINK_TEXTS.movedListing]],
    );
    const platformNames = platformNamesWithDeclaredOf([], declaredPlatforms).map((platform) => ({
      ...platform,
      pageNames,
    }));
    const end = await listProduct(relistedProductId, async () => {
      const changeNotice = await noticeBeforeSending();
      setNotice(changeNotice);
      return changeNotice ? null : sendAskingSeller(send, platformNames);
    });
    isUnderWay.current = false;
    setIsSending(false);
    if (!end.isSent) {
      setNotice(end.notice);
      return null;
    }
    const sent = end.answer;
    return !sent || sent.end === ConfirmedSendingEnd.DECLINED ? null : sent.answer;
  };

  return { isSending, notice, setNotice, sendMove };
}

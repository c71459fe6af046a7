import { useRef, useState } from 'react';
import { platformNamesWithDeclaredOf } from '#screens/catalogue/confirmations/confirmationDialogContent.ts';
import { ConfirmedSendingEnd } from '#screens/catalogue/confirmations/confirmedSending.ts';
import type { ServerAnswer } from '#screens/catalogue/serverAnswers/serverAnswer.ts';
import { useScreenDeclaredPlatforms } from '#screens/navigation/declaredPlatformNames.tsx';
import { sendAskingSeller } from '#screens/server/product/requestedConfirmationSending.ts';

/** For what moves a listing to another product: it may end other listings, and must not be sent twice. */
export function useListingMoveSending() {
  const declaredPlatforms = useScreenDeclaredPlatforms();
  const [isSending, setIsSending] = useState(false);
  const isUnderWay = useRef(false);

  /**
   * Gives null when nothing was moved: the seller declined, what he saw no longer holds, or another move is
   * being sent.
   */
  const sendMove = async <Answer extends ServerAnswer>(
    send: (isPageEndingConfirmed: boolean) => Promise<Answer>,
    isStillAsSeen: () => Promise<boolean> = async () => true,
  ): Promise<Answer | null> => {
    if (isUnderWay.current) return null;
    isUnderWay.current = true;
    setIsSending(true);
    const platformNames = platformNamesWithDeclaredOf([], declaredPlatforms);
    const sent = (await isStillAsSeen()) ? await sendAskingSeller(send, platformNames) : null;
    isUnderWay.current = false;
    setIsSending(false);
    return !sent || sent.end === ConfirmedSendingEnd.DECLINED ? null : sent.answer;
  };

  return { isSending, sendMove };
}
